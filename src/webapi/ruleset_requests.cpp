/*
 * Loads the rules that the client runs on, keeping the last replies in the store to save repeated
 * downloads. A request carries the hash of its cached reply, and a reply without contents means
 * that the cached one still holds. During a login the requests form a chain, each started by the
 * answer to the one before: meta rules, challenges, hints, battle rules, and then the player
 * record is handed to the session. The PendingLogin passes through the whole chain; with a null
 * one a request only refreshes its own rules.
 */
#include "webapi/ruleset_requests.h"

#include "core/log.h"
#include "replies/ruleset_payloads.h"
#include "replies/session_payloads.h"
#include "webapi/answers.h"
#include "webapi/challenge_requests.h"
#include "webapi/image_cache.h"

namespace {

// Under each key lies a whole reply record, with its hash, not just the rules.
constexpr const char *MetaKey = "CachedMetaRules", *ChallengesKey = "CachedChallengeRules", *HintsKey = "CachedHints",
                     *BattleKey = "CachedBattleRules";

WebAPIRequest::UnderWay metaRulesRequest;

void ShowLoad(float fraction, const char* step) { TheSession().loading.Raise(fraction, step); }

Preferences& Store() { return TheSession().TheStore(); }

// The reply record that was last stored under a key. Null if there is none, or none that can be read.
template <class Payload>
std::shared_ptr<Payload> Cached(const char* key) {
  // Without a session there is no store to ask, which counts as an empty cache.
  const std::string text = Session::Now() ? Store().GetText(key) : "";
  if (text.empty()) return nullptr;
  Read<Payload> payload{std::string_view(text)};
  if (!payload) LogWarning(std::string(key) + ": " + payload.Problem());
  return payload ? std::make_shared<Payload>(std::move(*payload)) : nullptr;
}

// The rules from a reply or, if the reply says that nothing has changed, from the cache. Null if neither can be read:
// the cache is then cleared.
template <class Rules, class Payload>
std::unique_ptr<Rules> Choose(const Payload& reply, const std::shared_ptr<Payload>& cached,
                              OrNull<std::string> Payload::*rulesJSON, const char* key) {
  // An empty text means unchanged. With a cached record its text is then parsed; without one there
  // is nothing to read, and the result is null.
  const bool changed = !(reply.*rulesJSON).empty();
  if (changed || cached) {
    const std::string& text = changed ? reply.*rulesJSON : (*cached).*rulesJSON;
    Read<Rules> rules{std::string_view(text)};
    if (rules) {
      // Stored only when changed and readable: an unchanged reply has no rules text and would
      // overwrite the cached one that has it.
      if (changed) Store().Set(key, WriteJson(reply));
      return std::make_unique<Rules>(std::move(*rules));
    }
    LogError(std::string(key) + ": " + rules.Problem());
  }
  // With the key gone, the repeated request finds no cached record and so sends no hash of the
  // unusable one.
  Store().Remove(key);
  return nullptr;
}

// Caches the pictures of special chests before they are needed.
void FetchChestPictures(const MetaRuleset& rules) {
  // The callback does nothing because only the side effect of Fetch, the filled cache, is wanted.
  for (const ChestContentsRarityRule& chest : rules.ChestRewardRuleset.ChestRewardsV2)
    for (const std::string& picture : {chest.OpenImageOverrideUrl, chest.CloseImageOverrideUrl})
      if (!picture.empty()) ImageCache::Fetch(picture, ImageCache::Chests, [](const PictureRef&) {});
}

void AskForMetaRules(PendingLogin login, bool again);
void AskForBattleRules(PendingLogin login, bool again);

// The client cannot run without rules. Unreadable ones are requested once more, in full.
void RequestAgain(void (*ask)(PendingLogin, bool), const PendingLogin& login, bool again) {
  // `again` is false for the first request and true for its repeat, so a second unreadable answer
  // ends in the alert and not in a loop.
  if (again)
    WebAPIRequest::ShowServerErrorAlert();
  else
    ask(login, true);
}

// With a login this is the first link of the chain; without one it checks during play whether the
// rules have changed.
void AskForMetaRules(PendingLogin login, bool again) {
  // The handler captures this record, so it falls back on the very one whose hash was sent,
  // whatever the store holds by then.
  const auto cached = Cached<MetaRulesPayload>(MetaKey);
  if (login) ShowLoad(0.27f, "Sending meta ruleset request");
  metaRulesRequest = QueuedWebAPIRequest::Send(
      {.address = SessionAddress("currentmetarules/{0}/{1}", HashOrNoCache(cached ? &cached->metaRulesHash : nullptr)),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [=](const HttpReply& reply) {
         if (login) ShowLoad(0.28f, "Got meta ruleset");
         const auto payload = ReadGoodPayload<MetaRulesPayload>(reply);
         // Only a refresh may stop here. A login must go on even with unchanged rules, since the
         // session still needs them and the next request starts below.
         if (!login && cached && payload.metaRulesJSON.empty()) return;  // the season goes on
         auto rules = Choose<MetaRuleset>(payload, cached, &MetaRulesPayload::metaRulesJSON, MetaKey);
         if (!rules) return RequestAgain(AskForMetaRules, login, again);
         // Compare the seasons before the new rules are moved into the session, as `previous` may
         // not outlive that assignment. On the first load it is null, which does not count as a
         // new season.
         const MetaRuleset* previous = MetaRules();
         const bool newSeason = previous && previous->SeasonRule.SeasonId != rules->SeasonRule.SeasonId;
         FetchChestPictures(*rules);
         TheSession().metaRuleset = std::move(rules);
         // The login leaves here, so only a refresh raises `changed`, after asking for the
         // challenges if the season is another one.
         if (login) return CurrentChallengeRulesWebRequest::Send(login);
         if (newSeason) CheckChallengesWebRequest::Send();
         TheSession().changed.Raise();
       }});
}

// The last link of the login chain. Without a login the new rules are handed to the session and
// the rest is skipped.
void AskForBattleRules(PendingLogin login, bool again) {
  const auto cached = Cached<BattleRulesPayload>(BattleKey);
  ShowLoad(0.33f, "sending battle rules request");
  QueuedWebAPIRequest::Send({.address = SessionAddress("currentbattlerules/{0}/{1}",
                                                       HashOrNoCache(cached ? &cached->battleRulesHash : nullptr)),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [=](const HttpReply& reply) {
                               ShowLoad(0.34f, "got battle rules response");
                               auto rules = Choose<BattleRuleset>(ReadGoodPayload<BattleRulesPayload>(reply), cached,
                                                                  &BattleRulesPayload::battleRulesJSON, BattleKey);
                               if (!rules) return RequestAgain(AskForBattleRules, login, again);
                               // The earlier requests only set or remove their keys; this is the
                               // one explicit save, once the battle rules are readable.
                               Store().Save();
                               TheSession().GotBattleRules(std::move(rules));
                               if (!login) return;
                               Session& session = TheSession();
                               // The battle to rejoin is noted before GotRemotePlayer, so that
                               // whatever this call starts can already see it. The processed
                               // actions follow when the player record has been handed over.
                               session.activeBattleToken = login->activeBattleToken;
                               session.isReJoiningBattle = session.activeBattleToken.has_value();
                               session.GotRemotePlayer(login->Player);
                               for (const ProcessedAction& action : login->processedActions)
                                 session.donated.Raise(action);
                             }});
}

}  // namespace

