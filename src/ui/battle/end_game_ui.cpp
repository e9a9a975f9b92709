/*
 * Shows how a battle ended and what the player gains. Initialize fills in both players, works out
 * the outcome, the gains and any advice, and starts the sequence. Reveal then plays it step by
 * step: the closing word, the plates, the shields, the outcome and the reward board. GainsOf
 * decides what there is to show, and ShowGains lays it out just before the board appears. Closing
 * raises `closed` while the parts are still in place, and only then hides them.
 */
#include "ui/battle/end_game_ui.h"

#include "app/game_master.h"
#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "app/sound/audio_manager.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "replies/reward_payloads.h"
#include "session/tutorial_actions.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/constants.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/battle/team_plate.h"
#include "ui/kit/emblems.h"
#include "ui/kit/notices.h"
#include "ui/kit/panels.h"
#include "ui/kit/popup.h"

using namespace kit;

namespace {

constexpr double ShieldSeconds = 0.3, SlideSeconds = 0.35, RewardSeconds = 0.3;
constexpr float SlideFrom = 760, BesideOneAnother = 160, AmountsApart = 60;
constexpr float FirstWord = 0.44f;  // from the top, as a fraction of the screen's height
constexpr float OutcomeY = -296;    // from the top; the players' plates need the space below
constexpr float BoardY = -806, AdviceY = -572, PlayersBelow = 352;
constexpr int Newcomer = 30;  // during this many battles, there is advice after every defeat
constexpr const char* LastHint = "LastDefeatHint";

bool InMatchTutorial() {
  const Tutorial active = Session::Now() ? Session::Now()->guide.active : Tutorial::None;
  return active == Tutorial::TutorialFirstMatch || active == Tutorial::TutorialSecondMatch;
}

BattleKind Kind() { return Session::Now() ? Session::Now()->battle.kind : BattleKind::None; }

constexpr float BesideClan = 112, FlagWidth = 48;
Placement NamePlace(bool besideFlag) {
  // Names start 168 from the left beside a flag and 112 without one.
  return {.fill = true, .inset = {BesideClan + (besideFlag ? FlagWidth + 8 : 0), 268, 14, 46}};
}

}  // namespace

// ---- Contents

void EndGameUI::Initialize(const Seat& seat, WinState state, double seconds, const PlayerBattleRewardPayload& given) {
  // Keeps the state that was passed in. The outcome on the screen may differ from it, but Won uses
  // this one.
  winState = state;
  // Fractions are cut off: 125.7 seconds become 02:05.
  gameTime->SetText(Format("{0:00}:{1:00}", int(seconds) / 60, int(seconds) % 60));
  TriggerTutorialEvent(TutorialAction::MatchComplete);
  // A copy, because a won tutorial match replaces the payload.
  PlayerBattleRewardPayload reward = given;
  if (InMatchTutorial() && state == WinState::Win) {
    const bool first = Session::Now()->guide.active == Tutorial::TutorialFirstMatch;
    reward = {};  // the reward is claimed in the menu, as part of the tutorial
    reward.Chest = ChestSlot{.Rarity = first ? SharedConstants::TutorialOneChest : SharedConstants::TutorialTwoChest};
    reward.GoldAward = SharedConstants::TutorialBattleGold;
    reward.DestructionPoints = seat.context->playerDestructionPoints[0];
  }
  for (const bool own : {false, true}) ShowPlayer(sides[own], seat.Profile(own), seat.IsBlue(own));
  const auto& points = seat.context->playerDestructionPoints;
  // A friendly battle takes the count from the simulation, any other from the reward.
  const int playerObjectives =
      Kind() == BattleKind::Friendly ? points[size_t(seat.Side(true))] : reward.DestructionPoints;
  // Victory points outrank the state: with +20 a draw is shown as a victory, and with 0 the state
  // stands.
  const WinState shown = reward.VictoryPoints > 0 ? WinState::Win : reward.VictoryPoints < 0 ? WinState::Loss : state;
  Gains gains = GainsOf(reward);
  // Replays, local battles and tutorial matches lead to no advice.
  const bool fought = Kind() != BattleKind::Replay && Kind() != BattleKind::Local && !InMatchTutorial();
  // Advice is for players who destroyed nothing or are new: after 12 battles it comes even with 2
  // points, after 200 only with 0.
  const bool helpless = playerObjectives == 0 || Mine().Stats.TotalGames < Newcomer;
  // A chest comes before advice. Clearing gains.chest also drops the notice that there is no room
  // for one, because the advice takes the board.
  if (fought && shown == WinState::Loss && helpless && !reward.Chest)
    gains.hint = AdviceFor(seat, Session::Now()->TheStore().GetText(LastHint)), gains.chest = false;
  ShowAdvice(gains);
  object.SetActive(true);
  // Stops an earlier sequence, which would move the same widgets.
  endGameSequence.Stop();
  endGameSequence = Start(RevealThenShowButton(shown, points[size_t(seat.Side(false))], playerObjectives, gains));
  // Zero in the tutorial, so that Won reports no shields there.
  objectivesComplete = InMatchTutorial() ? 0 : playerObjectives;
}

