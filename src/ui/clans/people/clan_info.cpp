/*
 * Shows a clan in a popup, with its facts, its members and the buttons to join, leave or manage
 * it. BuildClanInfo lays out the empty parts and hands them to a ClanInfo widget, whose Show fills
 * them at the start and again whenever the session reports an update of the same clan. The member
 * list reads from the widget's own sorted copy of the data. The popup closes when the player's
 * clan changes, and buttons are redrawn only when the player's standing as an officer does.
 */
#include "ui/clans/people/clan_info.h"

#include "app/clan_connection.h"
#include "app/parts/asks.h"
#include "app/sprite_manager.h"
#include "core/censor.h"
#include "core/texts.h"
#include "shared_data/player/player.h"
#include "ui/clans/find/clan_filters.h"
#include "ui/clans/find/clan_form.h"
#include "ui/clans/people/letter.h"
#include "ui/clans/people/member_row.h"
#include "ui/clans/people/profile.h"
#include "ui/clans/people/standing.h"
#include "ui/kit/notices.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

class ClanInfo final : public Widget {
 public:
  ClanInfoPayload info;
  Ref<Popup> board;
  Ref<Image> shield;
  Ref<Label> description, tag, region, recruitment, memberCount, online, tier;
  Ref<Inline> score;
  Ref<RowList> members;
  Ref<Rect> buttons;

  void Show(const ClanInfoPayload& now);

 private:
  void WhenCreated() override;
  void AddButtons(Site at);
  std::string WhyNotJoin() const;  // empty: the player may join
  void Join(PushButton& button);
  void Leave();
  // Empty until the first Show, which therefore draws the buttons in either case.
  std::optional<bool> drawnForOfficer;
};

// Needs the data and widgets that BuildClanInfo assigns after AddComponent, so it must not run
// before those assignments are done.
void ClanInfo::WhenCreated() {
  Listen(Session::Now()->clanUpdated, [this](const ClanInfoPayload& now) {
    if (now.clan.id == info.clan.id) Show(now);
  });
  Listen(Session::Now()->clanChanged, [this] { board->Close(); });  // the player has joined or left
  Show(info);
}

void ClanInfo::Show(const ClanInfoPayload& now) {
  // On the first call `now` is `info` itself, so the lines below read only `info`, which is also
  // the sorted one.
  info = now;
  // Highest points first; members with equal points keep the order they came in.
  std::ranges::stable_sort(info.members, std::greater(), &PlayerProfile::VictoryPoints);
  const Clan& clan = info.clan;
  shield->picture = EmblemPicture(SpriteManager::ClanArt(&clan));
  description->SetText(CleanupString(clan.Description));
  tag->SetText(clan.ClanTag.empty() ? "" : Localised("ClanTag", clan.ClanTag));
  std::string where = Localised(ClanRegion{clan.LocationType, clan.Location}.Key());
  if (clan.InactiveDaysAutoKick > 0) where += " · " + Localised("RemovedAfterDays", clan.InactiveDaysAutoKick);
  region->SetText(where);
  score->rect.FindBelow<Label>()->SetText(Grouped(clan.Score));
  // Values outside 0 to 2 take the nearest text: 5 becomes Recruitment2.
  recruitment->SetText(Localised("Recruitment" + std::to_string(std::clamp(int(clan.Recruitment), 0, 2))));
  memberCount->SetText(Localised("CountOf", clan.MemberCount(), SharedConstants::MaxClanSize));
  // The two counts can disagree: 12 online in a clan of 10 is shown as 10.
  online->SetText(Grouped(std::min(info.onlineCount, clan.MemberCount())));
  tier->SetText(Grouped(clan.MinimumTier + 1));
  members->SetCount(int(info.members.size()));
  const bool leads = IsOfficerOfOwnClan();
  // A promotion or demotion while the popup is open changes the value and leads to a redraw; other
  // updates end here.
  if (std::exchange(drawnForOfficer, leads) == leads) return;  // new buttons would lose a press
  buttons->DestroyChildren();
  buttons->Make([this](Site at) { AddButtons(at); });
}

// A player without a clan may join, a member may leave, and someone from another clan gets no
// buttons. An invitation from this clan puts a hint in place of the join button, as it is answered
// in the inbox.
void ClanInfo::AddButtons(Site at) {
  const Player& player = Mine();
  if (player.ClanID.empty()) {
    const auto invites = [this](const PlayerInboxEntry& entry) {
      return entry.EntryType == InboxEntryType::ClanInvite && entry.ClanID == info.clan.id;
    };
    if (std::ranges::any_of(player.Inbox.entries, invites))
      return void(AddText(at, All(), Localised("AnswerInInbox"), Words(24, tint::Gold)));
    auto join = AddButton(at, Middle({}, {600, 108}), Localised("Join"), Press::Call);
    // Judged only when the buttons are drawn, so the refused handler below asks again and joins if
    // the reason has gone.
    join->interactable = WhyNotJoin().empty();
    join->Does([this](PushButton& button) { Join(button); });
    join->Listen(join->refused, [this, button = Ref<PushButton>(*join)] {
      const std::string why = WhyNotJoin();  // may no longer apply
      why.empty() ? Join(*button) : Say(engine, why);
    });
  } else if (player.ClanID == info.clan.id) {
    const bool leads = IsOfficerOfOwnClan();
    const float wide = leads ? 196 : 400;
    // For officers, three buttons of 196 at -208, 0 and 208 leave gaps of 12; for others this one
    // stands alone in the middle.
    AddButton(at, Middle({leads ? -208.0f : 0, 0}, {wide, 96}), Localised("Leave"), Press::Quiet)->Does([this] {
      Leave();
    });
    if (!leads) return;
    AddButton(at, Middle({0, 0}, {196, 96}), Localised("Letter"))->Does([this] {
      OpenPopup(engine, BuildLetter, std::string());
    });
    AddButton(at, Middle({208, 0}, {196, 96}), Localised("ChangeClan"))->Does([this] {
      OpenPopup(engine, BuildClanOptions);
    });
  }
}

