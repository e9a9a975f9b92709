// A clan member as a row of a list: place, online status, rank, name, and a number.
#pragma once

#include "replies/clan_payloads.h"
#include "ui/kit/flow.h"
#include "ui/kit/panels.h"

// Values that are not a rank count as a plain member.
ClanRank KnownRank(ClanRank rank);
std::string RankName(ClanRank rank);
PictureRef RankPicture(ClanRank rank);  // none for a plain member
// Leaders and moderators.
inline bool IsOfficer(ClanRank rank) { return KnownRank(rank) <= ClanRank::Moderator; }
ClanRank RankIn(const Clan& clan, const std::string& publicProfileId);
bool IsOfficerOfOwnClan();  // whether the player is an officer

class MemberRow final : public Widget {
 public:
  Ref<kit::ListRow> row;
  Ref<Label> place, name, below, value;
  Ref<Label> given;         // cards donated this week; null where that is not shown
  Ref<Image> status, rank;  // status: whether the member is online
  PlayerProfile member;

  void Show(const ClanInfoPayload& clan, const PlayerProfile& member, int index, const std::string& number);
};
// `token`: the icon before the number.
Ref<MemberRow> BuildMemberRow(Site at, const char* token, std::function<void(const MemberRow&)> tapped);