void EndGameUI::ShowPlayer(Side& side, const PlayerProfile& profile, bool blue) {
  side.plate->Find<Image>()->picture = TeamPlate(blue, 22, 8, 6);
  for (size_t i = 0; i < side.shields.size(); ++i) {
    // The third shield is the castle's, and ShowShields counts on the same order.
    const PictureRef shield = Token(i == 2 ? "Castle shield" : "Tower shield", blue ? 0 : 1);
    side.hollows[i]->picture = side.shields[i]->Find<Image>()->picture = shield;
  }
  SetName(*side.nameLabel, profile.GetDisplayName());
  const std::string flag = SpriteManager::FlagToken(profile.CountryCode);
  side.flag->object.SetActive(!flag.empty());
  side.nameLabel->rect.Set(NamePlace(!flag.empty()));
  if (!flag.empty()) side.flag->picture = Token(flag);
  const bool isInClan = !profile.ClanID.empty() || !profile.ClanName.empty();
  SetName(*side.clanLabel, isInClan ? std::string(profile.ClanName) : Localised("No Clan"));
  // Removes the emblem of the last battle before the new one is added.
  side.clanIcon->DestroyChildren();
  side.clanIcon->Make([&](Site at) {
    AddEmblem(
        at, All(),
        isInClan ? SpriteManager::ClanArt(profile.ClanBorder, profile.ClanBackground, profile.ClanIcon) : ClanEmblem{});
  });
}

EndGameUI::Gains EndGameUI::GainsOf(const PlayerBattleRewardPayload& reward) {
  const Session* session = Session::Now();
  Gains gains{.victoryPoints = reward.VictoryPoints};
  // 0 stands for no chest, also in Won.
  rewardChestId = reward.Chest ? reward.Chest->Rarity : 0;
  chestSite->DestroyChildren();
  const bool usual = Kind() == BattleKind::Relay;  // other battles give chests and gold in another way, or not at all
  // Only this kind of battle reports full slots; gains.chest is then set as well, to show a grey
  // chest and the notice.
  const bool noRoom = !reward.Chest && usual && session->player->EmptyChestSlots() == 0;
  gains.chest = reward.Chest || noRoom;
  chestLabel->SetText(noRoom         ? Localised("NoRoomForChest")
                      : reward.Chest ? SpriteManager::ChestName(rewardChestId)
                                     : "");
  chestLabel->color = noRoom ? tint::Short : tint::Cream;
  if (gains.chest)
    chestSite->Make([&](Site at) {
      AddPicture(at, All(), SpriteManager::ChestPicture(rewardChestId))->material = noRoom ? "grey" : "";
    });
  // Without destruction points there is neither gold nor the notice about the cap, whatever the
  // award says.
  if (reward.DestructionPoints > 0) {
    gains.gold = reward.GoldAward;
    // An award below 1 is taken to mean that the daily cap is reached.
    if (reward.GoldAward < 1 && usual)
      gains.goldCap = Localised("GoldCapReached", session->metaRuleset->MaximumDailyGoldRewardedBattles);
  }
  return gains;
}

