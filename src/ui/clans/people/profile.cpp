/*
 * Builds the popup of a player's profile: head, deck with a copy button, own latest battles,
 * walls, statistics and clan actions. BuildOwnProfile creates the popup and a Profile component,
 * whose Add methods fill the page from the stored copy in `shown`. Two parts stay live: `offer`
 * and `orders` start empty, and Refresh redraws them on a session change when WhatIsOffered gives
 * a different result. Taps lead to the clan connection or a deck request, and the clan's updated
 * record comes back through Refresh.
 */
#include "ui/clans/people/profile.h"

#include "app/clan_connection.h"
#include "app/parts/subject.h"
#include "app/sprite_manager.h"
#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/clans/people/latest_battles.h"
#include "ui/clans/people/letter.h"
#include "ui/clans/people/member_row.h"
#include "ui/clans/people/standing.h"
#include "ui/collection/cards/info_generator.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/notices.h"
#include "ui/kit/words.h"
#include "webapi/card_requests.h"

using namespace kit;

namespace {

struct Offered {
  bool kick = false, promote = false, demote = false, write = false, invite = false;
  // Takes part in the comparison: for a leader, a veteran made moderator has the same buttons, but
  // the heading and the warning on Promote differ.
  ClanRank rank = ClanRank::Member;  // of the member
  bool AnyOrder() const { return kick || promote || demote; }
  bool operator==(const Offered&) const = default;
};

// Lower values are higher ranks. A moderator looking at a veteran may kick and demote; at a plain
// member, kick and promote; at another moderator, just write.
Offered OfferedTo(ClanRank own, ClanRank other) {
  if (!IsOfficer(own)) return {};
  const bool leads = own == ClanRank::Leader;
  return {.kick = leads || other > own,
          .promote = leads || other == ClanRank::Member,
          .demote = leads ? other != ClanRank::Member : other == ClanRank::Veteran,
          .write = true,
          .rank = other};
}

using Order = bool (ClanConnection::*)(const std::string&);

class Profile final : public Widget {
 public:
  PlayerProfile shown;
  Ref<Popup> sheet;
  std::vector<Ref<CardTile>> cards;
  Ref<PushButton> copy;
  // Containers that Refresh empties and fills again; both must be set before it first runs, as
  // must `copy`.
  Ref<Rect> offer, orders;
  std::string progress;  // on the current level; only for the player's own profile

  void AddHead(Site page);
  void AddDeck(Site page);
  void AddCopy(Site page);
  void AddWalls(Site page);
  void AddNumbers(Site page);

 private:
  void WhenCreated() override;
  void Refresh();
  static std::vector<int> Ids(const std::vector<PublicCard>& from);
  void ChooseDeck();
  void CopyTo(int deck);
  Offered WhatIsOffered() const;
  bool MayInvite() const;
  void AddOffer(Site page);
  void AddOrders(Site page);
  void Invite();
  void Send(Order order);
  void SendAfterAsking(Order order, const char* title, const std::string& text);
  void ChangeRank(Order order, PushButton& button);

  // Empty before the first Refresh, so that one draws in any case. AddOffer and AddOrders read it,
  // so it is set before they run.
  std::optional<Offered> offered;  // as drawn
  bool invites = false;            // until the clan's record shows the invitation
};

const Player& Viewer() { return Mine(); }

void Profile::WhenCreated() {
  Listen(Session::Now()->changed, &Profile::Refresh);
  Refresh();
}

void Profile::Refresh() {
  // Comes before the early return below, because the player's cards can change while the offers
  // stay the same.
  copy->interactable =
      Viewer().CanCopyDeck(Rules(), Ids(shown.ActiveDeck.TroopCards), Ids(shown.ActiveDeck.SpellCards));
  const Clan* clan = Session::Now()->playerClan.get();
  // The exchange stands last, so the flag is cleared once the record lists the player, and the
  // message appears a single time and just for an invitation sent from here.
  if (clan && clan->InvitedPlayers.contains(shown.PlayerProfileID) && std::exchange(invites, false))
    Say(engine, Localised("Invited", NameToShow(shown.DisplayName)));
  // Must follow the check above, because WhatIsOffered reads `invites`.
  const Offered now = WhatIsOffered();
  if (std::exchange(offered, now) == now) return;
  offer->DestroyChildren(), orders->DestroyChildren();
  offer->SetActive(now.write || now.invite), orders->SetActive(now.AnyOrder());
  offer->Make([this](Site at) { AddOffer(at); });
  orders->Make([this](Site at) { AddOrders(at); });
}

// Statistics in columns.
class Numbers {
 public:
  // Both widths fill nearly the same line: 2 × 306 + 10 = 622 and 3 × 200 + 2 × 10 = 620.
  Numbers(Site page, int across) : cell{across == 2 ? 306.0f : 200, 76}, grid(AddGrid(page, cell, {10, 10}, 16)) {}
  void Add(const std::string& token, const std::string& name, const std::string& value) {
    AddStat(grid, Middle({}, cell), {.token = token, .name = name, .value = value});
  }