void CurrentMetaRulesetWebRequest::Send(PendingLogin login) { AskForMetaRules(std::move(login), false); }
bool CurrentMetaRulesetWebRequest::RequestInProgress() { return !metaRulesRequest.expired(); }
void CurrentBattleRulesetWebRequest::Send(PendingLogin login) { AskForBattleRules(std::move(login), false); }

// Can run as a link of the login chain or alone, for example with an asker who waits for the
// result.
void CurrentChallengeRulesWebRequest::Send(PendingLogin login, std::optional<Asker> asker) {
  const auto cached = Cached<CurrentChallengesPayload>(ChallengesKey);
  if (login) ShowLoad(0.29f, "sending challenge rules request");
  QueuedWebAPIRequest::Send({.address = ApiAddress("currentchallengerules/{0}",
                                                   HashOrNoCache(cached ? &cached->challengeRulesHash : nullptr)),
                             .method = HttpMethod::Post,
                             .form = {{"buildRegion", "global"}},
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered =
                                 [=](const HttpReply& reply) {
                                   if (login) ShowLoad(0.30f, "got challenge rules response");
                                   auto current = std::make_shared<CurrentChallengesPayload>(
                                       ReadGoodPayload<CurrentChallengesPayload>(reply));
                                   // An empty list stands for "unchanged", so the cached record
                                   // takes its place and the store is left alone. `current` is
                                   // null if there was none.
                                   if (current->Challenges.empty())
                                     current = cached;
                                   else
                                     Store().Set(ChallengesKey, WriteJson(*current));
                                   const auto& known = TheSession().currentChallenges;
                                   // Rules with the hash that the session already has are not
                                   // announced again. If the session knows none, cached ones are
                                   // handed over too, as after a start with an unchanged reply.
                                   if (current && !(known && known->challengeRulesHash == current->challengeRulesHash))
                                     TheSession().GotCurrentChallengeRules(current);
                                   // The login goes on even if no challenges could be had.
                                   if (login) CurrentHintsWebRequest::Send(login);
                                 },
                             .asker = std::move(asker)});
}

