/*
 * Fills and drives the screen that covers the way from the menu into a battle. Player records are
 * turned into a Side, and each change of a side rebuilds its plate from scratch. Every frame the
 * screen follows the coordinator of an online battle, which decides on the status text, the cancel
 * button and whether the screen is visible; offline, the callers show and close it. Hints rotate
 * in a routine of their own while the screen is up. Closing gates end the loading of a relay
 * battle, and loadingDelayFinished tells the waiting loader that they are shut.
 */
#include "app/loading_ui.h"

#include <algorithm>

#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "app/sound/audio_manager.h"
#include "app/sprite_manager.h"
#include "core/record.h"
#include "core/texts.h"
#include "engine/ui/interface.h"
#include "engine/ui/motions.h"
#include "replies/ruleset_payloads.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

// A player without a chosen name appears as "YOU" on the own side and as "Newcomer" on the other,
// both localised.
std::string NameOf(const std::string& displayName, bool rival) {
  const bool nameless = displayName.empty() || displayName == UnchosenName;
  return !nameless ? displayName : Localised(rival ? "Newcomer" : "YOU");
}
std::string ClanNameOf(const std::string& clan) { return clan.empty() ? Localised("No Clan") : clan; }

void ShowRune(LoadingUI::Side& side, int runeId, int displayLevel) {
  const MetaRuleset& rules = Rules();
  const SeasonRuneInfo* info = runeId > 0 && rules.ShowRunesOnLoad ? rules.SeasonRule.GetRuneInfo(runeId) : nullptr;
  // Level 0 means no rune, so every early exit leaves the side without one, even if SideOf had
  // already filled in another.
  side.rune = {.level = 0};
  if (!info) return;
  side.rune = {.name = SpriteManager::RuneName(runeId), .rank = int(info->Rank), .level = displayLevel};
  side.runeName = Localised("RuneName_" + std::to_string(runeId));
}

LoadingUI::Side SideOf(const PlayerProfile& profile, bool rival) {
  LoadingUI::Side side{.rival = rival,
                       .kingdom = profile.CurrentKingdom,
                       .name = NameOf(profile.DisplayName, rival),
                       .clan = ClanNameOf(profile.ClanName),
                       .emblem = SpriteManager::ClanArt(profile.ClanBorder, profile.ClanBackground, profile.ClanIcon),
                       .country = profile.CountryCode,
                       .level = profile.DisplayLevel(),
                       .tier = profile.Tier,
                       .points = profile.VictoryPoints};
  // The deck counts rune levels from 0 and the display from 1: a stored 0 is shown as 1, which
  // keeps 0 free for "none".
  ShowRune(side, profile.ActiveDeck.RuneId, profile.ActiveDeck.RuneLevel + 1);
  return side;
}

}  // namespace

void LoadingUI::WhenCreated() {
  parts.cancel->Does([this] { CancelMatchmaking(); });
  parts.cancel->object.SetActive(false);
  parts.reconnecting->object.SetActive(false);
}

// ---- Contents

void LoadingUI::ShowSide(const Side& side) {
  Rect& ground = *(side.rival ? parts.rival : parts.own);
  ground.DestroyChildren();
  ground.Make(BuildLoadingSide, side);
}

void LoadingUI::HideOpponentInfo(const char* statusKey) {
  ShowSide({.rival = true, .awaited = Localised(statusKey)});
  parts.swords->SetActive(false);
  parts.status->SetText("");
}

void LoadingUI::ShowInitialLoad(float loadPercent) {
  HideOpponentInfo("Loading");
  ShowLoadPercent(loadPercent);
}

void LoadingUI::ShowLoadPercent(float loadPercent) {
  parts.screen->SetActive(true);
  // lastPercent is the base to which EachFrame adds the progress of the watched loads.
  parts.bar->have = lastPercent = loadPercent;
  if (loadPercent == 0) parts.bar->ShowAtOnce();
}

