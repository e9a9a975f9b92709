/*
 * Builds the battle screen and fills GameplayUI::Parts with what it makes. Siblings made later lie
 * over earlier ones, so the playfield comes first, then the battle's widgets, then gates, end
 * screen and emotes. Things get their place for a tall screen when they are created; those that
 * move on a wide one get a second placement through Tray::PlaceBeside, so the tray has to exist
 * before that call. References between parts are set once both exist.
 */
#include "app/parts/animated.h"
#include "core/texts.h"
#include "ui/battle/battle_clock.h"
#include "ui/battle/building_state_ui.h"
#include "ui/battle/emote_ui.h"
#include "ui/battle/end_game_ui.h"
#include "ui/battle/exit_controls.h"
#include "ui/battle/game_gates.h"
#include "ui/battle/gameplay_ui.h"
#include "ui/battle/hand_ui.h"
#include "ui/battle/kingdom_benefit_ui.h"
#include "ui/battle/mana_bar.h"
#include "ui/battle/opponent_plays.h"
#include "ui/battle/playfield.h"
#include "ui/battle/rune_activation_ui.h"
#include "ui/battle/spawn_unit_button.h"
#include "ui/battle/steering.h"
#include "ui/battle/team_plate.h"
#include "ui/kit/panels.h"

using namespace kit;

