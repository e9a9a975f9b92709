// A clan member as a row of a list: place, online status, rank, name, and a number.
#pragma once

#include "replies/clan_payloads.h"
#include "ui/kit/flow.h"
#include "ui/kit/panels.h"

// The number comes from others and may not be a rank.
ClanRank KnownRank(ClanRank rank);
std::string RankName(ClanRank rank);
PictureRef RankPicture(ClanRank rank);  // none for a plain member
// Leaders and moderators.
inline bool IsOfficer(ClanRank rank) { return KnownRank(rank) <= ClanRank::Moderator; }
ClanRank RankIn(const Clan& clan, const std::string& publicProfileId);
bool LeadsHisClan();  // the player does

class MemberRow final : public Widget {
 public:
  Ref<kit::ListRow> row;
  Ref<Label> place, name, below, value;
  Ref<Label> given;  // cards, this week; none where it is of no interest
  Ref<Image> here, rank;
  PlayerProfile member;

  void Show(const ClanInfoPayload& clan, const PlayerProfile& member, int index, const std::string& number);
};
// The token stands before the number.
Ref<MemberRow> BuildMemberRow(Site at, const char* token, std::function<void(const MemberRow&)> tapped);
