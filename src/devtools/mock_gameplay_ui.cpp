/*
 * Runs a bare battle screen on top of the simulation. InitializeGameUI hands over the context, the
 * forwarder and the camera; until then EachFrame does nothing. Afterwards each frame reads mana
 * and cards afresh from the simulation, handles the shortcut keys and looks for the end of the
 * battle. Spawning a unit and playing a card go out through the command forwarder, and the
 * selected card is the main state kept here.
 */
#include "devtools/mock_gameplay_ui.h"

#include <algorithm>
#include <cmath>

#include "app/battle_positions.h"
#include "app/battles.h"
#include "art/skin/photographs.h"
#include "battle/session/command_forwarders.h"
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/context/unit_bounds.h"
#include "core/format.h"
#include "engine/draw/camera.h"
#include "engine/ui/canvas.h"
#include "engine/ui/interface.h"
#include "ui/battle/playfield.h"
#include "ui/kit/parts.h"

namespace {

// Indexed by slot, so each string needs at least as many characters as there are slots of its
// kind.
constexpr const char *UnitKeys = "QWER", *CardKeys = "123";
constexpr char NextCardKey = 'D';  // replaces the first card of the hand
constexpr float MostMana = 10;

}  // namespace

void MockGameplayUI::InitializeGameUI(battle::ICommandForwarder& forwarder, Ref<Camera> camera,
                                      battle::GameSimulationContext& newContext) {
  context = &newContext, commandForwarder = &forwarder, gameCamera = camera;
}

// The clamp keeps the number and the bar from going below zero when more is spent than the player
// has at the moment.
float MockGameplayUI::Mana() const {
  const int player = commandForwarder->commandPlayerId();
  const battle::ManaManager& mana = *context->manaManager;
  return std::max(mana.GetPlayerManaFloat(player) - mana.GetPlayerSpentManaFloat(player), 0.0f);
}

void MockGameplayUI::UpdateManaUI() {
  manaText->SetText(std::to_string(int(Mana())));
  manaBar->fill = Mana() / MostMana;
}

// Asks the dealer again on each call, so a slot whose card was replaced shows the new one without
// a notification. Units are spawned at once on a click and so are not shown as selected.
void MockGameplayUI::ShowCards() {
  const int player = commandForwarder->commandPlayerId();
  const auto show = [&](CardButton& shown, int card, bool selected) {
    shown.picture->picture = skin::CardPicture(card);
    shown.cost->SetText(std::to_string(context->cardFactory->GetCardManaCost(card, player)));
    shown.button->normal = selected ? Colors::Green : kit::tint::Wood;
  };
  const battle::DeckDealer& dealer = *context->deckDealer;
  for (int i = 0; i < int(units.size()); ++i) show(units[size_t(i)], dealer.GetUnitInSlot(player, i), false);
  for (int i = 0; i < int(cards.size()); ++i)
    show(cards[size_t(i)], dealer.GetCardInSlot(player, i), i == currentSelectedCard);
}

void MockGameplayUI::EachFrame() {
  if (!context) return;
  UpdateManaUI();
  ShowCards();
  const auto down = [this](char letter) { return engine.interface.keys.WentDown(Key::Place, letter); };
  for (int i = 0; i < int(units.size()); ++i)
    if (down(UnitKeys[i])) UnitClicked(i);
  for (int i = 0; i < int(cards.size()); ++i)
    if (down(CardKeys[i])) CardClicked(i);
  const int player = commandForwarder->commandPlayerId();
  // Goes straight to the dealer and not through the forwarder, so no card is played and no command
  // is sent.
  if (down(NextCardKey)) context->deckDealer->CardWasPlayed(player, context->deckDealer->GetCardInSlot(player, 0));

  const battle::ISimulationManager& driver = *context->simulationManager;
  // A bad state is reported before the result, so its message wins if the game is complete as
  // well.
  if (driver.badStateDetected) return ShowEnd(driver.badStateMessage);
  if (!context->gameComplete) return;
  // The value 1 stands for player 0 and 2 for player 1. If it is 2, winner becomes 1: player 1
  // reads "Won!" and player 0 "Lost!".
  const int winner = int(context->winner) - 1;  // any other value than 0 and 1 is a draw
  ShowEnd(std::string("Game Over!!\nYou ") + (winner == player ? "Won!" : winner == 1 - player ? "Lost!" : "Drew!"));
}

// EachFrame calls this again in each frame after the end, so an open panel keeps its first
// message.
void MockGameplayUI::ShowEnd(const std::string& text) {
  if (errorPanel->object.Active()) return;
  errorPanel->object.SetActive(true);
  errorText->SetText(text);
}

