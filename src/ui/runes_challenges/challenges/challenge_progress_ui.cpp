/*
 * Shows the player's current challenge: wins on a track, losses, the chest's growing contents and
 * the buttons for what comes next. The central idea is `shown`, the state on display, which may
 * lag behind the session. Each session change runs Refresh, which either animates a single new win
 * or loss or copies the state and redraws at once. Animations end by catching up with the session,
 * and after the last battle they hold back other greetings until the chest is opened. The builder
 * at the end creates the layout and fills the `parts` and `rule` that the methods rely on.
 */
#include "ui/runes_challenges/challenges/challenge_progress_ui.h"

#include <algorithm>

#include "app/parts/asks.h"
#include "app/parts/scroll_locks.h"
#include "app/screens.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/page.h"
#include "ui/kit/words.h"
#include "ui/runes_challenges/challenges/challenge_popups.h"
#include "ui/runes_challenges/challenges/challenges_ui.h"
#include "webapi/chest_requests.h"

using namespace kit;

// ---- The current state

void ChallengeProgressUI::WhenCreated() {
  // Needs `parts` and `rule` to be filled already, since the first Refresh reads both.
  Listen(Session::Now()->changed, &ChallengeProgressUI::Refresh);
  parts.gains->alpha = 0;
  Refresh();
}

void ChallengeProgressUI::Refresh() {
  // These two run even during an animation, because they compare with the live session and don't
  // disturb the parts that are moving.
  ShowGains();
  ShowButtons();
  if (Moves()) return;  // the end of the animation draws the new state
  const ChallengeState now = Session::Now()->Seen().ChallengeState;
  // After leaving or switching challenges the page keeps its last state instead of drawing another
  // challenge's numbers with this rule.
  if (now.id != rule->Id) return;
  const IMainMenu* menu = IMainMenu::Now();
  // Only a change that the player can watch is animated: the same challenge must already be
  // displayed, and its tab must be open.
  const bool visible = now.id == shown.id && menu && menu->currentTierPage == Tab::Challenges;
  // Exactly one more win is animated. From 3 to 4 plays Win, while a jump from 3 to 5 is drawn
  // directly.
  if (visible && now.Wins == shown.Wins + 1) return Move(Win());
  // The size check keeps the index in Lose valid: going from 1 loss to 2 uses place 1, so at least
  // two places must exist.
  if (visible && now.Losses == shown.Losses + 1 && size_t(now.Losses) <= parts.losses.size()) return Move(Lose());
  shown = now;
  Redraw();
}

// The places where rewards land are only visible while they arrive.
void ChallengeProgressUI::ShowGains() {
  const Session& session = *Session::Now();
  const Player &seen = session.Seen(), &player = *session.player;
  // The parts appear only if a battle result is pending and the seen values differ from the
  // player's real ones, so there is something still to arrive.
  const bool arrives = session.battle.before && (seen.RunePoints() != player.RunePoints() ||
                                                 seen.ChampionChestPoints != player.ChampionChestPoints ||
                                                 seen.ChampionChestRarityBump != player.ChampionChestRarityBump);
  const auto& chests = Rules().ChestRewardRuleset;
  parts.shields->need = float(chests.ChampionPointsNeeded(seen.ChampionChestRarityBump));
  // Uses the `need` set just before. Points above the requirement are cut off, so the meter
  // doesn't overflow.
  parts.shields->have = std::min(float(seen.ChampionChestPoints), parts.shields->need);
  parts.runePoints->value = seen.RunePoints();
  if (arrives) Play(FadeTo(parts.gains, 1, 0.25).RealTime());
  // Waits one second before fading, so that the final values can be read.
  if (!session.battle.before && parts.gains->alpha > 0) Play(FadeTo(parts.gains, 0, 0.25).After(1).RealTime());
}

// Both amounts are computed from `shown`, so they grow only when the animation counts the win. A
// base of 4 cards with 2 per tier gives 10 at 3 wins.
int ChallengeProgressUI::GoldNow() const { return rule->ChestOf(shown).GoldMinForTierUncapped(shown.Wins); }
int ChallengeProgressUI::CardsNow() const {
  const ChestContentsRarityRule chest = rule->ChestOf(shown);
  return chest.CardCountBase + chest.CardCountPerTier * shown.Wins;
}