 private:
  // Declared before `grid`, whose initialiser reads it; members are initialised in order of
  // declaration.
  Vec2 cell;
  Built<Grid> grid;
};

// ---- The deck

std::vector<int> Profile::Ids(const std::vector<PublicCard>& from) {
  std::vector<int> ids;
  for (const PublicCard& card : from) ids.push_back(card.CardId);
  return ids;
}

void Profile::AddDeck(Site page) {
  constexpr Vec2 Cell{138, 172};
  auto grid = AddGrid(page, Cell, {16, 10}, 16);
  for (const auto* part : {&shown.ActiveDeck.TroopCards, &shown.ActiveDeck.SpellCards})
    for (const PublicCard& card : *part) {
      // A card id of 0 gets no tile, though Ids keeps such zeros in its list.
      if (card.CardId == 0) continue;
      const bool boosted = SpriteManager::IsCardOfTheDay(card.CardId, shown.DisplayLevel());
      const int boost = boosted ? Session::Now()->battleRuleset->MatchRuleset.CardOfTheDayLevelBoost : 0;
      auto tile = AddCardTile(grid, Middle({}, Cell), SpriteManager::CardOf(card.CardId), {.boost = boost});
      tile->Does([card, boosted] { Tell(&InfoPanelUI::InitializeCardUI, card, false, boosted, false); });
      cards.push_back(tile);
    }
}

void Profile::AddCopy(Site page) {
  copy = AddButton(page, Across(104, 20), Localised("CopyDeck"), Press::Call);
  copy->Does([this] { ChooseDeck(); });
  copy->Listen(copy->refused, [this] { Say(engine, Localised("MissingCardsWarning")); });
}

void Profile::ChooseDeck() {
  OpenPopup(engine, [this](Site at) {
    const int count = int(Viewer().Decks.size());
    auto popup = AddPopup(at, {.title = Localised("CopyToWhichDeck"), .size = {600, 350}});
    CloseWith(*popup, sheet);
    for (int deck = 0; deck < count; ++deck) {
      // Centres the row on 0: three decks stand at -172, 0 and 172, four at -258, -86, 86 and 258.
      const float x = (float(deck) - float(count - 1) / 2) * 172;
      AddButton(popup, FromTop({x, 180}, {146, 146}), std::to_string(deck + 1))
          ->Does([self = Ref<Profile>(*this), deck, board = Ref<Popup>(*popup)] {
            board->Close();
            if (self) self->CopyTo(deck);
          });
      if (deck == Viewer().CurrentDeck)
        AddValue(popup, FromTop({x, 286}, {170, 40}), "Swords", Localised("InUse"), Words(21));
    }
    return Ref<Popup>(*popup);
  });
}

// The request takes the spells before the troops, the reverse of CanCopyDeck. The answer's
// callback holds the engine and not the profile, so the message does not depend on the popup still
// being open.
void Profile::CopyTo(int deck) {
  CopyDeckWebRequest::Send(deck, Ids(shown.ActiveDeck.SpellCards), Ids(shown.ActiveDeck.TroopCards),
                           {.answered = [&engine = engine, deck](bool copied) {
                             if (copied) Say(engine, Localised("DeckCopied", deck + 1));
                           }});
  // The cards jump, one after the other.
  for (size_t i = 0; i < cards.size(); ++i) {
    const Ref<Rect>& body = cards[i]->body;
    // Four cards to a wave, by integer division: the card with index 5 waits 0.05 × 1 + 0.03 × 1 =
    // 0.08 seconds. The jump starts without waiting for the server.
    cards[i]->Play(Motion()
                       .Pause(0.05 * double(i / 4) + 0.03 * double(i % 4))
                       .Then(MoveYTo(body, 26, 0.16).Eased(Ease::OutCubic).With(ScaleTo(body, 1.1f, 0.16)))
                       .Then(MoveYTo(body, 0, 0.2).Eased(Ease::InCubic).With(ScaleTo(body, 1, 0.2)))
                       .RealTime());
  }
}

// ---- Clan

Offered Profile::WhatIsOffered() const {
  const Clan* clan = Session::Now()->playerClan.get();
  const std::string &own = Viewer().PublicProfileID, &other = shown.PlayerProfileID;
  // Both must be in the clan's record, because RankIn gives Member for anyone it does not find.
  // Otherwise an invitation is the one thing that can be offered, and it is held back while one is
  // under way.
  const bool member = clan && own != other && clan->Members.contains(own) && clan->Members.contains(other);
  return member ? OfferedTo(RankIn(*clan, own), RankIn(*clan, other)) : Offered{.invite = !invites && MayInvite()};
}

bool Profile::MayInvite() const {
  const Session& session = *Session::Now();
  // Players who already have a clan or are still on level 1 get no invitation; the rest is for
  // CanInviteToClan to decide.
  return shown.ClanID.empty() && shown.Level > 1 &&
         Viewer().CanInviteToClan(shown.PlayerProfileID, session.playerClan.get(), *session.metaRuleset);
}

void Profile::AddOffer(Site page) {
  if (offered->write)
    AddButton(page, Across(88, 20), Localised("WriteLetter"), Press::Offer, Token("Sign Letter"))->Does([this] {
      sheet->Close();
      OpenPopup(engine, BuildLetter, std::string(shown.PlayerProfileID));
    });
  else if (offered->invite)
    AddButton(page, Across(88, 20), Localised("Invite"), Press::Offer, Token("Banner"))->Does([this] { Invite(); });
}

void Profile::Invite() {
  // True if the message went out; Refresh then takes the button away at once. On failure the
  // button stays for another try.
  invites = ClanConnection::Now()->SendInviteMessage(shown.PlayerProfileID);
  Refresh();
}

// After a successful message to the clan the profile closes; if the clan cannot be reached, everything stays as it is.
void Profile::Send(Order order) {
  if ((ClanConnection::Now()->*order)(shown.PlayerProfileID)) sheet->Close();
}

void Profile::SendAfterAsking(Order order, const char* title, const std::string& text) {
  const Ref<Popup> question = Confirm(*sheet, title, text, [this, order] { Send(order); });
  // A rank that changes while the question is open makes it obsolete: a Yes to kicking a plain
  // member should not hit him after he has been promoted. Comparing with the offers seen when
  // asking closes it then, and also when the profile is gone.
  CloseWhen(*question, [self = Ref<Profile>(*this), seen = offered] { return !self || self->offered != seen; });
}

// The server moves a member one step from their current rank, and one step above a moderator hands over the clan.
void Profile::ChangeRank(Order order, PushButton& button) {
  const std::string member = shown.PlayerProfileID;
  // Captures copies and not `this`, because the check may finish after the profile has closed;
  // hence the test of `sheet` after sending.
  IfRanksStillHold(button, member, [order, member, sheet = sheet] {
    if ((ClanConnection::Now()->*order)(member) && sheet) sheet->Close();
  });
}

void Profile::AddOrders(Site page) {
  if (!offered->AnyOrder()) return;
  AddHeading(page, Localised("InYourClan", RankName(offered->rank)));
  auto line = AddGrid(page, {200, 92}, {10, 10}, 16);
  const auto add = [&](bool wanted, const char* text, Press press, auto does) {
    if (wanted) AddButton(line, Middle({}, {200, 92}), Localised(text), press)->Does(std::move(does));
  };
  add(offered->promote, "Promote", Press::Offer, [this](PushButton& button) {
    // Raising a moderator gives the leadership away, so it asks first; other ranks go through
    // ChangeRank.
    if (offered->rank != ClanRank::Moderator) return ChangeRank(&ClanConnection::SendPromoteMessage, button);
    SendAfterAsking(&ClanConnection::SendPromoteMessage, "Promote",
                    Localised("LeaderPromotionWarning", NameToShow(shown.DisplayName)));
  });
  add(offered->demote, "Demote", Press::Quiet,
      [this](PushButton& button) { ChangeRank(&ClanConnection::SendDemoteMessage, button); });
  add(offered->kick, "Kick", Press::Refuse,
      [this] { SendAfterAsking(&ClanConnection::SendKickMessage, "Kick", Localised("KickConfirm")); });
}

// ---- Numbers

void Profile::AddHead(Site page) {
  const DateTime now = Session::Now()->ClientTimeUTC();
  auto head = page.Add("Head", Across(150, 20, 4));
  auto face = AddFace(head, FromLeft({0, 0}, {146, 146}), SpriteManager::FaceOf(shown.PlayerProfileID));
  AddLevel(face, {58, -54}, 56, shown.DisplayLevel());
  AddName(head, All({170, 60, 4, 98}), NameToShow(shown.DisplayName), Left(Title(33)));
  AddEmblem(head, FromLeft({168, -3}, {46, 46}),
            SpriteManager::ClanArt(shown.ClanBorder, shown.ClanBackground, shown.ClanIcon))
      ->rect.SetActive(!shown.ClanID.empty());
  const bool alone = !shown.ClanID.Given();
  // With a clan the name starts at 222, clear of the emblem that runs from 168 to 214; without one
  // it moves back to 170.
  AddName(head, All({shown.ClanID.empty() ? 170.0f : 222, 10, 56, 54}), alone ? Localised("NoClan") : shown.ClanName,
          Left(Title(24)));
  AddText(head, All({170, 260, 108, 8}), shown.PlayerIDHash, Left(Words(20, tint::Muted)));
  const bool isOwn = shown.PlayerProfileID == Viewer().PublicProfileID;
  // The player's own profile, or one with no known login time, shows `progress`, which
  // BuildProfile leaves empty. Otherwise 40 seconds since the last login reads as being here now,
  // 5 minutes as a time span.
  const std::string seen =
      isOwn || shown.LastLogin == DateTime() ? progress
      : now - shown.LastLogin < TimeSpan::Minutes(1)
          ? Localised("HereNow")
          : Localised("LastLogin", UIStringUtils::TimeStringForSeconds(now - shown.LastLogin, true, false));
  AddText(head, All({300, 10, 108, 8}), seen, Right(Words(20, tint::Muted)));
  Numbers cells(page, 3);
  cells.Add(TierToken(shown.Tier), UIStringUtils::TierName(shown.Tier), Grouped(shown.VictoryPoints));
  cells.Add("Swords", Localised("Wins"), Grouped(shown.Wins));
  cells.Add("Tower shield", Localised("Losses"), Grouped(shown.Losses));
}

void Profile::AddWalls(Site page) {
  constexpr Vec2 Cell{306, 280};
  const BattleRuleset& rules = *Session::Now()->battleRuleset;
  AddHeading(page, Localised("Walls"));
  auto grid = AddGrid(page, Cell, {10, 10}, 16);
  for (const auto& [token, title, id] : {std::tuple{"Woodlands castle", "Castle", rules.MatchRuleset.CastleUnit},
                                         {"Woodlands tower", "Towers", rules.MatchRuleset.TowerUnit}}) {
    const UnitRule* unit = rules.GetUnitRule(id);
    const auto value = [&](const char* key) { return InfoGenerator::ValueOf(unit, key, shown.Level); };
    // Rule values are in thousandths: an attack duration of 1500 becomes 1.5.
    const auto parts = [](int thousandths, const char* format) { return Number(float(thousandths) / 1000, format); };
    auto board = AddPanel(grid, Middle({}, Cell), Framed(tint::Wood, tint::WoodDark, {18, 5, false, 6}, 3));
    AddValue(board, FromTop({0, 44}, {280, 60}), token, Localised(title), Title(26));
    float down = 102;
    // The radius is taken off the range, so 7500 with a radius of 1000 shows as 6.5. Health and
    // damage are scaled down by the same 1000.
    for (const auto& [sign, text] :
         {std::pair<std::string, std::string>{"Heart", Grouped(value("maxHealth") / 1000)},
          {"Swords", Grouped(value("damage") / 1000)},
          {"Hourglass", Localised("CountdownSeconds", parts(value("attackDuration"), "F1"))},
          {InfoPanelUI::FindInfoSprite("attackRange"), parts(value("attackRange") - value("radius"), "0.###")}}) {
      AddPicture(board, FromTop({-94, down}, {40, 40}), Token(sign));
      AddText(board, FromTop({30, down}, {180, 40}), text, Left(Title(25)));
      down += 47;
    }
  }
}

void Profile::AddNumbers(Site page) {
  const Session& session = *Session::Now();
  // After the reset time the stored counters belong to a past week, so zeros are shown.
  const bool sameWeek = session.ClientTimeUTC() <= shown.NextWeeklyStatReset;
  AddHeading(page, Localised("ThisWeek"));
  Numbers week(page, 2);
  week.Add("Swords", Localised("Wins"), Grouped(sameWeek ? shown.WeeklyWins : 0));
  week.Add("Cards", Localised("CardsGiven"), Grouped(sameWeek ? shown.WeeklyDonations : 0));

  const auto playable = [&](const MetaCardRule& card) { return session.metaRuleset->IsCardPlayable(card.CardId); };
  AddHeading(page, Localised("AllTime"));
  Numbers all(page, 2);
  all.Add("Cup", Localised("MostPoints"), Grouped(shown.HighestVictoryPoints));
  all.Add("Cards", Localised("CardsFound"),
          std::to_string(shown.CardsFound) + "/" +
              std::to_string(std::ranges::count_if(session.metaRuleset->Cards, playable)));
  all.Add("Sign Letter", Localised("CardsGiven"), Grouped(shown.Donations));
  all.Add(SpriteManager::KingdomToken(shown.CurrentKingdom), Localised("Kingdom"),
          SpriteManager::KingdomName(shown.CurrentKingdom));

  // Without any of the three the whole section is left out. With at least one, prestige is shown
  // even at 0, the two places just when they are not 0.
  if (!shown.BestSeasonRank && !shown.LastSeasonRank && !shown.PrestigePoints) return;
  AddHeading(page, Localised("Seasons"));
  Numbers seasons(page, 3);
  if (shown.BestSeasonRank) seasons.Add("Crown", Localised("BestPlace"), Grouped(shown.BestSeasonRank));
  if (shown.LastSeasonRank) seasons.Add("Cup", Localised("LastPlace"), Grouped(shown.LastSeasonRank));
  seasons.Add("Crown of laurels", Localised("PrestigePoints"), Grouped(shown.PrestigePoints));
}

}  // namespace

