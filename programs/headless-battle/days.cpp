#include "days.h"

#include <algorithm>
#include <cstdio>
#include <string>

#include "battle/session/game_replayer.h"
#include "core/format.h"
#include "core/split.h"
#include "core/standing_clock.h"
#include "engine/object/engine.h"
#include "replies/session_payloads.h"
#include "servers/days.h"
#include "servers/matches.h"
#include "servers/townsfolk.h"
#include "servers/web_server.h"
#include "shared_data/json.h"
#include "shared_data/rules/constants.h"

namespace {

constexpr int VisitHours[] = {8, 13, 20};  // hours of the day at which the player plays
constexpr int MinutesPerBattle = 5;        // including matchmaking and a look at the cards

class Life {
 public:
  Life(Strategy strategy, uint32_t seed) : strategy(strategy) {
    realm.random = ThreadSafeRandom::GetRandom() = Random(seed);
    realm.relayToken = [](auto&, auto&, const std::string& guid) { return guid; };
    StartSeasons(realm, realm.seasonDays);
    Populate(realm);
  }

  void Live(int day, int battles) {
    today = {};
    const DateTime morning = begin + TimeSpan::Days(day);
    const int visits = int(std::size(VisitHours));
    for (int visit = 0; visit < visits; ++visit) {
      MoveClockTo(morning + TimeSpan::Hours(VisitHours[visit]));
      if (visit == 0 && day > 0) RestorePoints(realm);
      LogIn();
      TakeGifts();
      LookAfterCards();
      for (int i = battles * visit / visits; i < battles * (visit + 1) / visits; ++i) {
        Fight();
        MoveClockTo(DateTime::UtcNow() + TimeSpan::Minutes(MinutesPerBattle));
        LookAfterCards();
      }
      if (visit + 1 == visits) OpenChampionChest();
    }
    Print(day);
  }

 private:
  struct Day {
    int battles = 0, wins = 0, chests = 0, upgrades = 0, gifts = 0;
  };

  Player& Self() { return *account->player; }

  void MoveClockTo(DateTime time) {
    standingClock = time;
    web.Process();
  }

  // Calls the server like a client. Returns false if the request is refused.
  bool Ask(const std::string& call, std::vector<std::pair<std::string, std::string>> form = {}) {
    HttpServer::Request request{.method = form.empty() ? "GET" : "POST", .target = call, .form = std::move(form)};
    for (const std::string_view part : Split(call, '/'))
      request.path.push_back(part == "$" ? token : std::string(part));
    reply = web.Answer(request);
    return reply.status == 200;
  }

  void LogIn() {
    Ask("authenticate",
        {{"deviceID", "here"}, {"platform", "x"}, {"build", "x"}, {"language", "en"}, {"buildRegion", "global"}});
    Read<LoginPayload> login{std::string_view(reply.body)};
    if (!login || !login->Player) throw std::runtime_error("login failed: " + reply.body);
    token = login->sessionToken;
    account = realm.Find(login->Player->PublicProfileID);
  }

  void TakeGifts() {
    while (!Self().Inbox.entries.empty() && Ask("player/$/removeinboxmessage/" + Self().Inbox.entries[0].id))
      ++today.gifts;
    Ask("fetchstorecontents/$");
    const StoreContents& store = Self().StoreContents;
    for (size_t slot = 0; slot < store.DailyDeals.size(); ++slot)
      if (const DailyDeal& deal = store.DailyDeals[slot]; deal.Price == 0 && !deal.Locked && !deal.Purchased)
        today.gifts += Ask(Format("purchasedailydeal/$/{0}/False/{1}", slot, store.RotationCount));
  }

