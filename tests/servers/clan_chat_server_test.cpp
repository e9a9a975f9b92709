// Members of a clan and their chat, with the web server that knows them.
#include "servers/clan_chat_server.h"

#include <gtest/gtest.h>

#include "catalogue/cards.h"
#include "catalogue/runes.h"
#include "chat/clan_chat_connector.h"
#include "core/files.h"
#include "core/log.h"
#include "servers/clans.h"
#include "servers/web_server.h"
#include "tests/temporary_folder.h"
#include "tests/wait_until.h"

namespace {

using Type = ClanMessageType;

// Runs a chat server, a web server and several chat clients in turn, and checks what each client
// receives. A Member is entered into the clan directly in the realm's state and starts to connect
// at once; Hall keeps two of them and waits until both have had a heartbeat. After that, a test
// speaks with Say, lets messages travel with WaitFor, and looks at the newest with Last. WaitFor
// turns only Ann and Bo, so a test that adds another member must process that connector in its
// condition.
struct Member final : IClanChatEventHandler {
  Member(Engine& engine, RealmState& realm, const std::string& name, ClanRank rank) : connector(engine) {
    Account& account = realm.AccountOf("device of " + name);
    player = account.player;
    // Takes the place of a login. It must be set before the connection starts, which hands the
    // same token to the server.
    account.sessionToken = "session of " + name;
    player->DisplayName = name;
    player->ClanID = "owls";
    // The first member creates the clan by this access, and later ones find it.
    realm.clans["owls"].id = "owls";
    realm.clans["owls"].Members[player->PublicProfileID] = rank;
    connector.StartConnectionProcess(*this, realm.chatToken(account), account.sessionToken, player->PublicProfileID);
  }
  ClanChatConnector connector;
  std::shared_ptr<Player> player;
  std::vector<ClanMessage> received;
  int failures = 0;

  void ConnectionFailed() override { ++failures; }
  void ConnectionError(const std::string&) override {}
  void ConnectionLogMessage(const std::string&) override {}
  void HandleClanMessage(const ClanMessage& message) override { received.push_back(message); }
  // Searches from the newest message back. The pointer leads into `received`, so it holds only
  // until the next message arrives; copy the message to keep it longer.
  const ClanMessage* Last(Type type) const {
    for (auto message = received.rbegin(); message != received.rend(); ++message)
      if (message->messageType == type) return &*message;
    return nullptr;
  }
  void Say(Type type, std::string text = "", std::string header = "", std::string about = "") {
    ClanMessage message;
    message.messageType = type;
    // A false sender, which the server has to replace by the member who is really connected.
    message.InitiatingPlayer = "somebody else";
    message.MessageText = text;
    message.MessageHeader = header;
    // Some types refer to a message and others to a player, so `about` fills both fields.
    message.targetClanMessageId = message.affectedPlayerId = about;
    // Goes along with each message, so that the test of friendly battles can tell when the server
    // passes it on and when it holds it back.
    message.chatGUID = "battle token";
    connector.SendMessage(message);
  }
};

struct Hall {
  // Comes first, so that it swallows the log from before the servers start until after they are
  // gone.
  LogListener quiet{[](const LogLine&) {}};
  Engine engine;
  RealmState realm;
  WebServer web{engine, realm};
  ClanChatServer chat{engine, realm};
  // Declared after the realm and the servers, because the constructors start connecting, and so
  // that the members are destroyed before what they refer to.
  Member ann{engine, realm, "Ann", ClanRank::Leader}, bo{engine, realm, "Bo", ClanRank::Member};

