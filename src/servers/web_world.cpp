// What players do with and against each other: battles, clans, challenges, leaderboards, the card of the day.
#include <algorithm>

#include "servers/web_endpoint.h"
#include "shared_data/rules/find.h"
#include "webapi/battle_payloads.h"
#include "webapi/clan_payloads.h"
#include "webapi/player_payloads.h"
#include "webapi/reward_payloads.h"

namespace {

using Call = WebCallToServer;

std::string ProfileOf(Call& call) {
  const WebServer::Account* account = call.server.Find(call.arguments[0]);
  if (!account) throw Refused(404, "nobody has this id");
  PlayerProfile profile = account->player->GetPlayerProfile(call.server.meta);
  if (profile.DisplayName == UnchosenName) profile.DisplayName = "Player " + profile.PlayerProfileID.substr(0, 4);
  return WriteJson(profile);
}

// ---- Battles

BattleTokenPayload TokenFor(Call& call, const std::string& guid) {
  BattleTokenPayload answer;
  answer.battleToken = call.server.relayToken(*call.account, call.server.matches.at(guid), guid);
  answer.increaseRangeRequestInterval = 10;
  answer.isCancelable = true;
  call.account->matchGUID = guid;
  return answer;
}

std::string OpenMatch(Call& call, const std::string& bracket) {
  if (!call.server.relayToken) throw Refused(404, "there is no relay");
  const std::string guid = SecretGuid();
  call.server.matches[guid] = {.bracket = bracket, .players = {call.account}};
  return WriteJson(TokenFor(call, guid));
}

// To somebody who waits, or else to wait.
std::string JoinBattle(Call& call, const std::string& bracket) {
  const int runeId = call.Number(0);
  if (runeId != 0 && !call.player().IsRuneUnlocked(runeId)) throw Refused(403, "this rune is locked");
  if (call.server.FightOf(*call.account)) return WriteJson(TokenFor(call, call.account->matchGUID));  // he is back
  for (auto& [guid, match] : call.server.matches)
    if (match.bracket == bracket && match.players.size() == 1 && match.players[0] != call.account &&
        !call.server.isOver(guid)) {
      match.players.push_back(call.account);
      return WriteJson(TokenFor(call, guid));
    }
  return OpenMatch(call, bracket);
}

// The match of a token that this player was given.
WebServer::Match& OwnMatch(Call& call, const std::string& token) {
  const auto match = call.server.matches.find(call.account->matchGUID);
  if (match == call.server.matches.end() || token.find(match->first) == token.npos) throw Refused(403, "not his match");
  return match->second;
}

std::string IncreaseRange(Call& call) {
  OwnMatch(call, call.arguments[0]);
  BattleTokenPayload answer;
  answer.battleToken = call.arguments[0];
  answer.increaseRangeRequestInterval = 10;
  answer.isCancelable = true;
  return WriteJson(answer);
}

std::string CancelBattle(Call& call) {
  GenericResultPayload answer;
  answer.Succeeded = OwnMatch(call, call.arguments[0]).players.size() == 1;
  if (answer.Succeeded) call.server.matches.erase(std::exchange(call.account->matchGUID, ""));
  return WriteJson(answer);
}

std::string JoinFriendlyBattle(Call& call) {
  for (auto& [guid, match] : call.server.matches)
    if (match.bracket == "friendly" && call.Field("token").find(guid) != std::string::npos) {
      const bool seated = std::find(match.players.begin(), match.players.end(), call.account) != match.players.end();
      if (!seated && match.players.size() > 1) throw Refused(403, "somebody else was quicker");
      if (!seated) match.players.push_back(call.account);
      return WriteJson(TokenFor(call, guid));
    }
  throw Refused(404, "this battle is gone");
}

// What was brought down counts, won or lost: gold, points for the champion's chest and for runes.
void RewardDestruction(const MetaRuleset& rules, Player& player, PlayerBattleRewardPayload& reward) {
  const int points = reward.DestructionPoints;
  reward.GoldAward = ValueAt(ValueAt(rules.GoldRewardForDestructionByTier, player.PlayerProgress.Tier), points - 1);
  player.PlayerProgress.Gold += reward.GoldAward;
  player.Season.RunePoints += points;
  player.ProcessChampionChests(rules);
  if (player.ChampionChestCount < 1) return;
  player.ChampionChestPoints += points;
  const int* needed = EntryAt(rules.ChestRewardRuleset.ChampionUpgradePointsRequired, player.ChampionChestRarityBump);
  if (needed && player.ChampionChestPoints >= *needed) player.UpgradeChampionChest(rules);
}

std::string MatchReward(Call& call) {
  const std::string& guid = call.arguments[1];
  const auto found = call.server.matches.find(guid);
  if (found == call.server.matches.end() || found->second.bracket != call.arguments[0]) throw Refused(404, "no match");
  WebServer::Match& match = found->second;
  const auto seat = std::find(match.players.begin(), match.players.end(), call.account);
  if (seat == match.players.end()) throw Refused(403, "not his match");
  if (match.winner < 0 && call.server.winnerOf) match.winner = call.server.winnerOf(guid);
  Player& player = call.player();
  PlayerBattleRewardPayload reward;
  reward.PlayerWon = match.winner == int(seat - match.players.begin());
  if (match.rewarded.insert(player.PublicProfileID).second && match.bracket != "friendly") {
    ++player.Stats.TotalGames;
    ++(reward.PlayerWon ? player.Stats.Wins : player.Stats.Losses);
    reward.VictoryPoints = reward.PlayerWon ? 30 : 0;
    reward.TierChanged = player.AddVictoryPoints(call.server.meta, reward.VictoryPoints);
    if (call.server.destructionPointsOf)
      reward.DestructionPoints = call.server.destructionPointsOf(guid, int(seat - match.players.begin()));
    RewardDestruction(call.server.meta, player, reward);
    auto& slots = player.PlayerProgress.CurrentChests;
    const auto free = std::find(slots.begin(), slots.end(), std::nullopt);
    if (reward.PlayerWon && free != slots.end()) {
      *free = ChestSlot{.Rarity = call.server.meta.ChestRewardRuleset.ChestRotation.at(0)};
      reward.Chest = *free;
    }
  }
  reward.Player = call.account->player;
  return WriteJson(reward);
}

// ---- Clans

Clan& ClanOf(Call& call, const std::string& id) {
  const auto clan = call.server.clans.find(id);
  if (clan == call.server.clans.end()) throw Refused(404, "no such clan");
  return clan->second;
}

void Enter(Player& player, Clan& clan, ClanRank rank) {
  clan.Members[player.PublicProfileID] = rank;
  player.ClanID = clan.id;
  player.ClanName = clan.Name;
  player.ClanJoinDate = DateTime::UtcNow();
}

std::string SearchClans(Call& call) {
  SearchClanPayload found;
  const std::string& text = call.Field("searchString");
  for (const auto& [id, clan] : call.server.clans)
    if (clan.Name.find(text) != std::string::npos) found.Clans.push_back(clan);
  return WriteJson(found);
}

std::string CreateClan(Call& call) {
  CreateClanPayload answer;
  answer.Player = call.account->player;
  if (call.Field("clanName").empty() || !call.player().ClanID.empty()) {
    answer.Error = "GenericProblemHeader";
    return WriteJson(answer);
  }
  Clan clan;
  clan.id = call.server.random.Guid();
  clan.Name = call.Field("clanName");
  clan.Description = call.Field("clanDesc");
  clan.Location = call.Field("location");
  clan.Icon = call.NumberField("icon");
  clan.Background = call.NumberField("background");
  clan.Border = call.NumberField("border");
  clan.MinimumTier = call.NumberField("minTier");
  const std::string& recruitment = call.Field("recruitment");
  clan.Recruitment = recruitment == "Public"    ? ClanRecruitmentType::Public
                     : recruitment == "Private" ? ClanRecruitmentType::Private
                                                : ClanRecruitmentType::Closed;
  clan.CreationDate = DateTime::UtcNow();
  Enter(call.player(), clan, ClanRank::Leader);
  const std::string id = clan.id;
  answer.Clan = call.server.clans[id] = clan;
  answer.Succeeded = true;
  return WriteJson(answer);
}

std::string JoinClan(Call& call) {
  constexpr int MostMembers = 50;
  Clan& clan = ClanOf(call, call.arguments[0]);
  JoinClanPayload answer;
  answer.result = clan.MemberCount() >= MostMembers                      ? JoinClanRequestResult::ClanFull
                  : clan.Recruitment == ClanRecruitmentType::Closed      ? JoinClanRequestResult::ClanClosed
                  : clan.Recruitment == ClanRecruitmentType::Private     ? JoinClanRequestResult::RequestPending
                  : call.player().PlayerProgress.Tier < clan.MinimumTier ? JoinClanRequestResult::NotMinimumTier
                                                                         : JoinClanRequestResult::Success;
  if (answer.result == JoinClanRequestResult::Success) {
    Enter(call.player(), clan, ClanRank::Member);
    answer.Clan = clan;
  }
  answer.Player = call.account->player;
  return WriteJson(answer);
}

std::string ClanInfo(Call& call) {
  ClanInfoPayload info;
  info.clan = ClanOf(call, call.arguments[0]);
  for (const auto& [id, rank] : info.clan.Members)
    if (const WebServer::Account* member = call.server.Find(id)) {
      info.members.push_back(member->player->GetPlayerProfile(call.server.meta));
      if (!member->sessionToken.empty()) info.onlineMemberIds.push_back(id);
    }
  info.onlineCount = int(info.onlineMemberIds.size());
  info.timeCreated = DateTime::UtcNow();
  return WriteJson(info);
}

std::string ChatToken(Call& call) {
  if (call.player().ClanID.empty() || !call.server.chatToken) throw Refused(404, "no chat");
  return call.server.chatToken(*call.account);
}

std::string DonateCards(Call& call) {
  const auto found = call.server.donationRequests.find(call.arguments[0]);
  if (found == call.server.donationRequests.end()) throw Refused(404, "nobody asks for this");
  ClanMessage& request = found->second;
  WebServer::Account* asking = call.server.Find(request.InitiatingPlayer);
  const MetaCardRule* rule = call.server.meta.GetCardRule(request.CardRequest);
  Card* card = call.player().GetCardById(request.CardRequest, false);
  if (!asking || !rule || asking == call.account || asking->player->ClanID != call.player().ClanID)
    throw Refused(403, "not for him to give");
  CardDonationPayload answer;
  answer.donatedCardCount =
      std::clamp(call.Number(1), 0, std::min(card ? card->Quantity : 0, request.TotalAllowed - request.TotalDonated));
  if (answer.donatedCardCount > 0) {
    card->Quantity -= answer.donatedCardCount;
    asking->player->GetCardById(request.CardRequest, true)->Quantity += answer.donatedCardCount;
    request.TotalDonated += answer.donatedCardCount;
    call.player().PlayerProgress.Gold += answer.donationGoldReward = 5 * answer.donatedCardCount;
    call.player().AddExperience(call.server.meta, answer.donationXPReward = answer.donatedCardCount);
    if (call.server.donated) call.server.donated(request);
  }
  answer.donationRequestID = request.id;
  answer.donationMessage = request;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

std::string OpenClanChest(Call& call) {
  const Clan& clan = ClanOf(call, call.player().ClanID);
  const ClanRuleset& rules = call.server.meta.clanRuleset;
  if (!clan.IsClanChestReady(rules, DateTime::UtcNow()) ||
      call.player().LastClanChestOpenPeriod >= clan.CurrentChestPeriodStartTime())
    throw Refused(403, "not yet");
  call.player().LastClanChestOpenPeriod = clan.CurrentChestPeriodStartTime();
  ChestOpenPayload answer;
  answer.ChestId = call.server.meta.GetChestIDByName("Clan");
  answer.Reward = call.server.FillChest(answer.ChestId, clan.ClanChestLevel(rules), call.player());
  answer.Succeeded = true;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

// ---- Replays

std::string BattleLogOf(Call& call) {
  const auto log = call.server.battleLogs.find(call.arguments[0]);
  return log == call.server.battleLogs.end() ? "" : log->second;
}

Json HeaderIn(const std::string& log) {
  Json json;
  std::string problem;
  return Json::Read(log, json, problem) ? json["header"] : Json();
}

std::string BattleHeaderOf(Call& call) {
  const Json header = HeaderIn(BattleLogOf(call));
  return header.IsNull() ? "" : header.Write();
}

std::string BattleHeadersOf(Call& call) {
  Json headers = Json::List();
  for (const auto& [guid, log] : call.server.battleLogs) {
    const Json header = HeaderIn(log), &players = header["players"];
    for (size_t i = 0; i < players.Count(); ++i)
      if (players[i]["PlayerProfileID"].Text() == call.arguments[0]) headers.Add(header);
  }
  return headers.Write();
}

// ---- Leaderboards

std::string Leaderboard(Call& call, bool clans) {
  std::vector<std::pair<int, Json>> rows;
  const auto add = [&](int points, std::string_view name, std::string_view key, std::string_view id,
                       std::string_view pointsKey, std::string_view idKey) {
    Json row = Json::Record();
    row.Set(key, name);
    row.Set(pointsKey, points);
    row.Set(idKey, id);
    rows.emplace_back(points, row);
  };
  if (clans)
    for (const auto& [id, clan] : call.server.clans) add(clan.Score, clan.Name, "Name", id, "Score", "id");
  else
    for (const auto& [id, account] : call.server.accounts)
      add(account->player->PlayerProgress.VictoryPoints, account->player->DisplayName, "DisplayName", id,
          "VictoryPoints", "PublicProfileID");
  std::stable_sort(rows.begin(), rows.end(), [](const auto& a, const auto& b) { return a.first > b.first; });
  Json all = Json::List();
  for (const auto& [points, row] : rows) all.Add(row);
  return all.Write();
}
std::string Players(Call& call) { return Leaderboard(call, false); }
std::string Clans(Call& call) { return Leaderboard(call, true); }

// ---- Challenges

std::string JoinChallenge(Call& call) {
  JoinChallengePayload answer;
  Player& player = call.player();
  const ChallengeRule* rule = call.server.challenges.FindChallenge(call.arguments[0]);
  if (!rule) throw Refused(404, "no such challenge");
  int& entries = player.ChallengeHistory.ChallengeEntryCount[rule->Id];
  answer.EntryFee = rule->FirstEntryFree && entries == 0 ? 0 : rule->GemEntryFee;
  answer.Succeeded = player.PlayerProgress.Gems >= answer.EntryFee;
  if (answer.Succeeded) {
    player.PlayerProgress.Gems -= answer.EntryFee;
    ++entries;
    player.ChallengeState = {.id = rule->Id};
  } else {
    answer.ErrorMessage = "NotEnoughGems";
  }
  answer.Player = call.account->player;
  return WriteJson(answer);
}

std::string LeaveChallenge(Call& call) {
  call.player().ChallengeState = {};
  LeaveChallengePayload answer;
  answer.Succeeded = true;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

std::string OpenChallengeChest(Call& call) {
  const ChallengeState state = call.player().ChallengeState;
  const ChallengeRule* rule = call.server.challenges.FindChallenge(state.id);
  if (!rule || (state.Losses < rule->MaxLosses && state.Wins < rule->MaxWins)) throw Refused(403, "not over yet");
  ChestOpenPayload answer;
  answer.ChestId = call.server.meta.GetChestIDByName("Challenge");
  answer.Reward = call.server.FillChest(answer.ChestId, state.Wins, call.player());
  answer.Succeeded = true;
  call.player().ChallengeState = {};
  answer.Player = call.account->player;
  return WriteJson(answer);
}

std::string CardOfTheDay(Call& call) {
  CardOfTheDayPayload answer;
  answer.CardOfTheDay = call.server.cardOfTheDay;
  answer.CardsToVoteForTomorrow = {1, 5, 7};
  answer.TimeStamp = DateTime::UtcNow();
  return WriteJson(answer);
}

}  // namespace

const std::vector<WebEndpoint> WorldEndpoints{
    {"GET", "player/$/joinbattle/*", [](Call& call) { return JoinBattle(call, "ranked"); }},
    {"GET", "player/$/joinchallengebattle/*", [](Call& call) { return JoinBattle(call, "challenge"); }},
    {"GET", "player/$/increasematchmaking/*/*", IncreaseRange},
    {"GET", "player/$/cancelbattle/*", CancelBattle},
    {"GET", "player/$/createfriendlybattle", [](Call& call) { return OpenMatch(call, "friendly"); }},
    {"POST", "player/$/joinfriendlybattle/*", JoinFriendlyBattle},
    {"GET", "getbattleprofile/*", ProfileOf},
    {"GET", "player/$/getmatchreward/*/*", MatchReward},
    {"POST", "player/$/battleexperience",
     [](Call& call) {
       call.JsonField<BattleExperience>("experience");
       return std::string("\"\"");
     }},
    {"GET", "playerpublicprofile/*", ProfileOf},
    {"GET", "getbattleheader/*", BattleHeaderOf},
    {"GET", "getbattlelogwithversion/*/*", BattleLogOf},
    {"GET", "getplayerbattleheaders/*", BattleHeadersOf},
    {"POST", "getplayerbattleheaderscount/*/*/*", BattleHeadersOf},
    {"POST", "clans/searchclans/$", SearchClans},
    {"POST", "clans/defaultclansearch/$", SearchClans},
    {"POST", "clans/createclan/$", CreateClan},
    {"GET", "clans/joinclan/*/$", JoinClan},
    {"GET", "clans/getclaninfo/*/$", ClanInfo},
    {"GET", "clans/getclanchattoken/$", ChatToken},
    {"GET", "player/$/donatecards/*/*", DonateCards},
    {"GET", "player/$/openclanchest", OpenClanChest},
    {"GET", "leaderboards/0/*/*", Players},
    {"GET", "leaderboards/1/*/*", Clans},
    {"POST", "leaderboards/friends/$", Players},
    {"GET", "leaderboards/lastseason", Players},
    {"GET", "leaderboards/lastseasonclan", Clans},
    {"GET", "leaderboards/lastseasonregion/*", Players},
    {"GET", "leaderboards/lastseasoncountry/*", Players},
    {"GET", "leaderboards/lastseasonfriend/$", Players},
    {"GET", "player/$/getseasonstats", [](Call&) { return WriteJson(StatTranslationPayload()); }},
    {"GET", "player/$/checkchallenges", [](Call& call) { return call.PlayerRecord(); }},
    {"GET", "player/$/joinchallenge/*", JoinChallenge},
    {"GET", "player/$/leavechallenge", LeaveChallenge},
    {"GET", "player/$/openchallengechest", OpenChallengeChest},
    {"GET", "getcardoftheday", CardOfTheDay},
    {"GET", "cardoftheday/$/*",
     [](Call& call) {
       if (call.Number(0) < 0 || call.Number(0) > 2) throw Refused(400, "no such card");
       return std::string("OK");
     }},
    {"GET", "player/$/processactionqueue",
     [](Call& call) {
       ProcessActionQueuePayload answer;
       answer.Player = call.account->player;
       return WriteJson(answer);
     }},
};
