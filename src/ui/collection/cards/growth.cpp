/*
 * Shows a value as a row with an icon and makes it grow on request. The layout builds the row with
 * the old value and stores the grown text in it. A later Grow reveals the gain and swaps that text
 * in.
 */
#include "ui/collection/cards/growth.h"

#include "engine/ui/motions.h"
#include "ui/kit/words.h"

using namespace kit;

// Needs `gain`, so it must run after the layout has set it.
void GrowthRow::WhenCreated() { gain->object.SetActive(false); }

void GrowthRow::Grow() {
  PlaySound(engine, "Gain");
  gain->object.SetActive(true);
  value->SetText(grown);
  Play(PunchScale(rect, 0.06f, 0.3).With(PunchScale(value->rect, 0.2f, 0.3, 2, 0.25f)).RealTime());
}

// Narrow rows have their title above the value.
Built<GrowthRow> AddGrowth(Site at, const Placement& placement, const Growth& growth) {
  // A row 500 wide and 100 high has an icon of 80, so its texts start at 98 and have a room of
  // 386.
  const float high = placement.size.y, wide = placement.size.x, icon = high * 0.8f, left = icon + 18;
  const bool titled = !growth.title.empty(), narrow = wide < 400;
  auto row = at.Add<GrowthRow>("Growth", placement);
  row.AddComponent<Image>(Well(Rgb(0x4E332C), 12))->touchable = false;
  AddPicture(row, FromLeft({8, 0}, {icon, icon}), Token(growth.token));
  const float room = wide - left - 16, up = titled && narrow ? -high * 0.17f : 0, line = high * 0.52f;
  if (titled)
    AddText(row, FromLeft({left, narrow ? high * 0.22f : 0}, {narrow ? room : room * 0.46f, line}), growth.title,
            kit::Left(Words(high * (narrow ? 0.28f : 0.34f), narrow ? tint::Muted : tint::Cream)));
  const TextStyle number = Title(high * 0.38f), added = Right(Title(high * 0.33f, tint::Gain));
  row->value = narrow ? AddText(row, FromLeft({left, up}, {room * 0.56f, line}), growth.value, kit::Left(number))
                      : AddText(row, FromRight({16, 0}, {room * 0.25f, line}), growth.value, Right(number));
  // At that room the value reaches 112.5 in from the right edge and the gain ends at 126.5, which
  // leaves 14 between them.
  row->gain = AddText(row, FromRight({narrow ? 14 : room * 0.25f + 30, up}, {room * (narrow ? 0.42f : 0.25f), line}),
                      growth.gain, added);
  row->grown = growth.grown;
  return row;
}
