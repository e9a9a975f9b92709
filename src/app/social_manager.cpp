/*
 * Connects the player with two outside services, one for games and achievements and one for
 * friends. Both sign-ins end in SignedIn, which links the account to the player on the server and
 * loads the friends. Their ids and pictures gather in one map, and TellFriends copies the ids into
 * the session. Nearly all answers arrive later in callbacks, when the client may have restarted,
 * so some of them check the session's player again. The rest decides when to ask for a rating,
 * using counters that build up over the run.
 */
#include "app/social_manager.h"

#include "app/game_master.h"
#include "app/panels/associate_device_ui.h"
#include "app/player_model_coordinator.h"
#include "core/texts.h"
#include "engine/draw/bitmap.h"
#include "engine/draw/pictures.h"
#include "replies/game_version.h"
#include "replies/player_payloads.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/player/reports.h"
#include "shared_data/rules/meta_ruleset.h"
#include "webapi/report_requests.h"
#include "webapi/social_requests.h"

namespace {

// The header writes "FB" out in OwnPicture and TellActivation, so a change here must be made there
// too.
constexpr const char *Games = "GP", *Facebook = "FB";
constexpr const char* AutomaticSignIn = "AUTO_SOCIAL_AUTH";
constexpr int FriendTries = 3;
constexpr double FriendPause = 5;

}  // namespace

// Every name other than "FB" means the games service; there is no error for an unknown platform.
ISocialService& SocialManager::ServiceOf(const std::string& platform) const {
  const Services& services = engine.Use<Services>();
  return platform == Facebook ? *services.friends : *services.games;
}

void SocialManager::Initialize() {
  Session& session = *Session::Now();
  // Comes before all checks, because a restarted client has a new session, while the friends found
  // earlier are still in the map.
  TellFriends();
  // The exchange stands last on purpose: a start that is offline or guided returns before it, and
  // so leaves the automatic sign-in to a later start.
  if (session.offlineMode || PlayerModelCoordinator::Now()->IsGuided() || std::exchange(socialActivated, true)) return;
  if (ServiceOf(Facebook).SignedIn()) SignedIn(Facebook);
  // Without a stored answer the default is "YES", so the first start tries to sign in.
  if (ServiceOf(Games).Available() && session.TheStore().GetText(AutomaticSignIn, "YES") == "YES")
    DoSocialAuthentication();
}

// Linking and loading friends run independently: the friends are requested without waiting for the
// server's answer. If the account already belongs to another player, a popup lets this player
// choose.
void SocialManager::SignedIn(const std::string& platform) {
  changed.Raise();
  if (!Session::Now()->player) return;  // the client has restarted since
  AssociateSocialIDWebRequest::Send(platform, ServiceOf(platform).Self().id,
                                    WhileAlive([this, platform](const AssociateSocialIDPayload& answer) {
                                      if (answer.ReturnCode == "AlreadyAssociated")
                                        kit::OpenPopup(engine, BuildAssociateDevice, answer, platform);
                                    }),
                                    {.quiet = true});
  LoadFriends(platform, FriendTries);
}

void SocialManager::LoadFriends(const std::string& platform, int tries) {
  ServiceOf(platform).Friends(WhileAlive([this, platform, tries](bool good, const std::vector<Person>& friends) {
    // SignedIn starts with 3 tries, so there are at most two pauses. When the last try fails as
    // well, the code goes on with the list it got.
    if (!good && tries > 1) return After(FriendPause, [this, platform, tries] { LoadFriends(platform, tries - 1); });
    std::vector<std::string> ids;
    for (const Person& person : friends) ids.push_back(person.id);
    // The player's own id is added so that their own picture is loaded too, which OwnPicture then
    // finds like a friend's.
    if (platform == Facebook) ids.push_back(ServiceOf(platform).Self().id);
    // An id that is already known keeps its picture; a new one starts with null.
    for (const std::string& id : ids) myFriends.try_emplace(id);
    TellFriends();
    if (platform == Facebook) LoadPictures(ids);
  }));
}

// Rebuilds the session's list from the whole map, so repeated calls add no duplicates. Ids of both
// platforms end up in the same list.
void SocialManager::TellFriends() const {
  if (!Session::Now()) return;
  std::vector<std::string>& ids = Session::Now()->friendIds;
  ids.clear();
  for (const auto& [id, picture] : myFriends) ids.push_back(id);
}

// Listeners are notified once, when the last one has arrived.
void SocialManager::LoadPictures(const std::vector<std::string>& ids) {
  // The count is shared by all the callbacks and outlives this method. With 4 friends and the
  // player's own id it starts at 5, and the fifth answer raises the event.
  const auto missing = std::make_shared<size_t>(ids.size());
  for (const std::string& id : ids)
    ServiceOf(Facebook).Portrait(id, WhileAlive([this, id, missing](const std::string& bytes) {
                                   // An unreadable picture leaves the entry as it was, but is
                                   // still counted below; otherwise the event would never come.
                                   if (auto bitmap = ReadBitmap(bytes)) myFriends[id] = MakePhoto(std::move(*bitmap));
                                   if (--*missing == 0) changed.Raise();
                                 }));
}

PictureRef SocialManager::GetFriendSprite(const std::string& id) const {
  const auto known = myFriends.find(id);
  return known == myFriends.end() ? nullptr : known->second;
}

// ---- The games service

void SocialManager::DoSocialAuthentication() {
  ServiceOf(Games).SignIn(WhileAlive([this](bool good) {
    // A failed or cancelled sign-in is remembered as "NO", so later starts don't try again until
    // the player signs in by hand.
    Session::Now()->TheStore().Set(AutomaticSignIn, good ? "YES" : "NO");
    if (!good) return changed.Raise();
    SignedIn(Games);
    SyncAchievements();
  }));
}

