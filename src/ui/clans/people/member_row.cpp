/*
 * Gives clan ranks their names and pictures, and builds and fills the list row for a member.
 * BuildMemberRow lays out empty labels and pictures once; MemberRow::Show then fills them and can
 * be called again for another member, since it sets each varying part anew. Ranks pass through
 * KnownRank before they are used as a text key or an index.
 */
#include "ui/clans/people/member_row.h"

#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "ui/kit/words.h"

using namespace kit;

ClanRank KnownRank(ClanRank rank) {
  return rank < ClanRank::Leader || rank > ClanRank::Member ? ClanRank::Member : rank;
}
std::string RankName(ClanRank rank) { return Localised("ClanRank" + std::to_string(int(KnownRank(rank)))); }

PictureRef RankPicture(ClanRank rank) {
  static constexpr const char* Tokens[] = {"Crown", "Banner", "Swords"};
  // Must come before the lookup: an unknown value would otherwise index outside the three tokens.
  rank = KnownRank(rank);
  return rank == ClanRank::Member ? PictureRef() : Token(Tokens[size_t(rank)]);
}

// Somebody who is not in the clan also comes back as Member, so ask `clan.Members` where
// membership itself matters.
ClanRank RankIn(const Clan& clan, const std::string& publicProfileId) {
  const auto member = clan.Members.find(publicProfileId);
  return member == clan.Members.end() ? ClanRank::Member : KnownRank(member->second);
}

bool IsOfficerOfOwnClan() {
  const Session& session = *Session::Now();
  return session.playerClan && IsOfficer(RankIn(*session.playerClan, session.player->PublicProfileID));
}

void MemberRow::Show(const ClanInfoPayload& clan, const PlayerProfile& shown, int index, const std::string& number) {
  // Kept as a copy, so that the tap callback, which is handed the row, can tell who is in it.
  member = shown;
  const bool online = std::ranges::find(clan.onlineMemberIds, shown.PlayerProfileID) != clan.onlineMemberIds.end();
  const PictureRef sign = RankPicture(RankIn(clan.clan, shown.PlayerProfileID));
  row->own = shown.PlayerProfileID == Mine().PublicProfileID;
  place->SetText(std::to_string(index + 1));
  status->picture = Flat(online ? Rgb(0x7CE0B0) : Rgb(0x5A4440), 9);
  rank->object.SetActive(sign != nullptr);
  rank->picture = sign;
  // Without a rank picture the text moves left into its place; with one it clears the picture,
  // which spans 86 to 128.
  const float left = sign ? 138 : 90;
  for (const Ref<Label>& text : {name, below}) text->rect.position.x = left;
  SetName(*name, NameToShow(shown.DisplayName));
  const std::string level = Localised("LevelDisplay", shown.DisplayLevel());
  below->SetText(sign ? RankName(RankIn(clan.clan, shown.PlayerProfileID)) + " · " + level : level);
  const bool sameWeek = Session::Now()->ClientTimeUTC() <= shown.NextWeeklyStatReset;
  if (given) given->SetText(Grouped(sameWeek ? shown.WeeklyDonations : 0));
  value->SetText(number);
}

Ref<MemberRow> BuildMemberRow(Site at, const char* token, std::function<void(const MemberRow&)> tapped) {
  auto line = AddRow(at, Across(84, 6));
  // `given` stays null in a row built here unless the caller sets it, which is why Show tests it.
  const Ref<MemberRow> member = line.AddComponent<MemberRow>();
  member->row = line;
  member->place = AddText(line, FromLeft({8, 0}, {50, 40}), "", Title(24, tint::Gold));
  member->status = AddPlate(line, FromLeft({62, 0}, {18, 18}), {});
  member->rank = AddPicture(line, FromLeft({86, 0}, {42, 42}), {});
  member->name = AddName(line, FromLeft({134, 15}, {300, 34}), " ", Left(Title(25)));
  member->below = AddText(line, FromLeft({134, -18}, {196, 26}), "", Left(Words(19, tint::Muted)));
  AddPicture(line, FromRight({120, 0}, {44, 44}), Token(token));
  member->value = AddText(line, FromRight({12, 0}, {104, 40}), "", Left(Title(25)));
  line->Does([member, tapped = std::move(tapped)] { tapped(*member); });
  return member;
}