// Spawning drops the selection, so the next tap on the lane does not play a card chosen earlier.
void MockGameplayUI::UnitClicked(int unitIndex) {
  currentSelectedCard = -1;
  commandForwarder->PlayerActionSpawnUnit(unitIndex);
}
void MockGameplayUI::CardClicked(int cardIndex) {
  currentSelectedCard = cardIndex == currentSelectedCard ? -1 : cardIndex;
}

// Follows the view through the tapped point down to height 0. A tap that misses the ground or lies
// outside the bounds leaves the card selected, so the player can try again. A valid tap sends the
// command, and the exchange clears the selection in the same step.
void MockGameplayUI::PlayfieldClicked(Vec2 screen) {
  const std::optional<Vec3> ground = gameCamera ? gameCamera->Through(screen).AtHeight(0) : std::nullopt;
  if (currentSelectedCard < 0 || !ground || !context->unitBounds->PositionInBounds(ToVector2Fixed(*ground))) return;
  commandForwarder->PlayerActionPlayCard(std::exchange(currentSelectedCard, -1), ToVector2Fixed(*ground));
}

void MockGameplayUI::RestartGameClick() {
  errorPanel->object.SetActive(false);
  Tell(&IGameCoordinator::LeaveBattle);
}

// ---- Layout

Ref<IGameplayUI> BuildMockGameplayUI(Site scene) {
  constexpr int Order = 10;
  constexpr float Wide = 94, Apart = 100;
  auto canvas = scene.Add<Canvas>("Mock battle screen", {}, Vec2{720, 1280}, Order);
  const Ref<MockGameplayUI> ui = canvas.AddComponent<MockGameplayUI>();
  auto playfield = canvas.Add<Playfield>("Playfield", kit::All());
  playfield->screen = ui;
  ui->Listen(playfield->tapped, [ui](Vec2 at) { ui->PlayfieldClicked(at); });
  const auto addCard = [&](MockGameplayUI::CardButton& card, int place, char key, std::function<void()> press) {
    // Place 3 is the middle: place 0 lies at -300 and place 6 at 300, which fits seven plates into
    // the width of 720.
    auto plate = kit::AddPlate(canvas, kit::FromBottom({(float(place) - 3) * Apart, 76}, {Wide, 120}),
                               kit::Flat(Colors::White, 8), true);
    card.button = plate.AddComponent<Button>();
    ui->Listen(card.button->clicked, std::move(press));
    card.picture = kit::AddPicture(plate, {.fill = true, .inset = {4, 4, 4, 28}}, {});
    kit::AddText(plate, {.anchor = Anchor::BottomLeft, .size = {40, 28}}, canvas->engine.interface.keys.nameAt(key),
                 kit::Title(20, kit::tint::Gold));
    card.cost =
        kit::AddText(plate, {.anchor = Anchor::BottomRight, .size = {40, 28}}, "", kit::Title(22, kit::tint::Mana));
  };
  for (int i = 0; i < int(ui->units.size()); ++i)
    addCard(ui->units[size_t(i)], i, UnitKeys[i], [ui, i] { ui->UnitClicked(i); });
  // Cards continue the row where the units stop, hence the offset by the number of units.
  for (int i = 0; i < int(ui->cards.size()); ++i)
    addCard(ui->cards[size_t(i)], i + int(ui->units.size()), CardKeys[i], [ui, i] { ui->CardClicked(i); });
  auto well = kit::AddPlate(canvas, kit::FromBottom({0, 152}, {694, 20}), kit::Flat(kit::tint::Ink, 6));
  ui->manaBar = well.Add<Image>("Mana", kit::All(3), nullptr, kit::tint::Mana);
  ui->manaBar->fillKind = Image::Fill::FromLeft;
  ui->manaText = kit::AddText(well, kit::Middle({}, {80, 32}), "", kit::Title(24));

  auto panel = kit::AddPlate(canvas, kit::Middle({}, {520, 220}), kit::Flat(kit::tint::Ink.WithAlpha(0.9f), 12), true);
  ui->errorPanel = panel.AddComponent<Button>();
  ui->Listen(ui->errorPanel->clicked, [ui] { ui->RestartGameClick(); });
  ui->errorText = kit::AddText(panel, kit::All(20), "", kit::Lines(kit::Title(36)));
  // The panel has to start hidden, because ShowEnd takes an active panel as a message that is
  // already shown.
  panel->rect.SetActive(false);
  return ui;
}
