/*
 * Works out the state of the clan chest from the members' shields and builds messages about clan
 * changes. A clan adds up its members' contributions, and the ruleset turns that total into a
 * level and into progress towards the next one. The total is not stored, so it follows changes to
 * the contributions at once. The message builders set the type and the few fields that belong to
 * it, and leave the clan itself unchanged.
 */
#include "shared_data/rules/clan.h"

#include <algorithm>
#include <numeric>

#include "shared_data/json.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"

namespace {

// Carries the player acted upon, not the one who acts: the kick, promote, demote and invite
// builders ignore their Player argument.
ClanMessage Command(ClanMessageType type, std::string_view affectedPlayer) {
  ClanMessage message;
  message.messageType = type;
  message.affectedPlayerId = std::string(affectedPlayer);
  return message;
}

ClanMessage Notice(ClanMessageType type) {
  ClanMessage message;
  message.messageType = type;
  return message;
}

}  // namespace

int ClanRuleset::GetClanChestLevel(int totalShields) const {
  int sum = 0, level = 0;
  // With steps of 10, 20 and 30, a total of 35 covers the sums 10 and 30 but not 60, so two steps
  // are counted and the level is 1. A total equal to a sum has reached that level.
  for (const int shields : clanChestProgress) {
    sum += shields;
    if (sum > totalShields) break;
    ++level;
  }
  return level - 1;
}

int ClanRuleset::GetMaxShields() const {
  return std::accumulate(clanChestProgress.begin(), clanChestProgress.end(), 0);
}

int ClanRuleset::GetCurrentLevelShieldProgress(int totalShields) const {
  // The display level equals the number of completed steps, so it marks where the subtraction
  // ends. With steps of 10, 20 and 30, a total of 35 gives 35 - 30 = 5.
  const auto reached = clanChestProgress.begin() + GetClanChestDisplayLevel(totalShields);
  return totalShields - std::accumulate(clanChestProgress.begin(), reached, 0);
}

int ClanRuleset::GetCurrentLevelShieldMax(int totalShields) const {
  const int* next = EntryAt(clanChestProgress, GetClanChestDisplayLevel(totalShields));
  return next ? *next : -1;
}

int Clan::ClanChestShields() const {
  int shields = 0;
  for (const auto& [member, contributed] : ClanChestProgress) shields += contributed;
  return shields;
}

bool Clan::IsClanChestReady(const ClanRuleset& rules, DateTime now) const {
  // Up to and including the end time the chest must be full; after it, one reached level is
  // enough.
  return now > ChestEndTime ? ClanChestLevel(rules) >= 0 : ClanChestShields() >= rules.GetMaxShields();
}

bool Clan::CanDonateToClanChest(const ClanRuleset& rules, DateTime battleTime, DateTime clanJoinTime) const {
  const DateTime start = CurrentChestPeriodStartTime();
  // The period includes its start but not its end. A player who joined after the start cannot
  // contribute to this period.
  return battleTime < ChestEndTime && battleTime >= start && clanJoinTime <= start &&
         ClanChestShields() < rules.GetMaxShields();
}

int Clan::ClanChestDonationSize(int shields, const ClanRuleset& rules, std::string_view) const {
  // Cuts the donation to the room left: with 55 of 60 shields collected, 10 offered shields count
  // as 5. CanDonateToClanChest ensures that there is room for at least one.
  return std::min(shields, rules.GetMaxShields() - ClanChestShields());
}

std::string Clan::ToString() const { return WriteJson(*this); }

ClanMessage Clan::GeneratePlayerUpdateMessage(const Player& player) {
  ClanMessage message = Notice(ClanMessageType::PlayerUpdated);
  message.TargetPlayerId = player.PublicProfileID;
  return message;
}
ClanMessage Clan::GenerateClanUpdateMessage() { return Notice(ClanMessageType::ClanUpdated); }
ClanMessage Clan::GenerateLeaveClanMessage(const Player&) const { return Notice(ClanMessageType::LeaveClan); }
ClanMessage Clan::GenerateKickPlayerMessage(const Player&, std::string_view kickeeID) const {
  return Command(ClanMessageType::KickPlayer, kickeeID);
}
ClanMessage Clan::GeneratePromotePlayerMessage(const Player&, std::string_view promoted) const {
  return Command(ClanMessageType::PromotePlayer, promoted);
}
ClanMessage Clan::GenerateDemotePlayerMessage(const Player&, std::string_view demoted) const {
  return Command(ClanMessageType::DemotePlayer, demoted);
}
ClanMessage Clan::GenerateInvitePlayerMessage(const Player&, std::string_view invited) const {
  return Command(ClanMessageType::InvitePlayer, invited);
}
ClanMessage Clan::GenerateUpdateScoreMessage() const { return Notice(ClanMessageType::UpdateClanScore); }
ClanMessage Clan::GenerateSpendRunePointsMessage(int runeId, int points) const {
  ClanMessage message = Notice(ClanMessageType::SpendRunePoints);
  message.RuneId = runeId;
  message.RunePoints = points;
  return message;
}