  // Opens all chests that are ready, starts the fastest of the others, and upgrades all affordable cards, beginning
  // with the deck.
  void LookAfterCards() {
    Ask("player/$/processfreechests");
    while (Self().FreeChestCount > 0 && Ask("player/$/openfreechest")) Opened();
    const auto& slots = Self().PlayerProgress.CurrentChests;
    const auto left = [&](size_t slot) { return slots[slot]->TimeToOpen(realm.meta, Self(), DateTime::UtcNow()); };
    size_t quickest = slots.size();
    bool unlocking = false;
    for (size_t slot = 0; slot < slots.size(); ++slot) {
      if (slots[slot] && slots[slot]->IsUnlocked(realm.meta, Self(), DateTime::UtcNow()) &&
          Ask(Format("player/$/openchest/{0}/False", slot)))
        Opened();
      if (!slots[slot]) continue;
      unlocking |= slots[slot]->IsUnlocking;
      if (quickest == slots.size() || left(slot) < left(quickest)) quickest = slot;
    }
    if (!unlocking && quickest < slots.size()) Ask(Format("player/$/startunlockchest/{0}", quickest));

    std::vector<int> cards;
    const Deck& deck = Self().Decks[size_t(Self().CurrentDeck)];
    for (const auto* part : {&deck.TroopCards, &deck.SpellCards}) cards.insert(cards.end(), part->begin(), part->end());
    for (const Card& card : Self().PlayerProgress.Cards) cards.push_back(card.CardId);
    for (const int id : cards)
      while (Upgrade(id)) ++today.upgrades;
  }

  bool Upgrade(int id) {
    const Card* card = Self().GetCardById(id);
    const int level = card->Level;
    return card->CanUpgrade(realm.meta) &&
           Self().PlayerProgress.Gold >= realm.meta.GetNextCardUpgradeCost(id, level + 1) &&
           Ask(Format("player/$/levelupcard/{0}/False", id)) && card->Level > level;
  }

  void OpenChampionChest() {
    Ask("player/$/processchampionchests");
    if (Self().ChampionChestCount > 0 && Self().ChampionChestRarityBump > 0 && Ask("player/$/openchampionchest"))
      Opened();
  }

  void Opened() {
    ++today.chests;
    if (const size_t drafts = Self().PendingDraftRewards.size())  // always chooses the first of two cards
      Ask("player/$/draftselection", {{"draftChoices", WriteJson(std::vector(drafts, std::vector<int>{0, 0, 0, 0}))}});
  }

  void Fight() {
    if (!Ask("player/$/joinbattle/0")) throw std::runtime_error("no battle was found: " + reply.body);
    const std::string guid = account->matchGUID;
    Account* opponent = FindOpponent(realm, *account);
    Match& match = realm.matches.at(guid);
    match.players.push_back(opponent);
    battle::BattleLog log = BeginBattle(realm, guid);
    log.header.boostedCard = BoostedCardOf(realm, match);
    log.gameSeed = uint32_t(realm.random.Bits());
    battle::GameReplayer game;
    game.makeBots[0] = [&](auto& context, auto& forwarder, Random random) {
      return MakeBot(strategy, context, forwarder, random);
    };
    game.PlayBotVsBotGame(log, realm.battle, log.gameSeed);
    log.Complete(game.lastSimulationFrame, game.completionInfo);
    SettleBattle(realm, guid, std::move(log));
    Ask("player/$/getmatchreward/ranked/" + guid);
    ++today.battles, today.wins += match.rewards.at(Self().PublicProfileID).PlayerWon;
    realm.matches.erase(guid);
  }

  void Print(int day) {
    const PlayerProgress& progress = Self().PlayerProgress;
    if (day == 0) std::printf("day battles wins tier points level   gold   gems chests upgrades gifts\n");
    std::printf("%3d %7d %4d %4d %6d %5d %6d %6d %6d %8d %5d\n", day + 1, today.battles, today.wins,
                Self().DisplayTier(), progress.VictoryPoints, Self().DisplayLevel(), progress.Gold, progress.Gems,
                today.chests, today.upgrades, today.gifts);
    std::fflush(stdout);
  }

  const Strategy strategy;
  const DateTime begin = DateTime::UtcNow().Date() + TimeSpan::Days(1);
  Engine engine;
  RealmState realm;
  WebServer web{engine, realm};
  Account* account = nullptr;
  std::string token;
  HttpServer::Reply reply;
  Day today;
};

}  // namespace

void LiveDays(Strategy strategy, int days, int battlesADay, uint32_t seed) {
  Life life(strategy, seed);
  for (int day = 0; day < days; ++day) life.Live(day, battlesADay);
}