void EndGameUI::ShowGains(const Gains& gains) {
  const bool points = gains.victoryPoints != 0, gold = gains.gold > 0 || !gains.goldCap.empty();
  victoryPointsRect->SetActive(points), goldRewardGroup->SetActive(gold);
  // The minus comes with the number itself: 30 becomes "+30", and -20 stays "-20".
  victoryPointsLabel->SetText((gains.victoryPoints > 0 ? "+" : "") + std::to_string(gains.victoryPoints));
  victoryPointsLabel->color = gains.victoryPoints < 0 ? tint::Short : tint::Gain;
  goldRewardAmount->SetText(gains.gold > 0 ? std::to_string(gains.gold) : "");
  goldRewardCapText->SetText(gains.goldCap);
  // With only one item, it is centred.
  chest->SetActive(gains.chest);
  // With both, the chest is at -160 and the amounts are at 160.
  chest->position.x = gains.Amounts() ? -BesideOneAnother : 0;
  amounts->SetActive(!gains.hint);  // the advice shows the amounts itself
  amounts->position.x = gains.chest ? BesideOneAnother : 0;
  victoryPointsRect->position.y = gold ? AmountsApart : 0;
  goldRewardGroup->position.y = points ? -AmountsApart : 0;
}

// The tutorial's guide gives the advice, and the button leads to the right place in the menu.
void EndGameUI::ShowAdvice(const Gains& gains) {
  advice->DestroyChildren();
  advice->SetActive(gains.hint.has_value());
  if (!gains.hint) return;
  // The next defeat reads this key to avoid the same advice.
  Session::Now()->TheStore().Set(LastHint, gains.hint->key);
  advice->Make([&](Site at) {
    constexpr float Half = 306, Low = -78, Amount = 150;
    AddSpeech(at, Middle({0, 52}, {2 * Half, 146}), Localised(gains.hint->key));
    AddNamePlate(at, Middle({0, 152}, {330, 50}), Localised("HealersAdvice"));
    // The left edge of the next item; each amount shown moves it by 150.
    float left = -Half;
    const auto amount = [&](const char* token, int value, Color color) {
      if (value == 0) return;
      AddAmount(at, Middle({left + Amount / 2, Low}, {Amount - 12, 56}), token, std::to_string(value), color);
      left += Amount;
    };
    amount("Cup", gains.victoryPoints, tint::Short);
    amount("Coin", gains.gold, tint::Cream);
    // The button gets the rest of the row, up to 400. With two amounts, left is -6, so it is 312
    // wide and centred at 150; with one, it is 400 wide at 106; with none, it is in the middle.
    const float wide = std::min(Half - left, 400.0f);
    // The destination is copied into the handler, because the gains are gone when the button is
    // pressed.
    AddButton(at, Middle({left == -Half ? 0 : Half - wide / 2, Low}, {wide, 88}), gains.hint->label)
        ->Does([this, place = gains.hint->leadsTo] {
          // Set first, as closing tells the listeners at once.
          Session::Now()->battle.leadsTo = place;
          CloseEndGameUI();
        });
  });
}

// Advice comes first, above the players. On a wide screen both fit side by side, so nothing moves.
void EndGameUI::Arrange() {
  const bool first = advice->Active() && players->ParentRect()->ParentRect()->Width() < TwoPhones;
  // On a narrow screen with advice, the plates go down by 352, and the board goes up from 806 to
  // 572 below the top.
  players->position.y = first ? -PlayersBelow : 0;
  rewardBoard->position.y = first ? AdviceY : BoardY;
}

// ---- The sequence

// If anything fails on the way, the button still appears.
Routine EndGameUI::RevealThenShowButton(WinState shown, int opponentObjectives, int playerObjectives, Gains gains) {
  try {
    // The gains are passed by value from step to step: a routine outlives the call that started
    // it, and a reference to the caller's local would dangle.
    co_await Reveal(shown, opponentObjectives, playerObjectives, std::move(gains));
  } catch (const std::exception& problem) {
    LogWarning(Format("Cannot show the end of the battle: {0}", problem.what()));
  }
  closeButton->object.SetActive(true);
  closeButton->rect.scale = {0.5f, 0.5f};
  Play(ScaleTo(closeButton->rect, 1, 0.25).Eased(Ease::OutBack));
}

