/*
 * Keeps a disc in step with the bonus time that is left. Initialize sets texts, team colours and
 * the starting state for one battle, and has to come before the per-frame calls to ShowTimeLeft.
 * ShowTimeLeft fills the ring and compares the time with isOver and timeoutFade, so Leave, Return
 * and the blinking start on a change and not in each frame. Hide blocks those updates through
 * isHidden. The layout functions below create the widgets and connect a tap to the description.
 */
#include "ui/battle/kingdom_benefit_ui.h"

#include <algorithm>

#include "app/screens.h"
#include "app/sprite_manager.h"
#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "shared_data/rules/battle_ruleset.h"
#include "ui/battle/team_plate.h"
#include "ui/battle/tray.h"
#include "ui/kit/panels.h"

using namespace kit;

namespace {

constexpr int WarningMs = 10000;  // it blinks for this long before the bonus ends

}  // namespace

// The state given by over is applied without animation: scale 0 and inactive, or full size.
// ShowTimeLeft animates only once the time disagrees with it.
void KingdomBenefitUI::Initialize(int kingdomId, const BattleRuleset& rules, bool blue, bool over) {
  benefitDescription->SetText(UIStringUtils::KingdomBenefit(rules, kingdomId));
  const std::string name = SpriteManager::KingdomName(kingdomId);
  kingdomName->SetText(isOpponentsUI ? Localised("OpponentsKingdom", name) : name);
  benefitIcon->picture = Token(SpriteManager::KingdomToken(kingdomId), !blue);
  plate->picture = TeamPlate(blue, blue ? rect.size.x / 2 : 22, 3);
  ring->color = TeamRing(blue);
  description->expandingContainer->Find<Image>()->picture = TeamPlate(blue, 18, 5);
  // Stop the tweens before setting the values below, as a running one would go on changing scale
  // and alpha.
  timeoutFade.Kill(), scaling.Kill();
  isHidden = false, isOver = over;
  object.SetActive(!over);
  rect.scale = over ? Vec2{} : Vec2{1, 1}, blink->alpha = 1, ring->fill = 1;
  description->Reset();
}

void KingdomBenefitUI::ToggleDisplay() { description->ToggleDisplay(); }

void KingdomBenefitUI::ShowTimeLeft(int milliseconds, int wholeLength) {
  if (isHidden) return;
  // The inner limit prevents a division by zero; the outer one keeps the ring at full if more time
  // is left than wholeLength. 15000 of 60000 ms fills 0.25.
  ring->fill = std::min(float(milliseconds) / float(std::max(wholeLength, 1)), 1.0f);
  if (const bool over = milliseconds < 1; over != isOver) over ? Leave() : Return();
  const bool blinks = !isOver && milliseconds < WarningMs;
  // timeoutFade also serves as the record of whether the disc is blinking. At 9999 ms it starts;
  // when the time is renewed or runs out, it is killed and the alpha goes back to 1.
  if (blinks == timeoutFade.Playing()) return;
  timeoutFade.Kill();
  blink->alpha = 1;
  if (blinks) timeoutFade = Play(FadeTo(blink, 0.35f, 0.4).Eased(Ease::InOutSine).Loops(Forever, Loop::BackAndForth));
}

void KingdomBenefitUI::Hide() {
  isHidden = true;
  scaling.Kill(), timeoutFade.Kill();
  description->Reset();
  object.SetActive(false);
}

void KingdomBenefitUI::Leave() {
  isOver = true;
  description->Reset();
  scaling.Kill();
  // The object stays active until it has shrunk, or the animation would not be seen. Return uses
  // the same tween, so time gained meanwhile stops the shrinking.
  scaling = Play(ScaleTo(rect, 0, 0.4).Eased(Ease::InBack).WhenDone([this] { object.SetActive(false); }));
}

void KingdomBenefitUI::Return() {
  isOver = false;
  object.SetActive(true);
  scaling.Kill();
  scaling = Play(ScaleTo(rect, 1, 0.4).Eased(Ease::OutBack));
}

// ---- Layout

Built<ExpandingMenuUI> AddUnfolding(Site at, const Placement& placement, PictureRef plate) {
  auto menu = at.Add<ExpandingMenuUI>("Description", placement);
  // The plate starts without width, with its pivot at the left edge. openDistance below gives the
  // width it opens to, so it grows to the right.
  auto board = AddPlate(menu, {.anchor = Anchor::Left, .size = {0, placement.size.y}, .pivot = Pivot::Left}, plate);
  menu->expandingContainer = board;
  auto words = menu.Add("Words", All());
  menu->fadeCanvasGroup = words.AddComponent<Fade>(0.0f);
  menu->openDistance = placement.size.x, menu->openTime = 0.12;
  return menu;
}

Ref<KingdomBenefitUI> BuildKingdomBenefit(Site screen, bool isOpponents) {
  constexpr float Size = 66;
  const Placement place =
      isOpponents
          ? Placement{.anchor = Anchor::TopLeft, .size = {Size, Size}, .position = {40, -152}, .pivot = Pivot::Center}
          : Placement{.anchor = Anchor::BottomLeft,
                      .size = {Size, Size},
                      .position = {42, Tray::Height + 42},
                      .pivot = Pivot::Center};
  auto benefit = screen.Add<KingdomBenefitUI>(isOpponents ? "Opponent's kingdom" : "Kingdom", place);
  const Ref<KingdomBenefitUI> self(*benefit);
  benefit->isOpponentsUI = isOpponents;

  const float up = isOpponents ? 0 : 8;  // keeps clear of the tray
  auto text = AddUnfolding(benefit,
                           {.anchor = Anchor::Left, .size = {500, 88}, .position = {20, up}, .pivot = Pivot::Left}, {});
  benefit->description = text;
  const Ref<Rect> words(text->fadeCanvasGroup->rect);
  words->Make([&](Site at) {
    benefit->kingdomName = AddText(at, {.fill = true, .inset = {72, 14, 8, 54}}, "", Left(Title(22, tint::Gold)));
    benefit->benefitDescription = AddText(at, {.fill = true, .inset = {72, 14, 34, 8}}, "", Left(Lines(Words(20))));
  });

  auto disc = benefit.Add<Button>("Disc", All());
  disc.AddComponent<Springy>();
  disc.Add<TouchArea>("Reach", Middle({}, {84, 84}));
  // The order matters, as later plates cover earlier ones. The ring has a radius of 38 and the
  // dark disc above it 32, which leaves a rim of 6 units.
  AddPlate(disc, All(-5), Flat(Rgb(0x2A1A1E, 0.7f), Size / 2 + 5));
  auto ring = AddPlate(disc, All(-5), Flat(Colors::White, Size / 2 + 5));
  ring->fillKind = Image::Fill::Radial;
  benefit->ring = ring;
  AddPlate(disc, All(1), Flat(Rgb(0x2A1A1E), Size / 2 - 1));  // hides the ring while the plate blinks
  auto plate = AddPlate(disc, All(2), {});
  benefit->plate = plate;
  // The fade sits on the plate, which also holds the icon. Both blink together while the ring
  // outside stays steady.
  benefit->blink = plate.AddComponent<Fade>();
  benefit->benefitIcon = AddPicture(plate, All(8), {});
  benefit->Listen(disc->clicked, [self] { self->ToggleDisplay(); });
  return benefit;
}