namespace {

constexpr int BattleOrder = 10;

// Where short messages to the player appear: on the edge of the tray, so that the lane stays clear.
constexpr Vec2 LinePlace{0, -13}, LineSize{400, 40};

// Adds a spot to the tray, positioned from the middle of its upper edge: at `below` on a tall screen, and at `beside`,
// scaled by `scale`, on a wide one.
Site SpotOn(Tray& tray, Site face, Vec2 below, Vec2 beside, float scale) {
  // The spot has no size; what is put into it hangs from this one point, so the wide placement can
  // move and scale it without the child knowing. Both placements share the anchor of FromTop and
  // differ only in position and scale.
  auto spot = face.Add("Spot", FromTop(below, {}));
  Placement larger = FromTop(beside, {});
  larger.scale = scale;
  tray.PlaceBeside(*spot, larger);
  return spot;
}

Ref<CardUI> BuildHandCard(Site spot, const Ref<HandUI>& hand, int index) {
  auto card = spot.Add<CardUI>("Card " + std::to_string(index), FromTop({}, {126, 174}));
  card->hand = hand, card->cardIndex = index;
  card.Add<TouchArea>("Reach", All());
  auto body = card.Add("Body", All());
  card->body = body;
  card->fade = body.AddComponent<Fade>();
  auto glow = AddPlate(body, All(-9), MakePlate(Glow(Rgb(0xFFE9A8), 22, 14, -2)));
  card->glow = glow;
  glow->rect.SetActive(false);
  auto dim = AddPlate(body, All(2), Flat(Rgb(0x20121F, 0.42f), 14));
  card->dim = dim;
  dim->rect.SetActive(false);
  auto light = AddPlate(card, All(-8), MakePlate(Glow(Rgb(0xFFE08A), 20, 18, -4)));
  card->highlight = light.AddComponent<TutorialHighlight>();
  return card;
}

// Red light along all four edges of the screen.
Ref<Fade> BuildDamageFrame(Site screen) {
  auto frame = screen.Add("Castle hit", All());
  // Each plate is 68 thick and centred on its edge, so 34 lie outside the screen and 34 inside.
  // Along the edge the 68 is added to the screen's length, which lets neighbours overlap in the
  // corners.
  constexpr float Wide = 34;
  const PictureRef light = MakePlate(Glow(tint::Red.WithAlpha(0.8f), 20, 34));
  for (const Anchor& side : {Anchor::DownLeft, Anchor::DownRight})
    AddPlate(frame, {.anchor = side, .size = {2 * Wide, 2 * Wide}, .pivot = Pivot::Center}, light);
  for (const Anchor& side : {Anchor::AcrossTop, Anchor::AcrossBottom})
    AddPlate(frame, {.anchor = side, .size = {2 * Wide, 2 * Wide}, .pivot = Pivot::Center}, light);
  return frame.AddComponent<Fade>(0.0f, false);
}

Built<Tray> BuildTray(Site screen, Ref<ManaBar>& mana) {
  auto tray = screen.Add<Tray>("Tray", {.anchor = Anchor::AcrossBottom, .size = {0, Tray::Height}});
  constexpr float Beyond = -160;  // extends below the safe area, behind the screen's rounded corners
  AddPlate(tray, {.fill = true, .inset = {-8, -8, 0, Beyond}},
           MakePlate(Piece(Stuff::Wood, tint::WoodDeep, tint::WoodDeep, {26, 4, false, -10}) +
                     Piece(Stuff::Wood, tint::Wood, tint::WoodDark, {24, 6}, {4, 4, 5, 1})),
           true);
  AddPlate(tray, {.anchor = Anchor::AcrossTop, .size = {-20, 3}, .position = {0, -1}, .pivot = Pivot::Top},
           MakePlate(Piece(Stuff::Brass, tint::Brass, tint::BrassDark, {3, 2})));
  // The tray is opaque up to its rounded corners, so the world behind it need not be drawn.
  auto cover = tray.Add<Image>("Cover", {.fill = true, .inset = {0, 0, 30, Beyond}}, nullptr, Colors::Clear);
  cover->covers = true, cover->touchable = false;
  mana = BuildManaBar(tray);
  // Cards is made last and so lies over Put back. The slot in `faces` comes from the enum, so this
  // order affects only the stacking.
  for (const auto face : {Tray::Face::PutBack, Tray::Face::Cards})
    tray->faces[size_t(face)] = tray.Add(face == Tray::Face::Cards ? "Cards" : "Put back", All()).AddComponent<Fade>();

  tray->faces[size_t(Tray::Face::PutBack)]->rect.Make([&](Site at) {
    auto well = AddWell(at, {.fill = true, .inset = {22, 22, 70, 18}}, Rgb(0x5A3A2E), 22);
    tray->putBack = well;
    auto line = AddInline(well, All({20, 20, 0, 0}), 0.5f, 18);
    AddPicture(line, Middle({}, {64, 64}), Token("Sign Cross"));
    AddText(line, {}, Localised("PutCardBack"), Title(30));
  });
  return tray;
}

void BuildHand(Site screen, Built<Tray>& tray, GameplayUI::Parts& parts) {
  auto hand = screen.Add<HandUI>("Hand", {.fill = true});
  const Ref<HandUI> self(*hand);
  parts.hand = hand;
  hand->tray = tray;
  tray->faces[size_t(Tray::Face::Cards)]->rect.Make([&](Site at) {
    for (int i = 0; i < GameConstants::unitsInDeck; ++i) {
      // On a tall screen the buttons fill two columns, with i & 1 as the column and i >> 1 as the
      // row; on a wide one they form a single row. Button 3 stands at (-212, 204) or at (128,
      // 486).
      const Vec2 below{-304 + float(i & 1) * 92, 112 + float(i >> 1) * 92};
      parts.spawnButtons.push_back(BuildSpawnButton(SpotOn(*tray, at, below, {-286 + float(i) * 138, 486}, 1.46f), i));
    }
    for (int i = 0; i < GameConstants::cardsInHand; ++i) {
      // Card 1 is at (38, 150) on a tall screen and in the middle, at (0, 226), on a wide one. The
      // steps fit the card's width of 126: 134 leaves a gap of 8, and 232 leaves about 18 at a
      // scale of 1.7.
      const Vec2 below{-96 + float(i) * 134, 150}, beside{(float(i) - 1) * 232, 226};
      hand->cards[size_t(i)] = BuildHandCard(SpotOn(*tray, at, below, beside, 1.7f), self, i);
    }
    parts.runes[1] = BuildRune(SpotOn(*tray, at, {294, 132}, {284, 468}, 1.1f), screen, false);
    Rect& description = parts.runes[1]->description->rect;
    tray->PlaceBeside(
        description,
        {.anchor = Anchor::BottomRight, .size = description.size, .position = {-714, 656}, .pivot = Pivot::Left});
    // Made last in this face, so that it lies over the buttons, cards and rune. InitializeGameUI
    // turns it on for replays.
    tray->shade = AddPlate(at, {.fill = true, .inset = {6, 6, 60, 0}}, Flat(Rgb(0x20121F, 0.45f), 14), true);
  });

  auto hint = AddPlate(tray, FromTop(LinePlace, LineSize), TeamPlate(true, 14, 3));
  AddText(hint, All({14, 44, 0, 2}), Localised("TapToPlayCard"), Title(21));
  hand->hint = hint.AddComponent<Fade>(0.0f, false);
  auto cancel = AddCross(hint, OnCorner(Anchor::Right, {50, 50}, {-4, 0}));
  cancel->Does([self] { self->CancelActivationUI(); });
  hand->cardCancelationButton = cancel;

  auto played = hand.Add<PreviewCardUI>("Played card", Middle({}, {}));
  played.AddComponent<Fade>(1.0f, false);  // the next card can be played on the same place
  hand->previewCardUI = played;
  auto label = AddPlate(hand, Middle({}, {230, 50}), TeamPlate(true, 14));
  hand->aimLabel = label;
  hand->aimName = AddName(label, {.fill = true, .inset = {42, 14, 0, 2}}, "", Title(24));
  hand->aimCost = AddMana(label, {-108, 0}, 52, 0)->rect.FindBelow<Label>();
  label->rect.SetActive(false);
  auto sign = AddDisc(hand, Middle({}, {72, 72}), "", tint::Red, tint::RedDeep);
  AddPicture(sign, Middle({}, {42, 42}), Token("Sign Cross"));
  hand->cancelDragSprite = sign;
  sign->rect.SetActive(false);
}

// Covers the hint until there is enough mana.
Ref<Fade> BuildLowMana(Site tray) {
  // Shifted left by 14 and narrower by 28, it shares the hint's left edge at -200 but ends at 172
  // instead of 200, so the end of the hint, where its cross sits, is not fully covered.
  auto words = AddPlate(tray, FromTop(LinePlace - Vec2{14, 0}, LineSize - Vec2{28, 0}), TeamPlate(false, 14, 3));
  AddText(words, All({14, 14, 0, 2}), Localised("NotEnoughMana"), Title(21));
  return words.AddComponent<Fade>(0.0f, false);
}

}  // namespace