// Looks for an exact match, so it returns null between two steps. The step belongs to `rule`.
const Challenges::Step* ChallengeProgressUI::StepReached() const {
  for (const Step& step : parts.steps)
    if (step.rule->WinsRequired == shown.Wins) return step.rule;
  return nullptr;
}

void ChallengeProgressUI::Redraw() {
  const Session& session = *Session::Now();
  const bool over = rule->IsOver(shown);
  parts.wins->SetText(Localised("ChallengeProgress", shown.Wins, rule->MaxWins));
  parts.track->have = float(shown.Wins);
  parts.gold->value = GoldNow(), parts.cards->value = CardsNow();
  for (size_t i = 0; i < parts.losses.size(); ++i) parts.losses[i]->SetActive(int(i) < shown.Losses);
  for (const Step& step : parts.steps) {
    // A reward still waiting to be collected takes precedence over the history, so its button
    // calls for attention even if the record already lists it as claimed.
    const bool waits = session.battle.oneTimeReward && step.rule->WinsRequired == shown.Wins;
    const bool taken = !waits && Challenges::IsClaimed(*rule, *step.rule, session.Seen().ChallengeHistory);
    const std::vector<Challenges::Prize> prizes = Challenges::PrizesOf(*step.rule);
    // A tick stands for a claimed step, and also for a step without any prizes, which has no icon
    // of its own.
    step.button->icon->picture = Token(taken || prizes.empty() ? "Sign Tick" : prizes[0].token);
    step.button->press = taken ? Press::More : waits ? Press::Call : Press::Quiet;
  }
  parts.next->object.SetActive(!over);
  // Without the line about the next win, the amounts move to about the middle of the board.
  parts.amounts->position.y = over ? 2 : 20;
  parts.over->object.SetActive(over);
  if (parts.clock) parts.clock->object.SetActive(!over);
  parts.glow->object.SetActive(over);
  ShowButtons();
}

// There is no next battle as soon as the last one has been fought, even while its result is still being shown.
void ChallengeProgressUI::ShowButtons() {
  // `shown` tells what the player has been told, Mine() what is already true. Between the last
  // battle and the end of its animation, neither the battle buttons nor the chest button is
  // visible.
  const bool over = rule->IsOver(shown), goesOn = !over && !rule->IsOver(Mine().ChallengeState);
  for (const Ref<PushButton>& button : {parts.back, parts.battle, parts.info}) button->object.SetActive(goesOn);
  parts.open->object.SetActive(over);
}

// ---- Changes after a battle

void ChallengeProgressUI::Move(Motion motion) {
  // Locks before the animation starts, and the handler at its end decides whether the lock stays.
  Hold(true);
  moving = Play(std::move(motion).RealTime().WhenDone([this] {
    moving = {};
    // Takes the whole state afresh, so changes that Refresh passed over during the animation are
    // included. It also settles what Win and Lose did on their own.
    shown = Session::Now()->Seen().ChallengeState;
    Redraw();
    // After the challenge's last battle, other greetings wait until its chest has been opened.
    const bool over = rule->IsOver(shown);
    // If the challenge is over, the lock stays until OpenChest releases it.
    Hold(over);
    if (over) Arrive();
    if (over && !Session::Now()->battle.oneTimeReward) Celebrate();  // otherwise the reward is shown first
  }));
}

void ChallengeProgressUI::Hold(bool held) { engine.Use<ScrollLocks>().Set(held, ScrollLock::ChallengeProgress); }

