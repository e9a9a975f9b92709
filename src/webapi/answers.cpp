#include "webapi/answers.h"

IPlayerModelCoordinator& Session() {
  if (auto* session = IPlayerModelCoordinator::Now()) return *session;
  throw std::runtime_error("there is no session");
}

Secret SessionToken() {
  const auto* session = IPlayerModelCoordinator::Now();
  return {session ? std::string_view(session->sessionToken) : std::string_view()};
}

Json ReadDocument(const HttpReply& reply) {
  Json json;
  std::string problem;
  if (!Json::Read(reply.body, json, problem)) throw UnreadableReply(problem);
  if (json.IsNull()) throw UnreadableReply("it says nothing");
  return json;
}

std::string WithoutValue(std::string problem) {
  const size_t value = problem.find(", found ");
  if (value != problem.npos) problem.resize(value);
  return problem;
}

void MustBeGood(const HttpReply& reply) {
  if (!reply.Good()) throw UnreadableReply("status " + std::to_string(reply.status));
}

void TakePlayer(const std::shared_ptr<Player>& player) {
  auto* session = IPlayerModelCoordinator::Now();
  if (session && player && player->PlayerProgress.Given()) session->RefreshRemotePlayer(player);
}

std::shared_ptr<Player> ReadPlayer(const HttpReply& reply) {
  auto player = std::make_shared<Player>(ReadGoodPayload<Player>(reply));
  if (!player->PlayerProgress.Given()) throw UnreadableReply("no player record");
  return player;
}

std::function<void(const HttpReply&)> TakesPlayer(std::function<void()> after) {
  return [after = std::move(after)](const HttpReply& reply) {
    TakePlayer(ReadPlayer(reply));
    if (after) after();
  };
}

void TakeAchievements(const std::vector<AchievementReportPayload>& achievements) {
  if (auto* session = IPlayerModelCoordinator::Now()) session->ReportAchievements(achievements);
}

void ShowRefusal(const std::string& text, std::string_view titleKey) {
  Tell(&IInfoPopupUI::ShowInfo, text, Localised(titleKey));
}

void TellMenuTutorials(TutorialAction action) {
  Tell(&ITutorialUI::TriggerTutorialEvent, Tutorial::TutorialFirstMetagame, action);
  Tell(&ITutorialUI::TriggerTutorialEvent, Tutorial::TutorialSecondMetagame, action);
}

const MetaRuleset* MetaRules() { return IGameMaster::Now() ? IGameMaster::Now()->metaRuleset.get() : nullptr; }

std::string HashOrNoCache(const std::string* hash) { return hash && !hash->empty() ? *hash : "nocache"; }

std::string ChestName(int chestId) {
  const auto* chest = MetaRules() ? MetaRules()->GetChestById(chestId) : nullptr;
  return chest ? std::string(chest->ChestName) : "";
}
