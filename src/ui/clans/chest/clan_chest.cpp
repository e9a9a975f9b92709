/*
 * Lays out the clan chest page and keeps it up to date from two sources. The countdown, bar and
 * buttons come from ChestState, at each session change and once a second. The member list needs
 * the full clan payload, which is requested when the page is created and arrives through
 * clanUpdated, so the list is empty until then.
 */
#include "ui/clans/chest/clan_chest.h"

#include "app/clan_connection.h"
#include "app/parts/asks.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/clans/chest/chest_state.h"
#include "ui/clans/hall/donations.h"
#include "ui/clans/people/member_row.h"
#include "ui/clans/people/profile.h"
#include "ui/kit/page.h"
#include "ui/kit/words.h"
#include "webapi/chest_requests.h"

using namespace kit;

namespace {

class ClanChest final : public Widget {
 public:
  Ref<Image> next;
  Ref<Label> time, levelText, nextText, all, hint;
  Ref<Meter> bar;
  Ref<Flow> members;
  Ref<PushButton> open;

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void Refresh();
  void ShowMembers();
  std::string ShieldsOf(const PlayerProfile& member) const;
  ClanInfoPayload info;
  double nextSecond = 0;
};

void ClanChest::WhenCreated() {
  Listen(Session::Now()->changed, &ClanChest::Refresh);
  Listen(Session::Now()->clanUpdated, [this](const ClanInfoPayload& now) {
    // Kept as a copy, because ShowMembers sorts the members in place and the rows look up their
    // shields in it afterwards.
    info = now;
    ShowMembers();
  });
  Refresh();
  // Asked only after the listener above is in place, so that the answer cannot be missed.
  ClanConnection::Now()->GetUpdatedClan(0);
}

void ClanChest::EachFrame() {
  // Unscaled time keeps the countdown going whatever the game's time scale is. As nextSecond
  // starts at 0, the first frame refreshes at once.
  if (Time().unscaled < nextSecond) return;
  nextSecond = Time().unscaled + 1;
  Refresh();
}

void ClanChest::Refresh() {
  const ChestState now = ChestState::Now();
  time->SetText(now.ready ? Localised("OpenNow")
                          : Localised(now.isFilling ? "EndsIn" : "StartsIn", donations::InWords(now.left)));
  // A need of 0, as in a state without a clan, becomes 1, so the bar shows 0 of 1 and not 0 of 0.
  bar->have = float(now.have), bar->need = float(std::max(now.need, 1));
  bar->fill = now.ready ? Fill::Ready : Fill::Plain;
  levelText->SetText(std::to_string(now.level));
  // At the highest level there is nothing to come, so the disc is hidden together with its number,
  // which would be one too high.
  next->object.SetActive(now.level < now.levels);
  nextText->SetText(std::to_string(now.level + 1));
  all->SetText(Localised("TotalShieldProgress", Grouped(now.shields)));
  open->object.SetActive(now.ready);
  hint->object.SetActive(!now.ready);
  hint->SetText(Localised(now.takesShields ? "ShieldsHint" : "ShieldsLater"));
}

// Members who joined while this chest was being filled do not count towards it.
std::string ClanChest::ShieldsOf(const PlayerProfile& member) const {
  const Clan& clan = info.clan;
  const auto brought = clan.ClanChestProgress.find(member.PlayerProfileID);
  // Recorded shields are shown whatever the join date says; the date matters only for members
  // without an entry.
  if (brought != clan.ClanChestProgress.end()) return Grouped(brought->second);
  // An unset reset time means that no period is known, so the start time is not consulted. A
  // member who could have brought shields gets a 0, one who could not gets a dot.
  const bool counts =
      clan.ChestNextResetTime != DateTime() && member.ClanJoinDate <= clan.CurrentChestPeriodStartTime();
  return counts ? "0" : "·";
}

void ClanChest::ShowMembers() {
  const auto shields = [this](const PlayerProfile& member) {
    const auto brought = info.clan.ClanChestProgress.find(member.PlayerProfileID);
    // The -1 puts members without an entry below those with a recorded 0: 12, 0, then no entry.
    return brought == info.clan.ClanChestProgress.end() ? -1 : brought->second;
  };
  // Being stable, the sort leaves members with equal shields in the order in which they arrived.
  std::ranges::stable_sort(info.members, std::greater(), shields);
  members->object.DestroyChildren();
  members->rect.Make([this](Site at) {
    for (size_t i = 0; i < info.members.size(); ++i)
      BuildMemberRow(at, "Tower shield", [this](const MemberRow& row) {
        OpenPopup(engine, BuildProfile, row.member);
      })->Show(info, info.members[i], int(i), ShieldsOf(info.members[i]));
  });
}

}  // namespace

void BuildClanChest(Site at, std::function<void()> goBack, std::function<void()> preview) {
  constexpr float Shelf = 112;
  auto page = AddPage(at, 14, Shelf);
  // Each Ref of ClanChest has to be assigned below, since Refresh and ShowMembers use them
  // unchecked.
  const Ref<ClanChest> chest = page.AddComponent<ClanChest>();
  auto top = page.Add("Chest", Across(396));
  auto below = AddFlow(page, Fitted(), 14);  // on a wide screen, beside the chest
  top.AddComponent<SharesLine>(), below.AddComponent<SharesLine>();
  AddNamePlate(top, FromTop({0, 34}, {360, 66}), Localised("ClanChest"));
  MakeTappable(AddPicture(top, FromTop({0, 204}, {290, 290}), Token("Clan chest")), std::move(preview));
  auto time = AddAmount(top, FromTop({0, 364}, {300, 46}), "Hourglass", "");
  chest->time = time->rect.FindBelow<Label>();

  auto way = AddPanel(below, Across(122, 8), Board(24));
  chest->levelText = AddLevel(way, {-292, 4}, 74, 0)->rect.FindBelow<Label>();
  chest->next = AddDisc(way, Middle({292, 4}, {74, 74}), "", Rgb(0x9A7A64), Rgb(0x5C4436));
  chest->nextText = chest->next->rect.FindBelow<Label>();
  chest->bar = AddMeter(way, Middle({0, 10}, {470, 52}), 0, 1);
  chest->all = AddText(way, Middle({0, -36}, {470, 26}), "", Words(19, tint::Muted));

  AddHeading(below, Localised("ShieldsThisWeek"));
  chest->members = below.Add<Flow>("Members", Fitted(16), 8.0f);

  auto shelf = AddShelf(at, Shelf);
  AddKnob(shelf, Middle({-300, 2}, {88, 88}), "Sign Left")->Does(std::move(goBack));
  chest->hint = AddText(shelf, Middle({50, 2}, {560, 70}), "", Words(23));
  // Shares its place with the hint; Refresh shows exactly one of the two.
  chest->open = AddButton(shelf, Middle({50, 2}, {520, 96}), Localised("OpenNow"), Press::Call);
  chest->open->Does([](PushButton& button) { OpenClanChestWebRequest::Send(Asks(button)); });
}