Motion ChallengeProgressUI::Win() {
  const auto grows = [this](const Ref<Counter>& counter, const char* sound) {
    PlaySound(engine, sound);
    Play(PunchScale(counter->rect, 0.2f, 0.4, 2, 0.25f).RealTime());
  };
  // The chest draws back and then swells. The win is counted at the peak, and gold and cards
  // follow one after the other.
  Motion all = ScaleTo(parts.chest, 0.8f, 0.5).Eased(Ease::OutQuart);
  all.Then(ScaleTo(parts.chest, 1.2f, 0.15).Eased(Ease::InSine)).Call([this] {
    // Has to come before the later steps: GoldNow and CardsNow are called as those steps run and
    // read this new number.
    ++shown.Wins;
    parts.wins->SetText(Localised("ChallengeProgress", shown.Wins, rule->MaxWins));
    parts.track->have = float(shown.Wins);
    Play(PunchScale(parts.wins->rect, 0.25f, 0.5, 2, 0.25f).RealTime());
    PlaySound(engine, "winBurstSfx");
    ShowSparks(rect, parts.chest->ScreenMiddle(), tint::Gold, 1.4f);
  });
  all.Then(ScaleTo(parts.chest, 1, 0.4).Eased(Ease::OutBack));
  all.Call([this, grows] { parts.gold->value = GoldNow(), grows(parts.gold, "goldIncreaseSfx"); }).Pause(0.4);
  all.Call([this, grows] { parts.cards->value = CardsNow(), grows(parts.cards, "cardIncreaseSfx"); }).Pause(0.6);
  return all;
}

// Stamps a red cross into the next place.
Motion ChallengeProgressUI::Lose() {
  // The losses in `shown` aren't raised yet, so their count is the index of the next free place:
  // with 1 loss shown, this is the second cross. Move updates the count at the end.
  const Ref<Rect> mark = parts.losses[size_t(shown.Losses)];
  Motion all = Motion().Pause(0.3).Call([mark] {
    PlaySound(mark->engine, "lossShowSfx");
    mark->SetActive(true);
    // Starts at three times its size, so that shrinking to 1 looks like a stamp coming down.
    mark->scale = {3, 3};
  });
  all.Then(ScaleTo(mark, 1, 0.2).Eased(Ease::InQuad)).Call([this] {
    PlaySound(engine, "lossHitSfx");
    // Each cross sits in its own plate, so shaking the parent moves the plate and the cross
    // together.
    for (const Ref<Rect>& each : parts.losses)
      Play(ShakePosition(Ref<Rect>(*each->ParentRect()), {6, 6}, 0.6).RealTime());
  });
  return all.Pause(0.8);
}

// ---- Rewards and the end

VictoryRewardUI::Landing ChallengeProgressUI::Landing() const {
  // Gold flies to the chest, which holds it here; the other two go to the places that ShowGains
  // fades in.
  return {.shields = parts.shieldPlace, .runePoints = parts.runePointPlace, .gold = parts.chest};
}

void ChallengeProgressUI::Arrive() {
  // Picks the button that ShowButtons has made visible for the same state.
  const Ref<Rect> button = rule->IsOver(shown) ? parts.open->rect : parts.battle->rect;
  // The starting sizes are set before any motion plays, so the parts don't flash at full size
  // first, least of all the button, whose motion starts 0.1 later.
  parts.head->scale.y = 0.25f, parts.chest->scale = {0.6f, 0.6f}, button->scale = {0.6f, 0.6f};
  Play(ScaleYTo(parts.head, 1, 0.3).Eased(Ease::OutBack).RealTime());
  Play(ScaleTo(parts.chest, 1, 0.35).Eased(Ease::OutBack).RealTime());
  Play(ScaleTo(button, 1, 0.25).Eased(Ease::OutBack).After(0.1).RealTime());
}

// Expects Redraw to have made the closing words visible, as Move does before calling this.
void ChallengeProgressUI::Celebrate() {
  Rect& words = parts.over->rect;
  words.scale = {};
  Play(ScaleTo(words, 1, 0.7)
           .Eased(Ease::OutBack)
           .Call([this] {
             PlaySound(engine, "winBurstSfx");
             ShowSparks(rect, parts.chest->ScreenMiddle(), tint::Gold, 2);
           })
           .Then(PunchScale(words, 0.3f, 0.4, 2, 0))
           .RealTime());
}

void ChallengeProgressUI::OpenChest() {
  // Releases the lock that Move left in place after the last battle, so the greetings that waited
  // can come.
  Hold(false);
  OpenChallengeChestWebRequest::Send(rule->ChestContents.Drafts > 0, Asks(*parts.open));
}

// ---- Layout