void CurrentHintsWebRequest::Send(PendingLogin login) {
  const auto cached = Cached<CurrentHintsPayload>(HintsKey);
  if (login) ShowLoad(0.31f, "sending hints request");
  WebAPIRequest::Send(
      {.address = ApiAddress("ruleset/getcurrenthints/{0}", HashOrNoCache(cached ? &cached->hintsHash : nullptr)),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [=](const HttpReply& reply) {
         if (login) ShowLoad(0.32f, "got hints response");
         auto current = std::make_shared<CurrentHintsPayload>(ReadGoodPayload<CurrentHintsPayload>(reply));
         // As with the challenges, a reply without hints falls back on the cached record.
         if (current->hints.Given())
           Store().Set(HintsKey, WriteJson(*current));
         else
           current = cached;
         // Assigned without comparing hashes, and null if neither the reply nor the cache has
         // hints, so readers must check.
         TheSession().currentHints = current;
         if (login) CurrentBattleRulesetWebRequest::Send(login);
       }});
}

// Fetches one given version of the battle rules past the cache and the session: the caller becomes
// the owner of the result. The reply is the ruleset itself, not a record with the rules as text
// inside. If no answer can be had, `failed` is called instead.
void LoadBattleRulesetWebRequest::Send(const std::string& rulesetVersion,
                                       std::function<void(std::unique_ptr<BattleRuleset>)> completedAction,
                                       std::function<void()> failed) {
  WebAPIRequest::Send({.address = ApiAddress("battlerules/{0}", rulesetVersion),
                       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                       .answered =
                           [completedAction](const HttpReply& reply) {
                             completedAction(std::make_unique<BattleRuleset>(ReadGoodPayload<BattleRuleset>(reply)));
                           },
                       .unanswered = std::move(failed),
                       .failureText = "",  // the caller tells the player
                       .persistent = true});
}

// Works at any stage of the start: it asks the loaded rules first, then the cached ones, then the
// settings. An empty address in the loaded rules leads straight to the settings, without a look
// into the cache.
std::string SupportAddress() {
  std::string address;
  if (const MetaRuleset* rules = MetaRules()) {
    address = rules->askReviewRuleset.supportEmail;
  } else if (const auto cached = Cached<MetaRulesPayload>(MetaKey)) {
    // The cached record holds the rules as text, so they need a second parse; if it fails, the
    // address stays empty and the settings decide.
    Read<MetaRuleset> rules{std::string_view(cached->metaRulesJSON)};
    if (rules) address = rules->askReviewRuleset.supportEmail;
  }
  return address.empty() ? WebAPIRequest::settings.supportEmail : address;
}