Routine EndGameUI::Reveal(WinState shown, int opponentObjectives, int playerObjectives, Gains gains) {
  background->color = Colors::Black.WithAlpha(0);
  const Ref<Rect> word(outcomeLabel->rect);
  const Ref<Fade> wordLook = word->Find<Fade>();
  // A second battle finds the parts as the last one left them, so these start hidden.
  word->SetActive(false), sign->object.SetActive(false), rays->SetActive(false), rewardBoard->SetActive(false),
      closeButton->object.SetActive(false);
  for (Side& side : sides) {
    side.plate->SetActive(false);
    for (const Ref<Rect>& shield : side.shields) shield->SetActive(false);
  }
  co_await NextFrame();                                    // the sheet has no size before that
  const Rect& fighters = *outcomeContainer->ParentRect();  // may have been moved aside
  // Subtracting the group's position keeps the word in the middle of the screen: at a height of
  // 1000 and with the group at -352, -64, the result is 352, -376.
  outcomeContainer->position = Vec2{0, -FirstWord * fighters.ParentRect()->Height()} - fighters.position;
  outcomeLabel->SetText(Localised("Match Over"));
  outcomeLabel->size = 66, outcomeLabel->color = tint::Cream;
  word->SetActive(true);
  word->scale = {0.4f, 1}, wordLook->alpha = 1;
  PlaySound(engine, "endGameSound");
  co_await Play(ScaleTo(word, Vec2{1, 1}, 0.3).Eased(Ease::OutBack));
  co_await Seconds(1.8);

  Play(FadeTo(background, 0.62f, 0.3));
  // The label fades out here and comes back in ShowOutcome with the result.
  Play(FadeTo(wordLook, 0, 0.3).With(ScaleTo(word, Vec2{0.4f, 1}, 0.3).Eased(Ease::InBack)));
  for (const bool own : {false, true}) {
    const Ref<Rect>& plate = sides[own].plate;
    plate->SetActive(true);
    plate->position.x = own ? -SlideFrom : SlideFrom;
    Play(MoveXTo(plate, 0, SlideSeconds).Eased(Ease::OutCubic));
  }
  // The slides are not awaited, so this covers their 0.35 seconds and half a second more.
  co_await Seconds(SlideSeconds + 0.5);
  if (opponentObjectives > 0) co_await ShowShields(opponentObjectives, false);
  // Pauses only between two groups of shields; a side without any is skipped.
  if (opponentObjectives > 0 && playerObjectives > 0) co_await Seconds(0.25);
  if (playerObjectives > 0) co_await ShowShields(playerObjectives, true);
  if (opponentObjectives > 0 || playerObjectives > 0) co_await Seconds(0.5);

  ShowOutcome(shown);
  co_await Seconds(0.5);
  // With nothing to show, the board stays hidden and the sequence ends here.
  if (gains.chest || gains.Amounts() || gains.hint) {
    ShowGains(gains);
    rewardBoard->SetActive(true);
    rewardBoard->scale = {0.85f, 0.85f}, chest->scale = {0.25f, 0.25f};
    const Ref<Fade> fade = rewardBoard->Find<Fade>();
    fade->alpha = 0;
    co_await Play(FadeTo(fade, 1, RewardSeconds)
                      .With(ScaleTo(rewardBoard, 1, RewardSeconds).Eased(Ease::OutBack))
                      .With(ScaleTo(chest, 1, RewardSeconds).Eased(Ease::OutBack)));
  }
}

Routine EndGameUI::ShowShields(int count, bool own) {
  // More than three points still show three shields, as a plate has no more.
  for (int i = 0; i < std::min(count, 3); ++i) {
    if (i > 0) co_await Seconds(0.25);
    const Ref<Rect> shield = sides[own].shields[size_t(i)];
    shield->SetActive(true);
    shield->scale = {2.2f, 2.2f};
    const char* const sounds[] = {"towerShieldRedSound", "castleShieldRedSound", "towerShieldBlueSound",
                                  "castleShieldBlueSound"};
    // The index is 2 for the player's side plus 1 for the castle: the player's third shield gives
    // 3, castleShieldBlueSound. It follows the side, not the team's colour.
    PlaySound(engine, sounds[size_t(own) * 2 + size_t(i == 2)]);
    co_await Play(ScaleTo(shield, 1, ShieldSeconds).Eased(Ease::InCubic));
    // Starts when the shield has landed and is not awaited, so it does not hold up the next one.
    Play(ShakePosition(sides[own].plate, {4, 4}, 0.2, 12));
  }
}