namespace {

using Parts = ChallengeProgressUI::Parts;

void AddHead(Site room, const ChallengeRule& rule, Parts& parts) {
  auto head = room.Add("Head", FromTop({0, 64}, {720, 128}));
  PlaceOnWide(*head, FromTop({-356, 64}, {720, 128}));
  parts.head = head;
  AddNamePlate(head, FromTop({0, 44}, {620, 60}), Challenges::Name(rule));
  // A standard challenge gets no clock, which is why Redraw tests for null. The clock and the
  // closing words share one position, and Redraw shows one at a time.
  if (!rule.isStandard) parts.clock = AddChallengeClock(head, FromTop({0, 100}, {260, 40}), rule, true);
  parts.over = AddText(head, FromTop({0, 100}, {400, 40}), Localised("ChallengeOver"), Title(24, tint::Gold));
}

void AddPrizeOf(Site room, const ChallengeRule& rule, Parts& parts) {
  auto prize = room.Add("Prize", Middle({0, 157}, {720, 400}));  // between the header and the wins
  PlaceOnWide(*prize, FromTop({-356, 346}, {720, 400}));
  parts.glow = AddPlate(prize, FromTop({0, 136}, {420, 340}), MakePlate(Glow(Rgb(0xFFC860, 0.55f), 150, 120, {110})));
  auto chest = AddPicture(prize, FromTop({0, 136}, {310, 284}), SpriteManager::ChestPicture(Challenges::ChestId(rule)));
  parts.chest = chest->rect;

  auto gains = prize.Add("Gains", All());
  parts.gains = gains.AddComponent<Fade>();
  auto shields = AddPicture(gains, FromTop({-268, 130}, {96, 96}), Token("Armour"));
  parts.shieldPlace = shields->rect;
  // The range of 0 to 1 is only a start; ShowGains sets the real need and points.
  parts.shields = AddMeter(gains, FromTop({-268, 200}, {130, 34}), 0, 1);
  auto points = AddPicture(gains, FromTop({268, 130}, {96, 96}), Token("Rune points"));
  parts.runePointPlace = points->rect;
  parts.runePoints = AddCounter(gains, FromTop({268, 200}, {130, 34}), 0, Title(28));

  auto board = AddBoard(prize, FromBottom({0, 66}, {620, 126}), 24);
  auto amounts = board.Add("Amounts", All());
  parts.amounts = amounts;
  parts.gold = AddCounter(amounts, Middle({-76, 0}, {170, 50}), 0, Left(Title(38)));
  AddPicture(amounts, Middle({-196, 0}, {56, 56}), Token("Coin"));
  parts.cards = AddCounter(amounts, Middle({176, 0}, {140, 50}), 0, Left(Title(38)));
  AddPicture(amounts, Middle({70, 0}, {60, 60}), Token("Cards"));
  parts.next = AddText(board, FromBottom({0, 30}, {580, 32}),
                       Localised("ChallengeNextWin", Grouped(rule.ChestContents.GoldMinPerTier),
                                 Grouped(rule.ChestContents.CardCountPerTier)),
                       Words(22, tint::Gain));
}

void AddTrack(Site way, const ChallengeRule& rule, Parts& parts) {
  constexpr float Long = 640;
  auto board = AddBoard(way, FromTop({0, 130}, {704, 250}), 24);
  AddWell(board, All({14, 14, 14, 18}), Rgb(0x4A2F2A), 18);
  parts.wins = AddText(board, FromTop({-150, 50}, {330, 44}), "", Left(Title(30)));
  if (rule.MaxLosses > 0) {
    // Above 4 losses the places shrink to keep the row short: 3 take 162 in width, 5 take 200. The
    // label is then placed to the left of that width.
    const float size = rule.MaxLosses > 4 ? 34 : 48, wide = float(rule.MaxLosses) * (size + 6);
    parts.losses =
        AddLosses(board, {.anchor = Anchor::TopRight, .size = {wide, size}, .position = {-30, -50}, .pivot = {1, 0.5f}},
                  size, 0, rule.MaxLosses);
    AddText(board, {.anchor = Anchor::TopRight, .size = {140, 40}, .position = {-36 - wide, -50}, .pivot = {1, 0.5f}},
            Localised("Losses"), Right(Words(21, tint::Muted)));
  }
  parts.track = AddMeter(board, FromTop({0, 200}, {Long, 44}), 0, float(std::max(rule.MaxWins, 1)), Fill::Ready);
  parts.track->numbers = false;
  // Gives the offset from the middle of the track. With 12 wins at most, 3 wins lie at 640 * (0.25
  // - 0.5) = -160. The lower limit of 1 prevents a division by zero.
  const auto at = [&](int wins) { return Long * (float(wins) / float(std::max(rule.MaxWins, 1)) - 0.5f); };
  for (int i = 1; i < rule.MaxWins; ++i) AddPlate(board, FromTop({at(i), 200}, {3, 34}), Flat(Rgb(0x2A1B22, 0.45f)));
  for (const Challenges::Step& step : rule.OneTimeRewards) {
    // Steps outside the track have no place on it and get no button.
    if (step.WinsRequired < 1 || step.WinsRequired > rule.MaxWins) continue;
    // A step at the maximum would be centred on the track's end at 320; it is moved in to 286 so
    // that its button stays on the board.
    const float x = std::min(at(step.WinsRequired), Long / 2 - 34);
    AddPlate(board, FromTop({x, 172}, {5, 22}), Flat(tint::Brass, 2));
    auto button = AddButton(board, FromTop({x, 128}, {74, 74}), "", Press::Quiet, Token("Sign Tick"));
    button->rect.name = "Step " + std::to_string(step.WinsRequired);
    button->Does([&engine = way->engine, &step] { OpenPopup(engine, BuildChallengeStep, step, nullptr); });
    // The pointer stays valid because the page keeps its share of the rule in `rule`, even when
    // newer rules arrive.
    parts.steps.push_back({&step, button});
  }
}

}  // namespace

