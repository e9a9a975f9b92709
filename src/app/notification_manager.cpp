/*
 * Cancels the reminders on the device when the app gains focus and schedules a fresh set when it
 * loses focus or quits. Scheduling reads the player and the rules from the session, hands delays
 * and texts to the notification service, and collects the returned ids in a list that also goes
 * into the store. Until Initialize() has run, focus changes and quitting do nothing. The push
 * token takes its own path: it is kept when the service delivers it and sent on by
 * UpdatePushToken().
 */
#include "app/notification_manager.h"

#include <algorithm>

#include "app/screens.h"
#include "app/sprite_manager.h"
#include "core/log.h"
#include "core/record.h"
#include "core/texts.h"
#include "engine/services/services.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "webapi/device_facts.h"
#include "webapi/report_requests.h"
#include "webapi/web_api_request.h"

namespace {

constexpr const char* ScheduledKey = "android_notifications";
constexpr TimeSpan ForgottenAfter = TimeSpan::Seconds(30);

INotificationService& Service(Engine& engine) { return *engine.Use<Services>().notifications; }

void InAppMessageAction(const std::map<std::string, std::string>& actions) {
  // The message names its destination under "NAV". Without that entry, or while there is no main
  // menu, opening it leads nowhere.
  const auto place = actions.find("NAV");
  if (IMainMenu* menu = IMainMenu::Now(); menu && place != actions.end()) menu->DoAppNavigation(place->second);
}

}  // namespace

void NotificationManager::WhenCreated() {
  // Takes over the ids an earlier run stored, so that the first CancelAllNotifications() can
  // cancel them one by one.
  if (Read<std::vector<int>> kept{Session::Now()->TheStore().Get(ScheduledKey)}) androidNotificationIDs = *kept;
}

void NotificationManager::Initialize() {
  hasInitialized = true;
  CancelAllNotifications();
  Service(engine).WhenOpened(InAppMessageAction);
  const std::string& sender = WebAPIRequest::settings.pushSender;
  // Without a sender there is no push registration, but the scheduled reminders still work.
  if (sender.empty()) return;
  Service(engine).RegisterForPush(sender, WhileAlive([this](const std::string& token) {
                                    pushRegistration = token;
                                    UpdatePushToken();
                                  }));
}

void NotificationManager::UpdatePushToken() {
  const Session& session = *Session::Now();
  // A token that arrives too early or during a battle is not lost: it stays in pushRegistration
  // for the next call.
  if (pushRegistration.empty() || !session.player || session.isInABattle() || session.isReJoiningBattle) return;
  const Player& player = *session.player;
  if (pushRegistration == player.iOSPushToken || pushRegistration == player.GcmRegistrationID) return;
  PushTokenUpdateWebRequest::Send(GetPlatform(), pushRegistration);
}

void NotificationManager::WhenAppFocus(bool focused) {
  if (!hasInitialized) return;
  focused ? CancelAllNotifications() : SchedulePlayerNotifications();
}

void NotificationManager::CancelAllNotifications() {
  // The exchange empties the list before the loop runs over the old ids, so new ids are added to
  // an empty list.
  for (const int id : std::exchange(androidNotificationIDs, {})) Service(engine).Cancel(id);
  Service(engine).CancelAll();
}

void NotificationManager::SchedulePlayerNotifications() {
  // WhenAppQuits() comes here without the check that WhenAppFocus() makes.
  if (!hasInitialized) return;
  CancelAllNotifications();
  const Session& session = *Session::Now();
  const Player& player = *session.player;
  const MetaRuleset& rules = *session.metaRuleset;
  const DateTime now = session.ClientTimeUTC();

  bool anyChest = false, anyUnlocking = false;
  for (const std::optional<ChestSlot>& chest : player.PlayerProgress.CurrentChests) {
    if (!chest) continue;
    anyChest = true;
    if (!chest->IsUnlocking) continue;
    anyUnlocking = true;
    Schedule(chest->TimeToOpen(rules, player, now),
             Localised("ChestUnlocked", SpriteManager::ChestName(chest->Rarity)));
  }
  // One reminder covers the whole row of chests. With two chests and neither unlocking it comes 30
  // seconds after leaving; if one is unlocking, only that chest's own reminder is scheduled.
  if (anyChest && !anyUnlocking) Schedule(ForgottenAfter, Localised("ForgotUnlock"));
  if (player.ChampionChestCount < 1) Schedule(player.NextChampionChest - now, Localised("ChampionChestReady"));
  if (!player.ClanName.empty() && player.NextDonationRequestTime > now)
    Schedule(player.NextDonationRequestTime - now, Localised("DonationRequestAvailable"));
  for (const RuneStat& rune : player.Season.Runes) {
    const MetaRuneRule* rule = rules.GetRuneRule(rune.RuneId);
    // A rune the rules do not know has no cooldown to ask for, so it is passed over.
    if (!rule) continue;
    const TimeSpan remaining = player.GetRuneCooldownRemaining(rules, *rule, rune.RuneId, now);
    if (remaining.ticks > 0)
      Schedule(remaining, Localised("RuneReadyNotif", Localised("RuneName_" + std::to_string(rune.RuneId))));
  }

  // Has to follow the last Schedule() call, or the stored list would lack ids that a later run
  // must cancel.
  session.TheStore().Set(ScheduledKey, ToJson(androidNotificationIDs));
  session.TheStore().Save();  // a phone may kill the app without notice
}

void NotificationManager::Schedule(TimeSpan delay, const std::string& text) {
  androidNotificationIDs.push_back(Service(engine).Schedule({.inSeconds = double(delay.ticks / TimeSpan::Second),
                                                             .title = "TOLVARK: Skarnfall",
                                                             .text = text,
                                                             .smallIcon = "small_icon",
                                                             .largeIcon = "large_icon"}));
}