void EndGameUI::ShowOutcome(WinState shown) {
  // Indexed by WinState, so the rows have to keep the order of its values.
  static const struct {
    const char *key, *sound, *token;
    Color color, line;
  } outcomes[] = {{"Victory", "victorySound", "Crown", Rgb(0xFFE2A8), Rgb(0x7A3A18)},
                  {"Defeat", "defeatSound", "Swordsman", Rgb(0xD5E2F2), Rgb(0x2A3E66)},
                  {"Draw", "drawSound", "Swords", tint::Cream, tint::Ink}};
  const auto& outcome = outcomes[size_t(shown)];
  outcomeLabel->SetText(Localised(outcome.key));
  outcomeLabel->size = 124, outcomeLabel->color = outcome.color, outcomeLabel->outlineColor = outcome.line;
  // Moves up from the middle of the screen while the word is still invisible.
  outcomeContainer->position = {0, OutcomeY};
  const Ref<Rect> word(outcomeLabel->rect);
  word->scale = {1, 1};
  Play(PunchScale(word, 0.2f, 0.3).With(FadeTo(word->Find<Fade>(), 1, 0.3)));
  sign->picture = Token(outcome.token);
  // A quarter turn lays the swordsman down after a defeat.
  sign->rect.angle = shown == WinState::Loss ? -90 : 0;
  sign->object.SetActive(true);
  sign->rect.scale = {};
  Play(ScaleTo(sign->rect, 1, 0.3).Eased(Ease::OutBack));
  Tell(&AudioManager::PlayOutcome, outcome.sound);
  if (shown != WinState::Win) return;
  rays->SetActive(true);
  rays->scale = {};
  Play(ScaleTo(rays, 1, 0.8).Eased(Ease::OutCubic));
  ShowSparks(*outcomeContainer, sign->rect.ScreenPosition(), tint::Gold, 2.4f);
}

// ---- Leaving

VictoryRewardUI::Won EndGameUI::Won() const {
  VictoryRewardUI::Won won{.shields = objectivesComplete, .chestId = rewardChestId, .chestPlace = chest};
  won.shieldPlaces = sides[1].shields;
  // Only a lost tutorial match does not lead to the menu. This uses the state given to Initialize,
  // not the shown outcome.
  won.landsInMenu = !InMatchTutorial() || winState == WinState::Win;
  return won;
}

void EndGameUI::CloseEndGameUI() {
  // Ends the sequence first, so it cannot bring parts back after they are hidden.
  endGameSequence.Stop();
  // Gone before the listeners run, so a second press cannot raise `closed` again.
  closeButton->object.SetActive(false);
  closed.Raise();  // listeners still need the positions of the rewards
  for (Side& side : sides) side.plate->SetActive(false);
  for (const Ref<Rect>& part : {outcomeContainer, rewardBoard}) part->SetActive(false);
}

void EndGameUI::Hide() {
  endGameSequence.Stop();
  object.SetActive(false);
  // Closing hid it, and Reveal only switches the parts inside it, so it is switched on again here
  // for the next battle.
  outcomeContainer->SetActive(true);
}

// ---- Layout

namespace {

void BuildPlate(Site at, EndGameUI::Side& side, bool own) {
  // The plates are 126 apart and 108 high, which leaves 18 between them.
  auto plate = AddPlate(at, FromTop({0, own ? 574.0f : 448}, {664, 108}), {});
  side.plate = plate;
  side.clanIcon = plate.Add("Clan", FromLeft({18, 0}, {78, 78}));
  side.flag = AddPicture(plate, FromLeft({BesideClan, 16}, {FlagWidth, FlagWidth}), {});
  side.nameLabel = AddName(plate, NamePlace(false), "", Left(Title(28)));
  side.clanLabel = AddName(plate, {.fill = true, .inset = {BesideClan, 268, 60, 16}}, "", Left(Words(20)));
  const auto place = [](size_t i) {
    const float size = i == 2 ? 88 : 74;
    // The offsets from the right are 178, 96 and 10, so the larger castle shield is outermost.
    return FromRight({178 - 82 * float(i) + (i == 2 ? -4.0f : 0), 0}, {size, size});
  };
  // All hollows are below all shields, which are larger while they land.
  for (size_t i = 0; i < side.hollows.size(); ++i) {
    side.hollows[i] = AddPicture(plate, place(i), {});
    side.hollows[i]->color = Colors::Black.WithAlpha(0.3f);
  }
  for (size_t i = 0; i < side.shields.size(); ++i) side.shields[i] = AddPicture(plate, place(i), {});
}

}  // namespace