Ref<ChallengeProgressUI> BuildChallengeProgress(Site page, const Challenges::Rule& rule) {
  auto all = page.Add<ChallengeProgressUI>("Challenge", All());
  const Ref<ChallengeProgressUI> self(*all);
  Parts& parts = all->parts;
  // This share keeps the rule alive for the step pointers and handlers made below.
  all->rule = rule;
  AddWall(all);
  auto room = AddSheet(all).Add("Room", All({0, 0, HeaderHeight, FooterHeight}));
  AddHead(room, *rule, parts);
  AddPrizeOf(room, *rule, parts);
  auto way = room.Add("Way", FromBottom({0, 220}, {720, 440}));
  PlaceOnWide(*way, Middle({356, 0}, {720, 440}));
  AddTrack(way, *rule, parts);

  auto back = AddKnob(way, FromBottom({-288, 96}, {92, 92}), "Sign Left");
  back->rect.name = "Back to the list";
  back->Does([] { Tell(&ChallengesUI::ShowList); });
  parts.back = back;
  auto info = AddKnob(way, FromBottom({288, 96}, {92, 92}), "Sign Info");
  info->rect.name = "About the challenge";
  // The sheet opened here also offers giving up, as long as this is the player's current
  // challenge.
  info->Does([self] { OpenPopup(self->engine, BuildChallengeInfo, self->rule); });
  parts.info = info;
  auto battle = AddButton(way, FromBottom({0, 96}, {436, 120}), Localised("Battle"), Press::Call, Token("Swords"));
  battle->rect.name = "Challenge battle";
  battle->Does([self] {
    if (Session::Now()->battle.oneTimeReward) return;  // it is about to be offered
    // The list page may be gone, so it is tested first. The battle starts from the button's place
    // and with the challenge's setting for runes.
    if (ChallengesUI* page = ChallengesUI::Now()) page->fights.Raise(self->parts.battle->rect, self->rule->allowRune);
  });
  parts.battle = battle;
  // Overlaps the battle button, so ShowButtons must not make both visible at once.
  auto open = AddButton(way, FromBottom({0, 96}, {480, 120}), Localised("OpenChest"), Press::Call);
  open->rect.name = "Open the challenge chest";
  open->Does([self] { self->OpenChest(); });
  parts.open = open;
  return all;
}