void SocialManager::LogOutSocial() {
  ServiceOf(Games).SignOut();
  // Keeps Initialize from signing the player in again at the next start of the app.
  Session::Now()->TheStore().Set(AutomaticSignIn, "NO");
  changed.Raise();
}

void SocialManager::ShowAchievementsUI() {
  if (!ServiceOf(Games).SignedIn())
    return Session::Now()->messages.Raise(Localised("SocialAchievementsGPError"), Localised("PleaseLogin"));
  engine.Use<Services>().achievements->Show(WhileAlive([this](int) {
    if (!ServiceOf(Games).SignedIn()) LogOutSocial();  // the player signed out there
  }));
}

void SocialManager::ReportAchievement(const AchievementReportPayload& report) {
  const AchievementRule* rule = Rules().GetAchievementRule(report.AchievementId);
  // SyncAchievements relies on the test of the increment: if the service is already level or
  // ahead, the difference is 0 or less and nothing is sent.
  if (!rule || rule->GooglePlayID.empty() || report.Increment < 1 || !ServiceOf(Games).SignedIn()) return;
  engine.Use<Services>().achievements->Advance(rule->GooglePlayID, report.Increment, [](bool) {});
}

// Reports what the player achieved while not signed in.
void SocialManager::SyncAchievements() {
  engine.Use<Services>().achievements->Load(WhileAlive([this](bool, const std::vector<AchievementState>& states) {
    const Session& session = *Session::Now();
    if (!session.player) return;
    // Each state is matched to a rule by the service's id, and the rule to the player's progress
    // by the game's own id. The service expects an increment, so only the difference is sent:
    // progress 12 against 8 steps reports 4.
    for (const AchievementState& there : states)
      for (const AchievementRule& rule : session.metaRuleset->AchievementRules)
        for (const Achievement& here : session.player->PlayerProgress.Achievements)
          if (!there.complete && rule.GooglePlayID == there.id && here.AchievementId == rule.Id)
            ReportAchievement({.AchievementId = rule.Id, .Increment = here.Progress - there.steps});
  }));
}

// ---- The friends' network

bool SocialManager::ShowsFacebook() const { return ServiceOf(Facebook).Available() && !Session::Now()->offlineMode; }

void SocialManager::CallFBLogin() {
  ServiceOf(Facebook).SignIn(WhileAlive([this](bool good) {
    if (good) SignedIn(Facebook);
  }));
}

void SocialManager::CallFBLogout() {
  ServiceOf(Facebook).SignOut();
  changed.Raise();
}

// ---- Linking accounts

void SocialManager::AssociateDeviceUsingSocialID(const std::string& platform) {
  LinkDeviceSocialWebRequest::Send(platform, ServiceOf(platform).Self().id, {});
}

void SocialManager::MoveSocialIDToPlayer(const std::string& platform) {
  const std::string id = ServiceOf(platform).Self().id;
  MoveSocialIDToPlayerWebRequest::Send(platform, id, {});
  DontAskToLink::Add(id);
}

// ---- Rating

// Only players who have played a while, are winning, and have not been asked recently.
bool SocialManager::MayRate() const {
  const Session& session = *Session::Now();
  const Player& player = *session.player;
  const PlayerStats& stats = player.Stats;
  const ReviewAskCriteriaRules& rules = session.metaRuleset->askReviewRuleset;
  const DateTime now = session.ClientTimeUTC();
  // All conditions must hold, and a version that was already rated is never asked about again. The
  // ratio is tested by multiplying, which needs no division when no games were played: a ratio of
  // 0.5 and 20 games call for 10 wins.
  return stats.LastRatedVersion != GameVersion && now - stats.FirstLogin >= TimeSpan::Days(rules.DaysSinceFirstLogin) &&
         now - stats.LastRatedGame >= TimeSpan::Days(rules.DaysSinceLastReview) &&
         player.DisplayTier() >= rules.MinimumDisplayTier && player.DisplayLevel() >= rules.MinimumDisplayLevel &&
         stats.Wins >= rules.MinimumWins && stats.CurrentWinStreak >= rules.MinimumWinStreak &&
         GamesWonThisSession >= rules.MinimumWinsSession && stats.TotalGames >= rules.MinimumGames &&
         float(stats.Wins) >= rules.MinWinRatio * float(stats.TotalGames);
}

// Players are not asked on the first arrival of a run, nor right after their first victory.
void SocialManager::OnMainMenuLoaded() {
  const Session& session = *Session::Now();
  if (session.offlineMode || !engine.Use<Services>().store->Available() || hasRatedApp) return;
  // The order matters: arrivals with exactly one victory are not even counted, and MayRate is
  // evaluated only from the second counted arrival on.
  if (session.player->Stats.Wins != 1 && ++activateCount > 1 && MayRate()) isReadyForRatingPrompt = true;
}

void SocialManager::DoAppRating() {
  // Cleared before the alert opens, so that one prompt is shown only once.
  isReadyForRatingPrompt = false;
  GameMaster::Now()->ShowNativeAlert(
      Localised("RateAppTitle"), Localised("RateAppBody"), Localised("Yes"), [this] { Rated(true); },
      Localised("NoThanks"), [this] { Rated(false); });
}

// Both answers end the matter for this run and are reported to the server; only a yes opens the
// store's page.
void SocialManager::Rated(bool now) {
  hasRatedApp = true;
  RatedGameWebRequest::Send();
  if (now) engine.Use<Services>().store->OpenOwnPage();
}