  template <class Condition>
  bool WaitFor(Condition condition) {
    return WaitUntil(condition, LongEnough, [this] {
      engine.Frame(0);
      chat.Process();
      ann.connector.Process();
      bo.connector.Process();
    });
  }
  Hall() {
    // EXPECT rather than ASSERT, since a fatal assertion cannot be used in a constructor.
    EXPECT_TRUE(WaitFor([&] { return ann.Last(Type::HeartBeat) && bo.Last(Type::HeartBeat); }));
  }
};

TEST(ClanChatServer, NamesTheSenderAndSendsTheHistory) {
  Hall s;
  for (int i = 0; i < 40; ++i) s.ann.Say(Type::Chat, std::to_string(i));
  // The texts run from "0" to "39", so the last one shows that the whole series has come through.
  ASSERT_TRUE(s.WaitFor([&] { return s.bo.Last(Type::Chat) && s.bo.Last(Type::Chat)->MessageText == "39"; }));
  EXPECT_EQ(s.bo.Last(Type::Chat)->InitiatingPlayer, s.ann.player->PublicProfileID);
  EXPECT_EQ(s.bo.Last(Type::Chat)->PlayerName, "Ann");

  Member cleo(s.engine, s.realm, "Cleo", ClanRank::Member);
  // The comma turns Cleo's connector before each check, as WaitFor does not know her.
  ASSERT_TRUE(s.WaitFor([&] { return cleo.connector.Process(), cleo.Last(Type::HeartBeat); }));
  // Thirty messages of history, "39" down to "10", and the heartbeat.
  ASSERT_EQ(cleo.received.size(), 31u);
  EXPECT_EQ(cleo.received[0].MessageText, "39");  // newest first
  EXPECT_TRUE(cleo.received[0].isHistoricalMessage);
  // Ids fall as messages get newer: the newest has the smallest.
  EXPECT_LT(cleo.received[0].id, cleo.received[1].id);
  // Element 29 is the oldest message that Cleo has, "10", and she asks for what came before it.
  cleo.Say(Type::LoadMoreChatHistory, "", "", cleo.received[29].id);
  // To the 31 messages come ten older ones, "9" down to "0", and one more. So "0" is at 31 + 9 =
  // 40.
  ASSERT_TRUE(s.WaitFor([&] { return cleo.connector.Process(), cleo.received.size() == 42; }));
  EXPECT_EQ(cleo.received[40].MessageText, "0");
}

// With its sender's name, the message no longer fits into a frame. Members must still be able to join later.
TEST(ClanChatServer, CutsLongMessages) {
  Hall s;
  ClanMessage message;
  message.messageType = Type::Chat;
  while (ClanChatConnector::Fits(message)) message.MessageText += "Ä";
  // The loop stops at the first text that is too long. "Ä" takes two bytes in UTF-8, so this
  // removes one whole letter and leaves the longest text that fits.
  message.MessageText.resize(message.MessageText.size() - 2);
  s.ann.connector.SendMessage(message);
  ASSERT_TRUE(s.WaitFor([&] { return s.bo.Last(Type::Chat); }));
  EXPECT_TRUE(message.MessageText.starts_with(s.bo.Last(Type::Chat)->MessageText));
  // Cleo gets the long message as history, which must not keep her from reaching the heartbeat.
  Member cleo(s.engine, s.realm, "Cleo", ClanRank::Member);
  EXPECT_TRUE(s.WaitFor([&] { return cleo.connector.Process(), cleo.Last(Type::HeartBeat); }));
}

TEST(ClanChatServer, SavesMessagesInAFile) {
  const TemporaryFolder folder;
  const std::string path = folder.path + "talk.jsonl";
  Hall s;
  s.chat.KeepIn(path);
  // Waits for this very text, since an earlier message would satisfy a mere check for chat.
  const auto say = [&](const char* text) {
    s.ann.Say(Type::Chat, text);
    return s.WaitFor([&] { return s.bo.Last(Type::Chat) && s.bo.Last(Type::Chat)->MessageText == text; });
  };
  ASSERT_TRUE(say("one") && s.chat.Save());
  AddToFile(path, "\n{\"id\":\"99");  // an incomplete line, as if the disk had been full
  // The next save has to begin a line of its own, or "two" would be lost together with the
  // fragment.
  ASSERT_TRUE(say("two") && s.chat.Save());
  // The second start checks that the first has left the file readable. In a room's history the
  // oldest message comes first, unlike in what a joining member receives.
  for (int start = 0; start < 2; ++start) {
    ClanChatServer later(s.engine, s.realm);
    later.KeepIn(path);
    std::string all;
    for (const ClanMessage& message : later.rooms["owls"].history) all += message.MessageText + ";";
    EXPECT_EQ(all, "one;two;");
  }
}

TEST(ClanChatServer, EndsARequestWhenItIsFulfilled) {
  Hall s;
  ClanMessage asks;
  asks.messageType = Type::DonationRequest;
  asks.CardRequest = CardId::Swordsman, asks.TotalAllowed = 1000;
  s.ann.connector.SendMessage(asks);
  ASSERT_TRUE(s.WaitFor([&] { return s.bo.Last(Type::DonationRequest); }));
  // The server lowers the 1000 to what the clan's rules allow, and the rest of the test counts
  // with that number.
  const int most = s.bo.Last(Type::DonationRequest)->TotalAllowed;
  EXPECT_LT(most, 1000);
  Account& giver = *s.realm.Find(s.bo.player->PublicProfileID);
  giver.player->GetCardById(CardId::Swordsman, true)->Quantity = 1000;
  ClanMessage& request = s.realm.donationRequests.begin()->second;
  // Leaves room for a single piece of gold today, so the first card still earns one and all later
  // cards none.
  giver.player->Stats.DonationGoldEarnedToday = s.realm.meta.clanRuleset.donationLimitByTier[0] - 1;
  EXPECT_EQ(Donate(s.realm, request, giver, 1).gold, 1) << "a day's gold is limited";
  // One card is given already, so of `most` + 5 only `most` - 1 are taken. With a limit of 10,
  // that would be 9 of 15.
  const DonationReward rest = Donate(s.realm, request, giver, most + 5);
  EXPECT_EQ(std::pair(rest.cards, rest.gold), std::pair(most - 1, 0));
  EXPECT_EQ(giver.player->Stats.WeeklyDonated, most);
  EXPECT_EQ(giver.player->Season.CardsDonated, most) << "which opens a rank of runes";
  ASSERT_TRUE(s.WaitFor([&] { return s.bo.Last(Type::DonationRequest)->TotalAllowed == 0; }));
  EXPECT_EQ(s.bo.Last(Type::DonationRequest)->TotalDonated, most);
  EXPECT_EQ(Donate(s.realm, request, giver, 1).cards, 0);
}

TEST(ClanChatServer, PairsFriendlyBattles) {
  Hall s;
  s.ann.Say(Type::JoinFriendlyBattle, "{}", "create");
  ASSERT_TRUE(s.WaitFor([&] { return s.ann.Last(Type::JoinFriendlyBattle) && s.bo.Last(Type::JoinFriendlyBattle); }));
  // A copy, because `received` grows while the battle is being arranged.
  const ClanMessage offer = *s.bo.Last(Type::JoinFriendlyBattle);
  EXPECT_TRUE(offer.chatGUID.empty());
  // Must have no effect, or the join that follows would find no offer.
  s.bo.Say(Type::JoinFriendlyBattle, "", "cancel", offer.targetClanMessageId);  // another member's offer
  s.bo.Say(Type::JoinFriendlyBattle, "", "join", offer.targetClanMessageId);
  for (Member* member : {&s.ann, &s.bo}) {
    ASSERT_TRUE(s.WaitFor([&] { return !member->Last(Type::JoinFriendlyBattle)->TargetPlayerId.empty(); }));
    EXPECT_EQ(member->Last(Type::JoinFriendlyBattle)->TargetPlayerId, member->player->PublicProfileID);
    EXPECT_EQ(member->Last(Type::JoinFriendlyBattle)->chatGUID, "battle token");
    // The message before the last withdraws the offer, so members see it vanish before the battle
    // starts.
    EXPECT_EQ(member->received[member->received.size() - 2].MessageHeader, "cancel");
  }
  s.bo.Say(Type::JoinFriendlyBattle, "", "join", offer.targetClanMessageId);
  EXPECT_TRUE(s.WaitFor([&] { return s.bo.Last(Type::DisplayClientMessage); })) << "the player is too late";
}

TEST(ClanChatServer, LimitsWhatEachRankMayDo) {
  Hall s;
  s.bo.Say(Type::KickPlayer, "", "", s.ann.player->PublicProfileID);
  s.bo.Say(Type::PromotePlayer, "", "", s.bo.player->PublicProfileID);
  // Serves as a marker: it was sent after the two forbidden requests, so once Ann hears it, they
  // have been dealt with.
  s.bo.Say(Type::Chat, "nothing happened");
  ASSERT_TRUE(s.WaitFor([&] { return s.ann.Last(Type::Chat); }));
  EXPECT_EQ(s.realm.clans["owls"].Members.size(), 2u);
  EXPECT_EQ(s.realm.clans["owls"].Members[s.bo.player->PublicProfileID], ClanRank::Member);
  s.ann.Say(Type::PromotePlayer, "", "", s.bo.player->PublicProfileID);
  ASSERT_TRUE(s.WaitFor([&] { return s.bo.Last(Type::SystemNotification); }));
  EXPECT_EQ(s.bo.Last(Type::SystemNotification)->MessageText, "ClanPromotePlayerMsg");
  EXPECT_EQ(s.bo.Last(Type::SystemNotification)->affectedPlayerRank, ClanRank::Veteran);
  // A letter that Bo holds on behalf of the clan, to see that being removed from it takes such
  // letters away.
  s.bo.player->Inbox.AddRequestJoinClan(DateTime::UtcNow(), "Cy", "Cy's profile");
  s.ann.Say(Type::KickPlayer, "", "", s.bo.player->PublicProfileID);
  EXPECT_TRUE(s.WaitFor([&] { return s.bo.failures == 1; }));
  EXPECT_TRUE(s.bo.player->ClanID.empty());
  ASSERT_EQ(s.bo.player->Inbox.entries.size(), 1u) << "the clan's letters are gone";
  EXPECT_EQ(s.bo.player->Inbox.entries[0].EntryType, InboxEntryType::KickNotification);
  s.ann.Say(Type::InvitePlayer, "", "", s.bo.player->PublicProfileID);
  EXPECT_TRUE(s.WaitFor([&] { return s.realm.Find(s.bo.player->PublicProfileID)->outdated; })) << "fetches the letter";
}

TEST(ClanChatServer, SharesTheRunesOfAClan) {
  Hall s;
  const Player& bo = *s.bo.player;
  const int rune = RuneId::EmpowerWarriors, price = s.realm.meta.SeasonRule.GetRuneInfo(rune)->Cost.at(0);
  // Together the points are price + 20, so the gift has to draw on both kinds and leaves 20.
  s.ann.player->Season.RunePoints = price - 30, s.ann.player->PlayerProgress.PermanentRunePoints = 50;
  ClanMessage gift;
  gift.messageType = Type::SpendRunePoints;
  gift.RuneId = rune, gift.RunePoints = price;
  s.ann.connector.SendMessage(gift);
  ASSERT_TRUE(s.WaitFor([&] { return s.bo.Last(Type::RuneUpgraded); }));
  EXPECT_EQ(s.ann.player->RunePoints(), 20);
  // Levels count from 0, so this is the first level and not a missing rune. Whether there is one
  // is told by IsRuneUnlocked.
  EXPECT_EQ(bo.GetRuneLevel(rune), 0);
  ASSERT_TRUE(s.bo.Last(Type::PlayerUpdated)) << "the player's record has changed, too";
  EXPECT_EQ(s.bo.Last(Type::PlayerUpdated)->RuneId, rune);
  s.bo.Say(Type::LeaveClan);
  ASSERT_TRUE(s.WaitFor([&] { return bo.ClanID.empty(); }));
  EXPECT_FALSE(bo.IsRuneUnlocked(rune));
  // Answer is called directly, without a connection, with the path already split into its parts.
  s.web.Answer({.method = "GET", .path = {"api", "clans", "joinclan", "owls", "session of Bo"}});
  EXPECT_EQ(bo.ClanID, "owls");
  EXPECT_EQ(bo.GetRuneLevel(rune), 0);
}

TEST(ClanChatServer, AppliesTheOptionsOfAClan) {
  Hall s;
  Clan& clan = s.realm.clans["owls"];
  ClanMessage change;
  change.messageType = Type::ChangeClanOptions;
  change.newClanOptions = ClanOptions{.Description = std::string("We sleep by day"), .InactiveDaysAutoKick = 3};
  s.bo.connector.SendMessage(change);  // not allowed for this member
  s.ann.connector.SendMessage(change);
  ASSERT_TRUE(s.WaitFor([&] { return s.bo.Last(Type::ClanUpdated); }));
  EXPECT_EQ(clan.Description, "We sleep by day");
  s.ann.player->Stats.LastLogin = DateTime::UtcNow();
  s.realm.AccountOf("device of Bo").sessionToken.clear();
  // The limit is 3 days: after 2 days away Bo stays, after 4 he is removed.
  for (const int days : {2, 4}) {
    s.bo.player->Stats.LastLogin = DateTime::UtcNow() - TimeSpan::Days(days);
    s.chat.RemoveAbsentMembers();
    EXPECT_EQ(s.bo.player->ClanID.empty(), days > 3);
  }
  EXPECT_EQ(clan.MemberCount(), 1);
  change.newClanOptions.Recruitment = ClanRecruitmentType(77);
  s.ann.connector.SendMessage(change);
  EXPECT_TRUE(s.WaitFor([&] { return s.ann.failures == 1; })) << "invalid options";
}

TEST(ClanChatServer, RefusesMembersWithoutASession) {
  Hall s;
  Member eve(s.engine, s.realm, "Eve", ClanRank::Member);
  // The connection was started with the former token, and the server sees it only in the rounds
  // that follow.
  s.realm.AccountOf("device of Eve").sessionToken = "a newer one";
  EXPECT_TRUE(s.WaitFor([&] { return eve.connector.Process(), eve.failures == 1; }));
  EXPECT_TRUE(eve.received.empty());
}

}  // namespace