void LoadingUI::DisplayMyLoadingScreen() {
  const Session& session = *Session::Now();
  Side own = SideOf(session.GetPlayerProfile(), false);
  // The clan, its emblem and the rune come from the session rather than the profile, so they
  // replace what SideOf filled in. This has to happen before ShowSide, which builds the plate from
  // the finished values.
  own.clan = ClanNameOf(session.playerClan ? session.playerClan->Name : "");
  own.emblem = SpriteManager::ClanArt(session.playerClan.get());
  ShowRune(own, session.selectedRuneId, session.player->GetRuneDisplayLevel(session.selectedRuneId));
  ShowSide(own);
  HideOpponentInfo("Loading");
  if (!hintRotation.Running()) hintRotation = Start(RotateHints());
}

void LoadingUI::DisplayOpponent(const std::array<PlayerProfile, 2>& profiles, int playerIndex) {
  Tell(&IBattleTransitionUI::HideUI);
  if (!Session::Now()->battle.Online()) parts.status->SetText("");
  ShowSide(SideOf(profiles[size_t(playerIndex)], false));
  ShowSide(SideOf(profiles[size_t(1 - playerIndex)], true));
  // HideOpponentInfo hides the swords, so they spring up when an opponent first appears, and a
  // repeated call does not replay the motion.
  if (!parts.swords->Active()) {
    parts.swords->SetActive(true);
    parts.swords->scale = {1.6f, 1.6f};
    Play(ScaleTo(parts.swords, 1, 0.3).Eased(Ease::OutBack).RealTime());
  }
  if (!hintRotation.Running()) hintRotation = Start(RotateHints());
}

void LoadingUI::CloseUI() {
  parts.screen->SetActive(false);
  backButtonHit = false;
  Tell(&IBattleTransitionUI::FadeOut);
  if (Session* session = Session::Now()) session->selectedRuneId = 0, session->isReJoiningBattle = false;
  hintRotation.Stop();
}

// ---- Each frame

void LoadingUI::EachFrame() {
  FollowCoordinator();
  // wasShown takes the new state while the old one is tested, so this is true just in the frame
  // after the screen was hidden.
  if (std::exchange(wasShown, Shown()) && !Shown()) backButtonHit = false;  // a press must not cancel the next search
  if (!Shown()) return;
  // The back key only sets the flag. It is kept until the button is active, so an early press
  // takes effect as soon as the search can be cancelled.
  if (backButtonHit && parts.cancel->object.Active()) CancelMatchmaking();
  std::erase_if(asyncLoads, [](const std::shared_ptr<SceneLoading>& load) { return load->done; });
  if (asyncLoads.empty()) return;
  float progress = lastPercent;
  for (const std::shared_ptr<SceneLoading>& load : asyncLoads) progress += load->progress * 0.25f;
  // Each watched load adds up to a quarter: with a base of 0.5 and one load at 0.4, the bar shows
  // 0.6. Finished loads leave the list and their share is lost, so the larger value is kept to
  // stop the bar from running back. The sum is capped at 0.99.
  parts.bar->have = std::max(parts.bar->have, std::min(progress, 0.99f));
}

// In an online battle, the coordinator's state decides what is shown.
void LoadingUI::FollowCoordinator() {
  Session* const session = Session::Now();
  IGameCoordinator* battle = IGameCoordinator::Now();
  const bool lineWasLost = battle && battle->IsRejoining();
  parts.reconnecting->object.SetActive(lineWasLost || (session && session->isReJoiningBattle));
  if (!battle || !Session::Now()->battle.Online()) return;
  const CoordinatorState state = battle->State();
  // The texts and the button are set only when the state changes; what must be current in each
  // frame stands outside this block.
  if (state != lastCoordinatorState) {
    using enum CoordinatorState;
    lastCoordinatorState = state;
    // Relies on the order of CoordinatorState: all states up to WaitingForOpponent count as
    // searching. Reconnecting comes later in the order and is named separately.
    const bool searching = state <= WaitingForOpponent || state == ReconnectingToRelay;
    if (searching) {
      parts.screen->SetActive(true);
      // After a lost connection the opponent is already known, so the rival's side stays as it is
      // and only the status is cleared.
      if (lineWasLost)
        parts.status->SetText("");
      else
        HideOpponentInfo(state != WaitingForOpponent                    ? "Connecting"
                         : session->battle.kind == BattleKind::Friendly ? "DuelPartnerAwaited"
                                                                        : "Waiting for Opponent");
    } else if (state == PreparingForBattle) {
      parts.status->SetText(Localised("Setting Up"));
    } else if (state == ReadyForBattle) {
      if (!lineWasLost) parts.status->SetText(Localised("Opponent Getting Ready"));
    } else {
      parts.screen->SetActive(false);
      Session::Now()->isReJoiningBattle = false;
      hintRotation.Stop();
    }
    const bool mayCancel = searching && battle->BattleJoinIsCancelable();
    parts.cancel->object.SetActive(mayCancel);
    parts.bar->object.SetActive(!mayCancel);  // the hint moves into its place, to make room for the button
    parts.hint->rect.position.y = mayCancel ? parts.bar->rect.position.y : parts.hintUnderBar;
  }
  parts.cancel->busy = battle->IsCancelling();
  // Runs after the block above and has the last word in these two states: the screen stays until
  // the battle can be displayed and the gates have finished moving, even if the change of state
  // has just hidden it.
  if (state == CoordinatorState::ReadyForBattle || state == CoordinatorState::Battling)
    parts.screen->SetActive(!battle->ReadyToDisplayBattle() || gatesAnimating);
}

