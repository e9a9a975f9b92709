// How the session reacts to changes, without requests or screens.
#include "session/session.h"

#include "catalogue/cards.h"
#include "core/format.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/engine/stage.h"

namespace {

using Events = std::vector<std::string>;

// Turns the session's signals into a list of words, so a test can compare both what was raised and
// in which order. The events are declared before the subscriptions because members are destroyed
// in reverse order: the callbacks, which write to the list, are gone before it is.
struct RecordedSession : Session {
  RecordedSession(Engine& engine, Preferences& store) : Session(engine, store, "") {}
  using Session::TakeRuneUpgrade;
  Events events;
  Subscription changes = changed.Subscribe([this] { events.push_back("changed"); });
  // Looks at the clan at the moment of the signal, so "no clan" also shows that the old clan was
  // already dropped when listeners were told.
  Subscription clans = clanChanged.Subscribe([this] { events.push_back(playerClan ? "clan" : "no clan"); });
  Subscription points = runePointsDonated.Subscribe([this](int) { events.push_back("points"); });
  Subscription clanMessages = clanMessageArrived.Subscribe([this](const ClanMessage&) { events.push_back("notice"); });
};

// The session is handed a reference to the store, so the store has to be declared first and
// outlive it.
struct SessionStage : Stage {
  Preferences store{""};
  RecordedSession session{engine, store};
};

// The cases run on one session and build on each other. Clan "a" is kept by the first two, the
// record with "b" drops it, and the empty id is again reported as a change of clan.
TEST(Session, KeepsTheClanOnlyWhileThePlayerIsInIt) {
  SessionStage s;
  // Makes a new record on each call, so "the same clan" must be recognised by its id and not by
  // the player object.
  const auto in = [](const char* clan) {
    auto player = std::make_shared<Player>();
    player->ClanID = std::string(clan);
    return player;
  };
  s.session.GotRemotePlayer(in("a"));
  s.session.playerClan = std::make_shared<Clan>();
  s.session.playerClan->id = "a";
  const struct {
    const char* what;
    std::shared_ptr<Player> record;
    Events events;
  } cases[] = {{"nothing", nullptr, {}},
               {"the same clan", in("a"), {"changed"}},
               {"another one", in("b"), {"no clan", "changed"}},
               {"none", in(""), {"no clan", "changed"}}};
  for (const auto& c : cases) {
    // Drops what the setup or the previous case recorded, so that a null record can be seen to
    // raise nothing.
    s.session.events.clear();
    s.session.RefreshRemotePlayer(c.record);
    EXPECT_EQ(s.session.events, c.events) << c.what;
  }
}

// The notice waits for both records it refers to, in either order.
TEST(Session, AnnouncesARuneUpgradeOnceItIsVisible) {
  // The second call passes the complement of the first, so neither call reports both records at
  // once. The session has to remember the first half until the second arrives.
  for (const bool playerFirst : {true, false}) {
    SessionStage s;
    s.session.TakeRuneUpgrade({.RuneId = 6});
    s.session.RuneUpgradeUpdateReceived(6, playerFirst, !playerFirst);
    EXPECT_EQ(s.session.events, Events{});
    s.session.RuneUpgradeUpdateReceived(6, !playerFirst, playerFirst);
    // The points are announced before the notice, and each just once.
    EXPECT_EQ(s.session.events, (Events{"points", "notice"}));
  }
}

// Newer messages have lower ids. Older messages arrive newest first.
TEST(ClanTalk, KeepsMessagesInOrder) {
  // The numeric id becomes text, as the history receives it. The earlier flag marks messages that
  // are older than those already held.
  const auto message = [](int id, bool earlier = false, ClanMessageType type = ClanMessageType::Chat) {
    return ClanMessage{.id = std::to_string(id), .messageType = type, .isHistoricalMessage = earlier};
  };
  ClanMessageHistory history;
  // Sums up the history as its size, its oldest id (front) and its newest id (back).
  const auto ends = [&] {
    const auto& all = history.GetMessageHistory();
    return Format("{0}: {1} to {2}", all.size(), all.front().id, all.back().id);
  };
  // A heartbeat is not kept. The count of 20 below would be 21 if it were.
  EXPECT_FALSE(history.AddMessage(message(0, false, ClanMessageType::HeartBeat)));
  // Each of these is older than the one before and goes to the front, so 500, the first to arrive,
  // ends up at the back.
  for (int id = 500; id < 520; ++id) EXPECT_TRUE(history.AddMessage(message(id, true)));
  EXPECT_EQ(ends(), "20: 519 to 500");
  // New messages go to the back: ids 499 down to 301 are 199 messages, which makes 219 with the 20
  // earlier ones.
  for (int id = 499; id > 300; --id) history.AddMessage(message(id));
  EXPECT_EQ(ends(), "219: 519 to 301");
  // A known id replaces the stored message in place. The result is false because nothing was
  // added, yet the new total shows up at index 0, where 519 is.
  ClanMessage update = message(519, false, ClanMessageType::DonationRequest);
  update.TotalDonated = 3;
  EXPECT_FALSE(history.AddMessage(update));
  EXPECT_EQ(history.GetMessageHistory()[0].TotalDonated, 3);
  EXPECT_FALSE(history.AddMessage(message(600, false, ClanMessageType::DonationRequest)));  // unknown, and too old
  EXPECT_EQ(ends(), "219: 519 to 301");
}

// The cases share one session, so the numbers of kept messages and open offers are running totals.
TEST(ClanTalk, AnnouncesOnlyNewMessages) {
  SessionStage s;
  auto player = std::make_shared<Player>();
  // The session compares this id with an offer's initiating player to tell the player's own offers
  // from others.
  player->PublicProfileID = "ann";
  s.session.GotRemotePlayer(player);
  // Creating and cancelling are linked by the target id. The message's own id stays unset, and
  // offers do not enter the history: the count stays at 3 through all four.
  const auto offer = [](const char* id, const char* header, const char* from) {
    return ClanMessage{.messageType = ClanMessageType::JoinFriendlyBattle,
                       .InitiatingPlayer = std::string(from),
                       .MessageHeader = std::string(header),
                       .targetClanMessageId = std::string(id)};
  };
  // Set by hand as if the player had made an offer. Cancelling bo's offer must leave it set; only
  // ann's cancellation clears it.
  s.session.waitingForFriendlyBattle = true;
  const struct {
    const char* what;
    ClanMessage message;
    Events events;
    size_t kept, offers;
    bool waits;
  } cases[] = {
      {"an older message", {.id = "1", .isHistoricalMessage = true}, {}, 1, 0, true},
      {"an older rune upgrade",
       {.id = "2", .messageType = ClanMessageType::RuneUpgraded, .isHistoricalMessage = true},
       {},
       2,
       0,
       true},
      {"a new message", {.id = "3"}, {"notice"}, 3, 0, true},
      {"an update of it", {.id = "3"}, {}, 3, 0, true},
      {"an offer", offer("b", "create", "bo"), {"notice"}, 3, 1, true},
      {"the player's own offer", offer("a", "create", "ann"), {"notice"}, 3, 2, true},
      {"the other one is cancelled", offer("b", "cancel", "bo"), {}, 3, 1, true},
      {"the player's own is cancelled", offer("a", "cancel", "ann"), {}, 3, 0, false},
  };
  for (const auto& c : cases) {
    s.session.events.clear();
    s.session.ReceiveClanMessage(c.message);
    EXPECT_EQ(s.session.events, c.events) << c.what;
    EXPECT_EQ(s.session.clanTalk.GetMessageHistory().size(), c.kept) << c.what;
    EXPECT_EQ(s.session.friendlyOffers.size(), c.offers) << c.what;
    EXPECT_EQ(s.session.waitingForFriendlyBattle, c.waits) << c.what;
  }
  // The last case left this false, so it must be set again for the next check to prove anything.
  s.session.waitingForFriendlyBattle = true;
  s.session.ForgetClanTalk();
  EXPECT_FALSE(s.session.waitingForFriendlyBattle) << "in vain, once the line is down";
}

TEST(Session, UsesTheServersClock) {
  SessionStage s;
  // A fixed date that the machine's own clock is unlikely to show, so a session that ignored the
  // server's time would miss the tolerance by far.
  const DateTime then(2031, 5, 1, 12, 0, 0, DateTime::Zone::Utc);
  s.session.SetServerTime(then);
  s.Run(2);
  EXPECT_NEAR((s.session.ClientTimeUTC() - then).TotalSeconds(), 2, 0.01);
}

// Once, and only if they were released since the player's last visit.
TEST(Session, AnnouncesNewCards) {
  // The release dates lie before the last visit, between it and now, and after now. Only the
  // middle one is to be announced.
  const DateTime now = DateTime::UtcNow(), lastVisit = now - TimeSpan::Days(2);
  const struct {
    const char* what;
    DateTime released;
    int announced;
  } cases[] = {{"an old one", now - TimeSpan::Days(3), 0},
               {"a new one", now - TimeSpan::Days(1), 1},
               {"one to come", now + TimeSpan::Days(1), 0}};
  for (const auto& c : cases) {
    SessionStage s;
    auto player = std::make_shared<Player>();
    // Both dates are the same, so the result does not depend on which of them the check takes as
    // the last visit.
    player->Stats.FirstLogin = player->Stats.NextToLastLogin = lastVisit;
    s.session.GotRemotePlayer(player);
    auto rules = std::make_shared<MetaRuleset>();
    rules->Cards = std::vector{MetaCardRule{.CardId = CardId::Archer, .CardType = CardType::Troop}};
    rules->Cards[0].ReleaseDate = c.released;
    s.session.metaRuleset = rules;
    int announced = 0;
    const Subscription cards = s.session.cardReleased.Subscribe([&](int card) { announced += card == CardId::Archer; });
    // The second visit must add nothing, so a new card gives 1 and not 2.
    for (int visit = 0; visit < 2; ++visit) s.session.CheckForNewCards();
    EXPECT_EQ(announced, c.announced) << c.what;
  }
}

}  // namespace