Ref<EndGameUI> BuildEndGame(Site screen) {
  auto end = screen.Add<EndGameUI>("End of battle", {.fill = true, .active = false});
  const Ref<EndGameUI> self(*end);
  end.AddComponent<SafeArea>();
  // Reaches 200 beyond the safe area, so the darkening covers the screen's edges.
  end->background = AddPlate(end, All(-200), nullptr, true);
  // On a wide screen, the rewards are next to the players.
  auto sheet = AddSheet(end);
  auto fighters = sheet.Add("Fighters", FromTop({}, {})), rewards = sheet.Add("Rewards", FromTop({}, {}));
  PlaceOnWide(*fighters, FromTop({-352, 64}, {}));
  PlaceOnWide(*rewards, FromTop({352, -470}, {}));
  auto head = fighters.Add("Outcome", FromTop({0, -OutcomeY}, {700, 300}));
  end->outcomeContainer = head;
  end->rays = AddRays(head, {0, 170}, 760)->rect;
  end->sign = AddPicture(head, Middle({0, 190}, {230, 190}), {});
  auto word = AddText(head, Middle({0, 30}, {690, 170}), "", Title(124));
  word.AddComponent<Fade>(1.0f, false);
  end->outcomeLabel = word;
  auto length = AddInline(
      sheet, {.anchor = Anchor::TopLeft, .size = {130, 40}, .position = {18, -14}, .pivot = Pivot::TopLeft}, 0, 6);
  AddPicture(length, Middle({}, {34, 34}), Token("Hourglass"));
  end->gameTime = AddText(length, {}, "00:00", Title(26, tint::Muted));
  auto players = fighters.Add("Players", FromTop({}, {}));
  end->players = players;
  for (const bool own : {false, true}) BuildPlate(players, end->sides[own], own);

  auto board = AddBoard(rewards, FromTop({0, -BoardY}, {664, 312}), 26);
  board.AddComponent<Fade>();
  end->rewardBoard = board;
  AddWell(board, All(18), Rgb(0x5A3A2E), 18);
  auto chest = board.Add("Chest", Middle({}, {270, 270}));
  end->chest = chest;
  end->chestSite = chest.Add("Place", Middle({0, 26}, {200, 200}));
  TextStyle style = Title(23);
  style.wraps = true;
  end->chestLabel = AddText(chest, Middle({0, -104}, {270, 62}), "", style);
  auto amounts = board.Add("Amounts", Middle({}, {258, 230}));
  end->amounts = amounts;
  // Builds one row and returns its label; the row itself goes to group, so that ShowGains can hide
  // or move it.
  const auto amount = [&](const char* token, Ref<Rect>& group) -> Ref<Label> {
    auto well = AddWell(amounts, Middle({}, {258, 100}), Rgb(0x3A2424), 18);
    group = well;
    AddPicture(well, FromLeft({16, 0}, {84, 84}), Token(token));
    return AddText(well, {.fill = true, .inset = {104, 18, 0, 2}}, "", Title(42));
  };
  end->victoryPointsLabel = amount("Cup", end->victoryPointsRect);
  end->goldRewardAmount = amount("Coin", end->goldRewardGroup);
  style = Words(20, tint::Short);
  style.wraps = true;
  // Shares the row with the gold amount. The notice is only set for an award below 1, when the
  // amount is empty.
  end->goldRewardCapText = end->goldRewardGroup->Make([&](Site at) -> Ref<Label> {
    return AddText(at, {.fill = true, .inset = {98, 8, 6, 6}}, "", style);
  });
  end->advice = board.Add("Advice", Middle({}, {}));
  auto button = AddButton(sheet, FromBottom({0, 186}, {414, 112}), Localised("Continue"), Press::Call);
  PlaceOnWide(button->rect, FromBottom({352, 214}, {414, 112}));
  button->Does([self] { self->CloseEndGameUI(); });
  end->Listen(button.AddComponent<BackKey>()->pressed, [self] { self->CloseEndGameUI(); });
  end->closeButton = button;
  return end;
}