void LoadingUI::CancelMatchmaking() {
  backButtonHit = false;
  IGameCoordinator* battle = IGameCoordinator::Now();
  if (!battle || !Session::Now()->battle.Online()) return;
  Session::Now()->disableCOTDVoteTrigger = true;
  battle->CancelMatchmaking();
}

// ---- Hints

std::string LoadingUI::GetAHint() {
  const Session* session = Session::Now();
  if (!session || !session->currentHints) return {};
  const HintsRuleset& hints = session->currentHints->hints;
  const std::string& language = Texts::Instance().Language();
  Preferences& store = session->TheStore();
  Read<std::vector<int>> recent{store.Get("RecentHints")};
  std::string hint;
  // New players see each hint once, in order.
  if (const int next = store.GetInt("FirstHints", session->player->Stats.TotalGames); next < int(hints.Hints.size())) {
    hint = hints.GetHintText(next, language);
    *recent = {next};
    store.Set("FirstHints", next + 1);
  } else {
    hint = hints.GetRandomHint(*recent, language);
  }
  store.Set("RecentHints", ToJson(*recent));
  store.Save();  // otherwise the next run repeats it if this one is killed
  return hint;
}

// The first hint is set before the screen is checked. As the check comes only every 25 seconds,
// the methods that close the screen stop the routine themselves.
Routine LoadingUI::RotateHints() {
  constexpr double HintTime = 25;
  do {
    parts.hint->SetText(GetAHint());
    co_await RealSeconds(HintTime);
  } while (Shown());
}

// ---- Gates

void LoadingUI::StartGateClosingAnimation() {
  loadingDelayFinished = false;
  // A second call while the gates are moving starts no second routine; the running one will set
  // loadingDelayFinished again.
  if (!gatesAnimating) gateRoutine = Start(CloseGates());
}

Routine LoadingUI::CloseGates() {
  gatesAnimating = true;
  parts.gates->SetActive(true);
  const float width = parts.leftGate->Width();
  // Each gate starts one width outside its closed position: at a width of 400, the left one moves
  // from -400 to 0 and the right one from 400 to 0.
  parts.leftGate->position.x = -width, parts.rightGate->position.x = width;
  if (AudioManager::Now()) AudioManager::Now()->PlayUISound("Gates close");
  Play(ShakePosition(parts.gates, {12, 12}, 0.3, 25).RealTime());
  Play(MoveXTo(parts.leftGate, 0, 1.5)
           .Eased(Ease::InQuad)
           .With(MoveXTo(parts.rightGate, 0, 1.5).Eased(Ease::InQuad))
           .RealTime());
  // Must last as long as the two motions above, since the end hides the gates.
  co_await RealSeconds(1.5);
  EndGameGatesClosing();
}

// Also called directly for battles without the relay, where no gates were closed; it then just
// hides the screen and stops the hints. The position is reset because the shaking moves the gates'
// parent.
void LoadingUI::EndGameGatesClosing() {
  parts.gates->SetActive(false);
  parts.gates->position = {};
  gatesAnimating = false;
  parts.screen->SetActive(false);
  loadingDelayFinished = true;
  hintRotation.Stop();
}
