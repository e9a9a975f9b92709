// What the townsfolk say and do in a clan that a player has joined.
#include "servers/clan_life.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "servers/clans.h"
#include "servers/townsfolk.h"
#include "tests/standing_time.h"

namespace {

// Puts a player into a clan of townsfolk and watches what they write. Time moves only when Pass
// moves it, one second per round of ClanLife. Tests act for the player through the chat server,
// let time pass, and read the others' messages from the room's history with Heard. `life` is
// optional so that a test can replace it as a restart would, while realm and chat stay.
struct HallStage {
  HallStage() {
    Populate(realm);
    me.sessionToken = "mine";
    Enter(realm, *me.player, realm.clans.begin()->second, ClanRank::Member);
  }
  void Pass(int seconds) {
    // Renewing `lastCall` each second makes the player seem present all the time.
    for (; seconds > 0; --seconds) time.Pass(1), me.lastCall = SecondsSinceStart(), life->Process();
  }
  std::vector<ClanMessage> Heard(ClanMessageType type) {
    std::vector<ClanMessage> heard;
    for (const ClanMessage& message : chat.rooms[me.player->ClanID].history)
      if (message.messageType == type && message.InitiatingPlayer != me.player->PublicProfileID)
        heard.push_back(message);
    return heard;
  }

  StandingTime time{DateTime(2027, 1, 12)};
  Engine engine;
  RealmState realm;
  ClanChatServer chat{engine, realm};
  std::optional<ClanLife> life{std::in_place, realm, chat};
  Account& me = realm.AccountOf("a");
};

TEST(ClanLife, AnswersOnceAndToThePoint) {
  HallStage s;
  const struct {
    const char* language;
    std::vector<const char*> lines;
    Topic topic;
  } talks[] = {
      {"en", {"Hi all!"}, Topic::Hello},
      {"en",
       {"Hello", "Won five times", "and lost once", "then won again", "What a day", "Who has a Hydra"},
       Topic::Hello},
      {"en", {"Thanks for the cards!"}, Topic::Thanks},
      {"en", {"thx", "gotta go"}, Topic::Bye},
      {"de", {"gn8"}, Topic::Bye},
      {"en", {"What beats a Phantom?"}, Topic::Question},
      {"de", {"Vielen Dank für die Karten"}, Topic::Thanks},
      {"en", {"I see your point"}, Topic::Anything},
      {"en", {"WELCOME, Nadja!"}, Topic::Hello},
      {"de", {"Wie geht das mit den Runen?"}, Topic::Question},
      {"de", {"Tschüss, bis morgen!"}, Topic::Bye},
  };
  std::string latest;
  for (int week = 0; week < 5; ++week)
    for (const auto& talk : talks) {
      s.me.language = talk.language;
      const size_t before = s.Heard(ClanMessageType::Chat).size();
      // Four seconds between lines, so the talk of six lines takes 24 seconds and must still get a
      // single answer.
      for (const char* line : talk.lines)
        s.chat.Act(s.me, {.messageType = ClanMessageType::Chat, .MessageText = {line}}), s.Pass(4);
      s.Pass(60);
      const std::vector<ClanMessage> heard = s.Heard(ClanMessageType::Chat);
      ASSERT_EQ(heard.size(), before + 1) << talk.lines[0];
      const std::string answer = heard.back().MessageText;
      EXPECT_TRUE(std::ranges::count(LinesOn(talk.topic, talk.language == std::string("de")), answer))
          << talk.lines[0] << " " << answer;
      // `latest` lives across talks and weeks, so no answer may be the same as the one just before
      // it, even on another topic.
      EXPECT_NE(std::exchange(latest, answer), answer);
    }
}

// The game is started every ten minutes, and each time the player asks first.
TEST(ClanLife, MembersAskForCardsNowAndThenAndWaitLikePlayers) {
  HallStage s;
  s.me.player->GetCardById(1, true)->Quantity = 1;
  // 48 starts of 600 seconds make eight hours, the time a player has to wait between requests. So
  // each member may ask once at most.
  for (int start = 0; start < 48; ++start) {
    // Lifts the player's own wait, or only the first request would count.
    s.me.player->NextDonationRequestTime = {};
    s.chat.Act(s.me, {.messageType = ClanMessageType::DonationRequest, .CardRequest = 1, .TotalAllowed = 1});
    // Whatever ClanLife remembered by itself is gone now; the pauses must follow from realm and
    // chat.
    s.life.emplace(s.realm, s.chat), s.Pass(600);
  }
  const std::vector<ClanMessage> requests = s.Heard(ClanMessageType::DonationRequest);
  EXPECT_GT(requests.size(), 5u);
  std::set<std::string> members;
  DateTime latest;
  for (const ClanMessage& request : requests) {
    EXPECT_TRUE(members.insert(request.InitiatingPlayer).second) << "a player would have to wait for eight hours";
    EXPECT_GE((request.Date - std::exchange(latest, request.Date)).TotalMinutes(), 30);
  }
}

}  // namespace
