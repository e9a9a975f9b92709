#include "ui/battle/opponent_plays.h"

#include "app/screens.h"
#include "battle/coordinators/game_coordinator.h"
#include "core/texts.h"
#include "shared_data/rules/names.h"
#include "ui/battle/sparks.h"
#include "ui/battle/team_plate.h"
#include "ui/kit/panels.h"

using namespace kit;

// ---- Cards and troops

void OpponentPlaysUI::ShowOpponentCardPlayed(const CardFace& face) {
  constexpr Vec2 Size{116, 160};
  const Ref<Rect> card = opponentCardContainer->Make([&](Site at) -> Ref<Rect> {
    auto whole = at.Add("Played", Middle({}, Size));
    whole.AddComponent<Fade>(1.0f, false);
    AddPlate(whole, All(-7), TeamPlate(false, 16, 6));
    auto view = AddHandCard(whole, Middle({}, Size), face.card);
    view->ShowReady(1);
    AddLevel(view, {0.36f * Size.x, 0.60f * Size.x}, 34, face.level);
    return whole;
  });
  if (face.isRaised || face.isCostChanged)
    for (const Ref<Label>& text : card->FindAllBelow<Label>()) text->color = tint::Gold;
  card->position = {Size.x + 60, 0};
  Play(MoveTo(card, {}, 0.5)
           .Eased(Ease::OutBack)
           .Pause(2)
           .Call([card, rarity = face.card.rarity] {
             ShowPlaySparks(*card->ParentRect(), card->ScreenPosition(), rarity);
           })
           .Then(FadeTo(card->Find<Fade>(), 0, 0.5))
           .With(ScaleTo(card, 0.8f, 0.5))
           .WhenDone([card] { card->Destroy(); }));
  PlaySound(engine, "playCardSfx", 0.6f);
}

void OpponentPlaysUI::ShowUnitSpawn(const CardFace& face, int slot) {
  const ITutorialDirector* director = ITutorialDirector::Now();
  if ((director && director->delayTimerUI) || slot < 0 || slot >= int(unitCardPositions.size())) return;
  Remove(size_t(slot));
  const Ref<Image> card = unitCardPositions[size_t(slot)]->Make([&](Site at) -> Ref<Image> {
    auto plate = AddPlate(at, Middle({90, 0}, {62, 62}), Framed(Rgb(0xD9645A), Rgb(0x7A2030), {18, 4, true, 4}, 4));
    plate.AddComponent<Fade>(0.0f, false);
    AddPicture(plate, All(4), Bust(std::string(Names::UnitNames[size_t(face.unitId)]), 1));
    AddLevel(plate, {-24, -22}, 28, face.level);
    return plate;
  });
  if (face.isRaised)
    for (const Ref<Label>& text : card->object.FindAllBelow<Label>()) text->color = tint::Gold;
  Shown& shown = activeOpponentUIs[size_t(slot)];
  shown.card = card;
  shown.show = card->Play(MoveTo(card->rect, {}, 0.25)
                              .Eased(Ease::OutBack)
                              .With(FadeTo(card->object.Find<Fade>(), 1, 0.2))
                              .Pause(2.5)
                              .Then(FadeTo(card->object.Find<Fade>(), 0, 0.3))
                              .WhenDone([card] { card->object.Destroy(); }));
}

void OpponentPlaysUI::Remove(size_t slot) {
  auto [card, show] = std::exchange(activeOpponentUIs[slot], {});
  if (!card) return;
  show.Kill();
  card->Play(FadeTo(card->object.Find<Fade>(), 0, 0.2).WhenDone([card] { card->object.Destroy(); }));
}

void OpponentPlaysUI::Clear() {
  opponentCardContainer->DestroyChildren();
  for (const Ref<Rect>& place : unitCardPositions) place->DestroyChildren();
}

// ---- The line

void PlayerConnectNotificationUI::BattleStart() {
  ClearText();
  hearing = {};
  GameCoordinator* battle = GameCoordinator::Now();
  if (!battle) return;
  hearing = {battle->onOpponentDisconnect.Subscribe([this] { OnOpponentDisconnect(); }),
             battle->onOpponentReconnect.Subscribe([this] { OnOpponentReconnect(); }),
             battle->onViewpointChanged.Subscribe([this] { ClearText(); })};
}

void PlayerConnectNotificationUI::OnOpponentDisconnect() {
  clearing.Stop();
  opponentConnectionDisplay->SetText(Localised("OpponentDisconnected"));
  look->alpha = 1;
}
void PlayerConnectNotificationUI::OnOpponentReconnect() {
  clearing.Stop();
  opponentConnectionDisplay->SetText(Localised("OpponentReconnected"));
  look->alpha = 1;
  clearing = Start(ClearSoon());
}
Routine PlayerConnectNotificationUI::ClearSoon() {
  co_await Seconds(3);
  look->alpha = 0;
}
void PlayerConnectNotificationUI::ClearText() {
  clearing.Stop();
  look->alpha = 0;
}

// ---- How they are laid out

Ref<OpponentPlaysUI> BuildOpponentPlays(Site screen) {
  auto plays = screen.Add<OpponentPlaysUI>("Opponent's plays", {.fill = true});
  plays->opponentCardContainer = plays.Add("Card", {.anchor = Anchor::TopRight, .position = {-78, -298}});
  for (size_t i = 0; i < plays->unitCardPositions.size(); ++i)
    plays->unitCardPositions[i] =
        plays.Add("Troop", {.anchor = Anchor::TopRight, .position = {-42, -430 - 72 * float(i)}});
  return plays;
}

Ref<PlayerConnectNotificationUI> BuildConnectionNotice(Site screen) {
  auto plate = AddPlate(
      screen, {.anchor = Anchor::TopRight, .size = {232, 60}, .position = {-8, -168}, .pivot = Pivot::TopRight},
      Framed(Rgb(0x6A3A40), Rgb(0x3E2028), {14, 3, true, 4}, 4));
  const auto notice = plate.AddComponent<PlayerConnectNotificationUI>();
  notice->look = plate.AddComponent<Fade>(0.0f, false);
  notice->opponentConnectionDisplay = AddText(plate, All({12, 12, 4, 6}), "", [] {
    TextStyle style = Words(19);
    style.wraps = true;
    return style;
  }());
  return notice;
}
