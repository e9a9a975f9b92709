/*
 * Keeps a slot's picture, text and price in step with its chest. Initialize takes the contents and
 * restarts a routine that calls UpdateChest once a second while the widget is active. UpdateChest
 * chooses a Look from the chest and the session, and Wear applies it if it differs from the one
 * worn. The running time and the price are written outside Wear, because they change while the
 * look stays the same.
 */
#include "ui/rewards/chests/chest_unlock_ui.h"

#include "app/parts/animated.h"
#include "app/player_model_coordinator.h"
#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "shared_data/player/player.h"
#include "ui/kit/buttons.h"
#include "ui/kit/words.h"

using namespace kit;

void ChestUnlockUI::Initialize(const std::optional<ChestSlot>& chest, int slotIndex) {
  // `worn` is None before the first update, so a chest that is already there when the page is
  // built does not land with a thud.
  const bool lands = chest && worn == Look::Empty;
  if (lands) isUnlocked = false;  // a new chest
  chestSlot = chest, index = slotIndex;
  if (chest) parts.chest->Show(chest->Rarity);
  WhenActivated();
  if (!lands || !Active()) return;
  PlaySound(engine, "Thud");
  ShowSparks(rect, parts.chestParent->ScreenPosition(), Rgb(0xD9B48A), 0.7f);  // dust
  parts.chestParent->scale = {1.15f, 0.8f};
  Play(ScaleTo(parts.chestParent, 1, 0.3).Eased(Ease::OutBack).RealTime());
}

void ChestUnlockUI::WhenActivated() {
  updating.Stop();
  if (Active()) updating = Start(DoChestUpdate());
}

Routine ChestUnlockUI::DoChestUpdate() {
  for (;;) {
    UpdateChest();
    co_await Seconds(1);
  }
}

void ChestUnlockUI::UpdateChest() {
  const Session* session = Session::Now();
  isUnlocking = chestSlot && chestSlot->IsUnlocking;
  isUnlocked = false;
  if (!chestSlot) return Wear(Look::Empty);
  // Without rules or a player the previous look stays, but the slot does not count as unlocked.
  if (!session || !session->metaRuleset || !session->player) return;
  isUnlocked = isUnlocking && chestSlot->IsUnlocked(*session->metaRuleset, *session->player, session->ClientTimeUTC());
  Wear(isUnlocked ? Look::Ready : isUnlocking ? Look::Unlocking : suggested ? Look::Suggested : Look::Waiting);
  if (isUnlocked) return;
  // The suggested look has a text of its own, which the time would overwrite.
  if (worn != Look::Suggested) ShowTime();
  if (isUnlocking)
    parts.gemsToUnlock->SetText(
        Grouped(chestSlot->GemsToOpen(*session->metaRuleset, *session->player, session->ClientTimeUTC())));
}

void ChestUnlockUI::ShowTime() {
  parts.text->SetText(
      UIStringUtils::TimeStringForSeconds(Session::Now()->TimeToOpenChestSlot(index), isUnlocking, true));
}

void ChestUnlockUI::Wear(Look look) {
  // UpdateChest calls this every second; applying the same look again would restart the hop each
  // time.
  if (look == worn) return;
  worn = look;
  const bool ready = look == Look::Ready, unlocking = look == Look::Unlocking;
  parts.plate->picture = ready       ? Framed(Rgb(0xFFD468), Rgb(0xD98A2A), {16, 5}, 4)
                         : unlocking ? Well(Rgb(0x2C5A58), 16)
                                     : Well(Rgb(0x4E3229), 16);
  parts.chest->object.SetActive(look != Look::Empty);
  parts.price->SetActive(unlocking), parts.sweep->SetActive(unlocking);
  parts.text->color = look == Look::Empty ? Rgb(0xA98A70) : tint::Cream;
  if (ready) parts.text->SetText(Localised("OpenChest"));
  if (look == Look::Suggested) parts.text->SetText(Localised("TapToOpen"));
  if (look == Look::Empty) parts.text->SetText(Localised("EmptySlot"));

  moving.Kill();
  Rect& chest = *parts.chestParent;
  // The motion may have been stopped in mid-hop, so place and scale are set back before another
  // starts.
  chest.position = chestStartPos, chest.scale = {1, 1};
  // The hop takes 0.58 seconds after its pause, so it repeats every 1.28 seconds when ready and
  // every 2.18 when suggested. It rises by 12 and falls by 12, so the loops do not drift.
  if (ready || look == Look::Suggested)
    moving = Play(Motion()
                      .Pause(ready ? 0.7 : 1.6)
                      .Then(ScaleTo(chest, {1.08f, 0.9f}, 0.1))
                      .Then(ScaleTo(chest, {0.96f, 1.06f}, 0.14))
                      .With(MoveBy(chest, {0, 12}, 0.14))
                      .Then(MoveBy(chest, {0, -12}, 0.14).Eased(Ease::InQuad))
                      .Then(ScaleTo(chest, {1.05f, 0.94f}, 0.08))
                      .Then(ScaleTo(chest, 1, 0.12))
                      .Loops(Forever)
                      .RealTime());
}

Built<ChestUnlockUI> AddChestSlot(Site at, const Placement& placement) {
  auto slot = at.Add<ChestUnlockUI>("Chest slot", placement);
  MakeTappable(slot, [slot = Ref<ChestUnlockUI>(*slot)] { slot->clicked.Raise(); });
  ChestUnlockUI::Parts& parts = slot->parts;
  parts.plate = AddPlate(slot, All(), Well(Rgb(0x4E3229), 16));
  parts.sweep = AddSweep(slot, placement.size, Rgb(0x9FF0E0, 0.16f), 3);
  auto holder = slot.Add("Holder", Middle({0, 14}, {118, 106}));
  // WhenCreated reads this holder's position as the place that hops return to, so it has to be set
  // before that runs.
  parts.chestParent = holder;
  parts.chest = AddChest(holder, All(), 0);
  parts.text = AddText(slot, FromBottom({0, 22}, {placement.size.x - 12, 30}), "", Title(22));
  auto price = AddValue(slot, FromTop({0, 0}, {84, 34}), "Gem", "", Title(20));
  price.AddComponent<Image>(Flat(Rgb(0x1E2A30, 0.85f), 17))->touchable = false;
  parts.price = price;
  parts.gemsToUnlock = price->rect.FindBelow<Label>();
  return slot;
}
