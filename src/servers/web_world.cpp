// Information shared by all players: boards, challenges, the card of the day, news.
#include <algorithm>

#include "core/assets.h"
#include "core/files.h"
#include "replies/player_payloads.h"
#include "servers/chests.h"
#include "servers/web_endpoint.h"

namespace {

using Call = WebCallToServer;

// Keeps the order of the rows, so a board must arrive already sorted.
std::string ListOf(const std::vector<Json>& rows) {
  Json all = Json::List();
  for (const Json& row : rows) all.Add(row);
  return all.Write();
}

// The flag of Board chooses between players (false) and clans (true). The arguments in the path
// are not used.
std::string Players(Call& call) { return ListOf(call.realm.Board(false)); }
std::string Clans(Call& call) { return ListOf(call.realm.Board(true)); }
std::string LastSeasonPlayers(Call& call) { return ListOf(call.realm.calendar.lastPlayers); }
std::string LastSeasonClans(Call& call) { return ListOf(call.realm.calendar.lastClans); }

// People the player knows: other real players, and the clan.
std::string AmongFriends(Call& call, std::vector<Json> rows) {
  // Rows without an account are dropped first, which is why the loop below can use the result of
  // Find without a check. Bots stay only if they share the player's clan; the test for an empty
  // ClanID keeps a player without a clan from matching all bots without one.
  std::erase_if(rows, [&](const Json& row) {
    const Account* other = call.realm.Find(row["PublicProfileID"].Text());
    return !other || (other->bot && (other->player->ClanID.empty() || other->player->ClanID != call.player().ClanID));
  });
  const auto friends = call.JsonField<std::vector<std::string>>("friends");
  // The client sends the ids of its friends without a prefix, while accounts store them with "FB":
  // friend "123" matches "FB123". Only matching rows get a FacebookID.
  for (Json& row : rows)
    for (const std::string& id : friends)
      if (call.realm.Find(row["PublicProfileID"].Text())->socialIds.contains("FB" + id)) row.Set("FacebookID", id);
  return ListOf(rows);
}
std::string Friends(Call& call) { return AmongFriends(call, call.realm.Board(false)); }
// The rows are passed by value, so filtering them leaves the calendar's own list whole for other
// players.
std::string LastSeasonFriends(Call& call) { return AmongFriends(call, call.realm.calendar.lastPlayers); }

std::string SeasonStatistics(Call& call) {
  StatTranslationPayload answer;
  answer.Stats = call.account->lastSeason;
  return WriteJson(answer);
}

// ---- Challenges

std::string JoinChallenge(Call& call) {
  JoinChallengePayload answer;
  Player& player = call.player();
  const ChallengeRule* rule = call.realm.challenges.FindChallenge(call.arguments[0]);
  const DateTime now = DateTime::UtcNow();
  if (!rule) throw Declined("ChallengeEnded");
  answer.Player = call.account->player;
  // Comes before the check of the dates, so a player who is already in a challenge can call this
  // again after its end and still succeed without a second fee. If the player's old challenge is
  // no longer in the rules, it doesn't stand in the way of a new one.
  if (call.realm.challenges.FindChallenge(player.ChallengeState.id)) {  // one at a time, and each is paid for once
    answer.Succeeded = player.ChallengeState.id == rule->Id;
    if (!answer.Succeeded) answer.ErrorMessage = "ChallengeInProgressErr";
    return WriteJson(answer);
  }
  if (now >= rule->EndDate) throw Declined("ChallengeEnded");
  if (now < rule->StartDate || player.PlayerProgress.Level < call.realm.challenges.MinPlayerLevel) throw Declined();
  // A reference into the history, where a first entry starts at 0. It goes up only after the fee
  // is paid, so a failed attempt doesn't use up the free entry.
  int& entries = player.ChallengeHistory.ChallengeEntryCount[rule->Id];
  // With a fee of 10 and a free first entry, the first costs 0 and each later one 10. A fee of 0
  // passes the next check even with an empty purse.
  answer.EntryFee = rule->FirstEntryFree && entries == 0 ? 0 : rule->GemEntryFee;
  answer.Succeeded = player.PlayerProgress.Gems >= answer.EntryFee;
  if (answer.Succeeded) {
    player.PlayerProgress.Gems -= answer.EntryFee;
    ++entries;
    // Replaces the whole state, so wins from an earlier challenge don't carry over.
    player.ChallengeState = {.id = rule->Id};
  } else {
    answer.ErrorMessage = "NotEnoughGems";
  }
  return WriteJson(answer);
}

// Players who give up after a win keep what it has added to the chest.
std::string LeaveChallenge(Call& call) {
  // Without a win the state is cleared, and the player can join again at once. Otherwise it is
  // only marked complete and stays until OpenChallengeChest has paid it out.
  ChallengeState& state = call.player().ChallengeState;
  if (state.Wins == 0 && !state.Complete)
    state = {};
  else
    state.Complete = true;
  LeaveChallengePayload answer;
  answer.Succeeded = true;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

std::string OpenChallengeChest(Call& call) {
  // A copy, so the wins used for the chest don't depend on the player's record, which is changed
  // below.
  const ChallengeState state = call.player().ChallengeState;
  const ChallengeRule* rule = call.realm.challenges.FindChallenge(state.id);
  if (!rule) throw Declined("ChallengeEnded");
  // The chest can't be opened while the challenge is still running for this player.
  if (!rule->IsOver(state)) throw Declined("ChallengeChanged");
  ChestOpenPayload answer;
  answer.ChestId = rule->ChestContents.ChestId;
  answer.Reward =
      FillChest(call.realm, rule->ChestOf(state), state.Wins, call.player().PlayerProgress.Tier, call.player());
  answer.Succeeded = true;
  // Cleared only after the chest is filled, so a refusal on the way leaves the claim in place.
  // Afterwards the same wins can't be paid out again.
  call.player().ChallengeState = {};
  answer.Player = call.account->player;
  return WriteJson(answer);
}

// ---- The card of the day, and news

std::string CardOfTheDay(Call& call) {
  // The order of the candidates matters to the client, since Vote takes a position in this list.
  const Calendar& calendar = call.realm.calendar;
  CardOfTheDayPayload answer;
  answer.CardOfTheDay = calendar.cardOfTheDay;
  answer.CardsToVoteForTomorrow.assign(calendar.candidates.begin(), calendar.candidates.end());
  answer.TimeStamp = DateTime::UtcNow();
  return WriteJson(answer);
}

std::string Vote(Call& call) {
  // A position among the candidates, not a card's id: with three candidates, 0 to 2 are valid.
  const int card = call.Number(0);
  if (card < 0 || card >= int(call.realm.calendar.candidates.size())) throw Refused(400, "no such card");
  // There is one vote per player, so voting again replaces the earlier choice.
  call.realm.calendar.votes[call.player().PublicProfileID] = card;
  return "OK";
}

// Builds one news item with a record for each language. The image is repeated in each of them, and
// left out if none is given.
Json Item(DateTime date, const std::vector<std::array<std::string, 3>>& texts, const std::string& image = "") {
  Json item = Json::Record(), languages = Json::List();
  item.Set("date", date.Write());
  for (const auto& [language, headline, text] : texts) {
    Json words = Json::Record();
    words.Set("language", language), words.Set("headline", headline), words.Set("text", text);
    if (!image.empty()) words.Set("image", image);
    languages.Add(words);
  }
  item.Set("languages", languages);
  return item;
}

std::string News(Call& call) {
  Json news = Json::List(), document = Json::Record();
  const Calendar& calendar = call.realm.calendar;
  const std::string level = std::to_string(call.realm.battle.MatchRuleset.CardOfTheDayMinPlayerDisplayLevel);
  // The season's item appears only in realms that have seasons.
  if (calendar.seasonDays > 0)
    news.Add(Item(calendar.seasonBegan,
                  {{"en", "A new season", "Points and runes start afresh. Who will come out on top this time?"},
                   {"de", "Eine neue Saison", "Punkte und Runen fangen von vorn an. Wer steht diesmal ganz oben?"}},
                  call.server.Settings().APIUrl + "news/season.jpg"));
  // Players see a mark at news with a later date, so this doesn't get a new one each day.
  news.Add(Item(
      calendar.seasonDays > 0 ? calendar.seasonBegan : calendar.day,
      {{"en", "The card of the day",
        "From level " + level + ", one card a day fights two levels higher. Vote for tomorrow's after a battle!"},
       {"de", "Die Karte des Tages",
        "Ab Stufe " + level + " kämpft täglich eine Karte zwei Stufen stärker. Wähle die nächste nach einem Kampf!"}}));
  document.Set("news", news);
  return document.Write();
}

// Returns the bytes of the file as the body. The link in News leads here, since the "api" in front
// of it is skipped when paths are matched.
std::string SeasonPicture(Call&) {
  if (const auto bytes = ReadFile(AssetPath("news/season.jpg"))) return *bytes;
  throw Refused(404, "no such picture");
}

}  // namespace

// The boards by region and country give the same list as the one for everyone; the word at "*" is
// ignored.
const std::vector<WebEndpoint> WorldEndpoints{
    {"GET", "news.json", News},
    {"GET", "news/season.jpg", SeasonPicture},
    {"GET", "leaderboards/0/*/*", Players},
    {"GET", "leaderboards/1/*/*", Clans},
    {"POST", "leaderboards/friends/$", Friends},
    {"GET", "leaderboards/lastseason", LastSeasonPlayers},
    {"GET", "leaderboards/lastseasonclan", LastSeasonClans},
    {"GET", "leaderboards/lastseasonregion/*", LastSeasonPlayers},
    {"GET", "leaderboards/lastseasoncountry/*", LastSeasonPlayers},
    {"GET", "leaderboards/lastseasonfriend/$", LastSeasonFriends},
    {"GET", "player/$/getseasonstats", SeasonStatistics},
    {"GET", "player/$/checkchallenges",
     [](Call& call) {
       // The client fetches its record here after a ping has told it to, so both flags are
       // lowered. Otherwise each further ping would ask for it again.
       call.account->outdated = call.account->missedSeasonEnd = false;
       return call.PlayerRecord();
     }},
    {"GET", "player/$/joinchallenge/*", JoinChallenge},
    {"GET", "player/$/leavechallenge", LeaveChallenge},
    {"GET", "player/$/openchallengechest", OpenChallengeChest},
    {"GET", "getcardoftheday", CardOfTheDay},
    {"GET", "cardoftheday/$/*", Vote},
    {"GET", "player/$/processactionqueue",
     [](Call& call) {
       // No action is carried out: the reply only holds the player's current record.
       ProcessActionQueuePayload answer;
       answer.Player = call.account->player;
       return WriteJson(answer);
     }},
};