Ref<IGameplayUI> BuildGameplayUI(Site scene) {
  auto canvas = scene.Add<Canvas>("Battle screen", {}, Vec2{720, 1280}, BattleOrder);
  // GameplayUI sits on the canvas, not on the screen below it, because it switches that screen off
  // between battles. Its WhenCreated listens to the parts and therefore must not run before this
  // function has filled them.
  const Ref<GameplayUI> ui = canvas.AddComponent<GameplayUI>();
  GameplayUI::Parts& parts = ui->parts;
  auto screen = canvas.Add("Screen", All());
  screen.AddComponent<UIHider>();
  parts.screen = screen;

  auto playfield = screen.Add<Playfield>("Playfield", All());
  playfield->screen = ui;
  // The hand is not built yet; the handler looks it up in `parts` when a tap comes.
  ui->Listen(playfield->tapped, [ui](Vec2 at) { ui->parts.hand->PlayfieldClicked(at); });
  parts.castleDamageFrame = BuildDamageFrame(screen);

  auto inGame = screen.Add("In battle", All());
  parts.inGame = inGame;
  inGame.AddComponent<SafeArea>()->top = false;  // the gates and the damage frame cover the whole screen
  auto safe = inGame.Add("Corners", All());
  // A second safe area inside the first: `inGame` ignores the top edge and this one the bottom.
  // Only the contents of `safe` are pushed below an unsafe top, while the tray, directly in
  // `inGame`, still keeps clear of the lower edge.
  safe.AddComponent<SafeArea>()->bottom = false;
  parts.opponentCardContainer = safe.Add("Opponent's card", {.anchor = Anchor::TopRight, .position = {-60, -242}});
  parts.opponentSpawnDisplayUI = BuildOpponentSpawnDisplay(safe);
  parts.connection = BuildConnectionNotice(safe);
  parts.runes[0] = BuildRune(safe, safe, true);
  parts.timer = BuildTimer(safe);
  parts.buildings = BuildScore(safe);
  // The description of the opponent's kingdom opens over the opponent's name.
  parts.kingdomBenefits = {BuildKingdomBenefit(safe, true), BuildKingdomBenefit(inGame, false)};

  auto tray = BuildTray(inGame, parts.mana);
  BuildHand(inGame, tray, parts);
  parts.mana->lowMana = BuildLowMana(tray);
  parts.timer->ribbon = BuildRibbon(inGame);
  parts.trainerControls = BuildTrainerControls(safe);
  parts.replayControls = BuildReplayControls(inGame);
  // On a wide screen there is no tray below the lane, so things move down.
  const auto lower = [&](Rect& rect, Vec2 to) {
    // Takes anchors, size and pivot from the rectangle as it is now, so it must already have its
    // tall placement; only the position changes.
    tray->PlaceBeside(
        rect, {.anchor = {rect.anchorMin, rect.anchorMax}, .size = rect.size, .position = to, .pivot = rect.pivot});
  };
  Rect& controls = parts.replayControls->rect;  // on a wide screen, they are to the left of the lane
  tray->PlaceBeside(controls, {.anchor = Anchor::BottomLeft, .size = controls.size, .position = {18, 116}});
  lower(parts.kingdomBenefits[1]->rect, {42, 46});
  auto flights = inGame.Add("Flights", All());
  parts.mana->flights = parts.buildings->manaBoost = flights;
  parts.mana->opponentMana = parts.buildings->opponentLevelLabel->rect;
  parts.buildings->manaBoostTarget = parts.mana->total;

  parts.gates = BuildGates(screen);
  parts.endGame = BuildEndGame(screen);
  // After the end screen, because EndGame moves the emotes there and they have to lie over it.
  parts.emotes = BuildEmotes(screen);
  parts.emotes->hand = parts.hand;
  Rect& board = parts.emotes->board->rect;
  tray->PlaceBeside(board, {.anchor = Anchor::BottomRight, .size = {728, board.size.y}, .position = board.position});
  TextStyle style = Words(19, tint::Short);
  style.wraps = true;
  parts.errorText = AddText(screen, FromBottom({-44, 66}, {540, 84}), "", style);  // below the button of the end screen
  parts.steering = canvas.AddComponent<Steering>(ui);
  parts.victoryReward = scene->Make(BuildVictoryReward);
  return ui;
}
