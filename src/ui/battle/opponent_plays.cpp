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

void OpponentCardUI::InitializeUI(const CardFace& face) {
  const Ref<Fade> look = object.AddComponent<Fade>(1.0f, false);
  rect.Make([&](Site at) {
    AddPlate(at, All(-7), TeamPlate(face.isBlue, 16, 6));
    auto view = AddHandCard(at, Middle({}, Size), face.card);
    view->ShowReady(1);
    AddLevel(view, {0.36f * Size.x, 0.60f * Size.x}, 34, face.level);
  });
  if (face.isRaised || face.isCostChanged)
    for (const Ref<Label>& text : object.FindAllBelow<Label>()) text->color = tint::Gold;
  const Ref<Rect> card(rect);
  card->position = {Size.x + 60, 0};
  Play(MoveTo(card, {}, 0.5)
           .Eased(Ease::OutBack)
           .Pause(2)
           .Call(
               [this, rarity = face.card.rarity] { ShowPlaySparks(*rect.ParentRect(), rect.ScreenPosition(), rarity); })
           .Then(FadeTo(look, 0, 0.5))
           .With(ScaleTo(card, 0.8f, 0.5))
           .WhenDone([this] { object.Destroy(); }));
  PlaySound(engine, "playCardSfx", 0.6f);
}

void OpponentUnitCardUI::Initialize(const CardFace& face) {
  look = object.AddComponent<Fade>(0.0f, false);
  rect.Make([&](Site at) {
    AddPlate(at, All(), TeamPlate(face.isBlue, 18));
    AddPicture(at, All(4), Bust(std::string(Names::UnitNames[size_t(face.unitId)]), face.isBlue ? 0 : 1));
    AddLevel(at, {-24, -22}, 28, face.level);
  });
  if (face.isRaised)
    for (const Ref<Label>& text : object.FindAllBelow<Label>()) text->color = tint::Gold;
}
void OpponentUnitCardUI::DOEnter() {
  rect.position.x = 90;
  entering = Play(
      MoveTo(Ref<Rect>(rect), {}, 0.25).Eased(Ease::OutBack).With(FadeTo(look, 1, 0.2)).Pause(2.5).WhenDone([this] {
        Remove();
      }));
}
void OpponentUnitCardUI::Remove() {
  entering.Kill();
  Play(FadeTo(look, 0, 0.3).WhenDone([this] { object.Destroy(); }));
}

void OpponentSpawnDisplayUI::ShowUnitSpawn(const CardFace& face, int slot) {
  const ITutorialDirector* director = ITutorialDirector::Now();
  if ((director && director->delayTimerUI) || slot < 0 || slot >= int(unitCardPositions.size())) return;
  ClearActiveUIs(slot);
  const Ref<OpponentUnitCardUI> card = unitCardPositions[size_t(slot)]->Make([](Site at) -> Ref<OpponentUnitCardUI> {
    return at.Add<OpponentUnitCardUI>("Troop", Middle({}, {62, 62}));
  });
  card->Initialize(face);
  card->DOEnter();
  activeOpponentUIs[size_t(slot)] = card;
}
void OpponentSpawnDisplayUI::ClearActiveUIs(int slot) {
  if (const auto card = std::exchange(activeOpponentUIs.at(size_t(slot)), {})) card->Remove();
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
  clearing.Kill();
  opponentConnectionDisplay->SetText(Localised("OpponentDisconnected"));
  look->alpha = 1;
}
void PlayerConnectNotificationUI::OnOpponentReconnect() {
  clearing.Kill();
  opponentConnectionDisplay->SetText(Localised("OpponentReconnected"));
  look->alpha = 1;
  clearing = Play(FadeTo(look, 0, 0.3).After(3));
}
void PlayerConnectNotificationUI::ClearText() {
  clearing.Kill();
  look->alpha = 0;
}

// ---- How they are laid out

Ref<OpponentSpawnDisplayUI> BuildOpponentSpawnDisplay(Site screen) {
  auto display = screen.Add<OpponentSpawnDisplayUI>("Opponent's troops", {.fill = true});
  for (size_t i = 0; i < display->unitCardPositions.size(); ++i)
    display->unitCardPositions[i] =
        display.Add("Troop", {.anchor = Anchor::TopRight, .position = {-42, -430 - 72 * float(i)}});
  return display;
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