Ref<Popup> BuildProfile(Site at, const PlayerProfile& shown) { return BuildOwnProfile(at, shown, ""); }

Ref<Popup> BuildOwnProfile(Site at, const PlayerProfile& shown, const std::string& progress) {
  auto popup = AddPopup(at, {.size = {690, 1184}});
  CloseWhen(*popup, RulesChange());
  if (shown.PlayerProfileID == Viewer().PublicProfileID) CloseWhen(*popup, ClanIsLeft());
  const Ref<Profile> profile = popup.AddComponent<Profile>();
  // Set before the page is filled: the Add methods read `shown`, and AddHead also reads
  // `progress`.
  profile->shown = shown, profile->sheet = popup, profile->progress = progress;
  auto page = AddScroll(popup, All({14, 14, 18, 18}), 12, {0, 0, 12, 24});
  profile->AddHead(page);
  AddHeading(page, Localised("Deck"));
  profile->AddDeck(page);
  profile->AddCopy(page);
  // Stays empty until Refresh; it is added here to hold its place between the deck and what
  // follows.
  profile->offer = page.Add<Flow>("Offer", Fitted());
  if (shown.PlayerProfileID == Viewer().PublicProfileID) AddLatestBattles(page);
  profile->AddWalls(page);
  profile->AddNumbers(page);
  profile->orders = page.Add<Flow>("Orders", Fitted());
  return popup;
}