std::string ClanInfo::WhyNotJoin() const {
  const Clan& clan = info.clan;
  const PlayerProgress& has = Mine().PlayerProgress;
  // The first reason found is the one told: a clan that is both full and closed is reported as
  // full.
  if (clan.MemberCount() >= SharedConstants::MaxClanSize) return Localised("ClanJoinFullWarning");
  if (clan.Recruitment == ClanRecruitmentType::Closed) return Localised("ClanJoinClosedWarning");
  if (has.Tier < clan.MinimumTier) return Localised("ClanJoinTierWarning");
  if (has.Level < SharedConstants::MinClanPlayerLevel)
    return Localised("ClanJoinLevelWarning", SharedConstants::MinClanPlayerLevel + 1);
  return {};
}

void ClanInfo::Join(PushButton& button) {
  const Clan& clan = info.clan;
  const auto join = [this, asking = Ref<PushButton>(button)] {
    // The confirmation may come after the button has been destroyed; nothing is sent then.
    if (asking) JoinClanWebRequest::Send(info.clan.id, "", Asks(*asking));
  };
  // Only a private clan that has not invited the player needs the question; otherwise the first
  // press joins.
  const bool asksFirst =
      clan.Recruitment == ClanRecruitmentType::Private && !clan.InvitedPlayers.contains(Mine().PublicProfileID);
  if (!asksFirst) return join();
  const auto askOnce = [join, asking = Ref<PushButton>(button)] {
    join();
    // Hidden after the application, so that it is not sent twice.
    if (asking) asking->rect.SetActive(false);
  };
  Confirm(*board, "ClanApplicationTitle", Localised("ClanApplicationInfo"), askOnce);
}

void ClanInfo::Leave() {
  const auto leave = [this] {
    ClanMessage message;
    message.messageType = ClanMessageType::LeaveClan;
    // If the message cannot be sent, the popup stays open and the stored rank is left as it was.
    if (!ClanConnection::Now()->SayToClan(message)) return;
    Session::Now()->TheStore().Set("ClanHubRank", -1);
    board->Close();
  };
  Confirm(*board, "ClanLeaveTitle", Localised("ClanLeaveText"), leave);
}

}  // namespace

Ref<Popup> BuildClanInfo(Site at, const ClanInfoPayload& given, std::function<void()> browse) {
  auto popup = AddPopup(at, {.title = CleanupString(given.clan.Name), .size = {690, 1090}});
  const Ref<ClanInfo> info = popup.AddComponent<ClanInfo>();
  info->info = given, info->board = popup;
  info->shield = AddEmblem(popup, FromTop({-238, 126}, {146, 146}), {});
  info->score = AddValue(popup, FromTop({-54, 76}, {184, 40}), "Cup", "0", Title(27, tint::Gold), 0);
  info->tag = AddText(popup, FromTop({122, 76}, {180, 34}), "", Right(Words(20, tint::Muted)));
  info->region = AddText(popup, FromTop({34, 112}, {360, 30}), "", Left(Words(20, tint::Muted)));
  info->description = AddText(popup, FromTop({84, 172}, {460, 84}), "", Lines(Left(Words(22))));
  info->description->shrinks = true;
  int place = 0;
  const auto fact = [&](const char* name) {
    // `place` counts the calls: 0 to 3 give -240, -80, 80 and 240, so the facts stand in the order
    // in which they are made below.
    const float x = (float(place++) - 1.5f) * 160;
    auto well = AddWell(popup, FromTop({x, 270}, {152, 92}));
    AddText(well, Middle({0, 22}, {136, 28}), Localised(name), Words(19, tint::Muted));
    return Ref<Label>(*AddText(well, Middle({0, -14}, {136, 36}), "", Title(25)));
  };
  info->recruitment = fact("ClanEntry"), info->memberCount = fact("Members"), info->online = fact("HereNow");
  info->tier = fact("LowestTier");
  info->members = AddList<MemberRow>(
      popup, All({30, 30, 330, 160}), 84,
      [info](Site list) {
        const Ref<MemberRow> row = BuildMemberRow(
            list, "Cup", [info](const MemberRow& tapped) { OpenPopup(info->engine, BuildProfile, tapped.member); });
        auto gifts = row->rect.Make(AddValue, FromLeft({340, -18}, {110, 30}), "Cards", "", Words(19, tint::Muted), 0);
        row->given = gifts->rect.FindBelow<Label>();
        return row;
      },
      [info](MemberRow& row, int index) {
        const PlayerProfile& member = info->info.members[size_t(index)];
        row.Show(info->info, member, index, Grouped(member.VictoryPoints));
      });
  // Sorting can move a member to another index, so an entry is identified by the player's id.
  info->members->keyOf = [info](int index) { return std::string(info->info.members[size_t(index)].PlayerProfileID); };
  info->buttons = popup.Add("Buttons", FromBottom({0, 92}, {640, 112}));
  // Without a browse function there is no search knob. The popup is closed before browse runs, and
  // a pending friendly battle prevents both.
  if (browse)
    AddKnob(popup, FromTop({270, 92}, {80, 80}), "Sign Find")->Does([info, browse = std::move(browse)] {
      if (Session::Now()->waitingForFriendlyBattle) return Say(info->engine, Localised("FriendlyBattleWaitingError"));
      info->board->Close();
      browse();
    });
  return popup;
}
