/*
 * Plays an account through a number of days against a server in the same process, and prints one
 * line of progress per day. Requests go through Ask as from a client, while the player's state is
 * read straight from the account in the realm. Time stands still except where MoveClockTo sets it,
 * so days pass as fast as they can be computed. Each visit has to begin with LogIn, which sets the
 * token and the account that all the other steps use.
 */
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
#include "servers/clan_chat_server.h"
#include "servers/days.h"
#include "servers/matches.h"
#include "servers/townsfolk.h"
#include "servers/web_server.h"
#include "shared_data/json.h"
#include "shared_data/rules/constants.h"

namespace {

// Has to rise, as the clock is set to each hour in turn. Between 8 and 13 o'clock there is room
// for 60 battles of 5 minutes; with more in that visit, the next one would set the clock back.
constexpr int VisitHours[] = {8, 13, 20};  // hours of the day at which the player plays
constexpr int MinutesPerBattle = 5;        // including matchmaking and a look at the cards

class Life {
 public:
  Life(Strategy strategy, uint32_t seed) : strategy(strategy) {
    // Seeds both generators before the seasons start and the realm is populated, since these may
    // already draw from them.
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
      LookAfterClan();
      LookAfterRunes();
      // Splits the battles evenly without losing any to rounding: 10 battles in 3 visits are 3, 3
      // and 4.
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
    int battles = 0, wins = 0, chests = 0, upgrades = 0, gifts = 0, clanChest = 0;
  };

  Player& Self() { return *account->player; }

  void MoveClockTo(DateTime time) {
    // The clock is set first, so that the server does its work for the new time.
    standingClock = time;
    web.Process();
  }

  // Calls the server like a client. Returns false if the request is refused.
  bool Ask(const std::string& call, std::vector<std::pair<std::string, std::string>> form = {}) {
    HttpServer::Request request{.method = form.empty() ? "GET" : "POST", .target = call, .form = std::move(form)};
    // A part that is just "$" stands for the session token, so "player/$/openfreechest" becomes
    // three parts with the token in the middle. The reply is kept for callers that need its text.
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
    // Takes the first message until none is left. A refused request ends the loop too, as the same
    // message would otherwise be tried forever.
    while (!Self().Inbox.entries.empty() && Ask("player/$/removeinboxmessage/" + Self().Inbox.entries[0].id))
      ++today.gifts;
    // Fetched first, so that the deals read below are those of the current time.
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
      // Looks at the slot again, because the request above may have emptied it, and left needs a
      // chest there.
      if (!slots[slot]) continue;
      unlocking |= slots[slot]->IsUnlocking;
      if (quickest == slots.size() || left(slot) < left(quickest)) quickest = slot;
    }
    if (!unlocking && quickest < slots.size()) Ask(Format("player/$/startunlockchest/{0}", quickest));

    // Collects the ids before anything is upgraded, so the loop does not depend on lists that
    // requests may change. Cards of the deck come first and get the gold first; their second
    // appearance does no harm, as Upgrade then returns false.
    std::vector<int> cards;
    const Deck& deck = Self().Decks[size_t(Self().CurrentDeck)];
    for (const auto* part : {&deck.TroopCards, &deck.SpellCards}) cards.insert(cards.end(), part->begin(), part->end());
    for (const Card& card : Self().PlayerProgress.Cards) cards.push_back(card.CardId);
    for (const int id : cards)
      while (Upgrade(id)) ++today.upgrades;
  }

  bool Upgrade(int id) {
    const Card* card = Self().GetCardById(id);
    // Kept to compare with afterwards: only a higher level counts as success, so the caller's loop
    // cannot go on without progress. This relies on the request changing the same card object.
    const int level = card->Level;
    return card->CanUpgrade(realm.meta) &&
           Self().PlayerProgress.Gold >= realm.meta.GetNextCardUpgradeCost(id, level + 1) &&
           Ask(Format("player/$/levelupcard/{0}/False", id)) && card->Level > level;
  }

  // Joins the first clan, gives a member some cards, and opens the clan's chest.
  void LookAfterClan() {
    constexpr int Given = 4;
    if (Self().ClanID.empty()) Ask("clans/joinclan/" + realm.clans.begin()->first + "/$");
    const Clan& clan = realm.clans.at(Self().ClanID);
    GiveRunePoints(realm, [&](Account& giver, const ClanMessage& gift) { chat.Act(giver, gift); });
    // The clan must have a bot among its members, as the result is used without a check.
    const auto member = std::ranges::find_if(clan.Members, [&](const auto& one) { return realm.Find(one.first)->bot; });
    const int spare = std::ranges::max(Self().PlayerProgress.Cards, {}, &Card::Quantity).CardId;
    // Writes the bot's wish straight into the realm and then answers it through the server like a
    // client. Using the same key each time replaces the wish of the last visit, so the full number
    // can be given again.
    realm.donationRequests["wish"] = {.InitiatingPlayer = member->first, .CardRequest = spare, .TotalAllowed = Given};
    Ask(Format("player/$/donatecards/wish/{0}", Given));
    const ClanRuleset& rules = realm.meta.clanRuleset;
    // The chest is opened once per period, and only by a player who joined the clan before that
    // period began.
    if (!clan.IsClanChestReady(rules, DateTime::UtcNow()) ||
        Self().LastClanChestOpenPeriod >= clan.ChestNextResetTime ||
        Self().ClanJoinDate >= clan.CurrentChestPeriodStartTime() || !Ask("player/$/openclanchest"))
      return;
    // Adds 1 so that 0 in the table can mean that no clan chest was opened that day.
    today.clanChest = clan.ClanChestLevel(rules) + 1;
    Opened();
  }

  // Raises all runes to level 2 before going further, the cheapest first, and collects the awards.
  void LookAfterRunes() {
    // Sorted by the first value, then by price: a rune below level 2 for 300 points comes before
    // one at level 2 for 100. The list is made anew after each upgrade, as level and price have
    // changed. If the first entry is too dear the loop ends, and the points are saved for it.
    std::vector<std::tuple<bool, int, int>> next;  // upgrades: later, price, rune
    do {
      next.clear();
      for (const SeasonRuneInfo& rune : realm.meta.SeasonRule.RuneInfo)
        if (const size_t level = size_t(Self().GetRuneDisplayLevel(rune.RuneId));
            rune.Rank != RuneRank::Clan && level < rune.Cost.size() && Self().IsRuneRankUnlocked(realm.meta, rune.Rank))
          next.emplace_back(level >= 2, rune.Cost[level], rune.RuneId);
      std::ranges::sort(next);
    } while (!next.empty() && std::get<1>(next[0]) <= Self().RunePoints() &&
             Ask(Format("upgraderune/$/{0}", std::get<2>(next[0]))));
    for (int rank = 0; rank <= int(RuneRank::RankThree); ++rank)
      if (Self().IsRuneRankAwardAvailable(realm.meta, RuneRank(rank)))
        Ask(Format("player/$/collectrunerankaward/{0}", rank));
  }

  void OpenChampionChest() {
    Ask("player/$/processchampionchests");
    if (Self().ChampionChestCount > 0 && Self().ChampionChestRarityBump > 0 && Ask("player/$/openchampionchest"))
      Opened();
  }

  void Opened() {
    ++today.chests;
    // Sends one list of four zeros for each pending draft, so two drafts are answered in one
    // request.
    if (const size_t drafts = Self().PendingDraftRewards.size())  // always chooses the first of two cards
      Ask("player/$/draftselection", {{"draftChoices", WriteJson(std::vector(drafts, std::vector<int>{0, 0, 0, 0}))}});
  }

  void Fight() {
    if (!Ask("player/$/joinbattle/0")) throw std::runtime_error("no battle was found: " + reply.body);
    // A copy, as the id is needed until the match is erased at the end.
    const std::string guid = account->matchGUID;
    Account* opponent = FindOpponent(realm, *account, true);
    Match& match = realm.matches.at(guid);
    match.players.push_back(opponent);
    battle::BattleLog log = BeginBattle(realm, guid);
    log.header.boostedCard = BoostedCardOf(realm, match);
    log.gameSeed = uint32_t(realm.random.Bits());
    battle::GameReplayer game;
    // Side 0 plays with the strategy under test; nothing is changed here for the other side.
    game.makeBots[0] = [&](auto& context, auto& forwarder, Random random) {
      return MakeBot(strategy, context, forwarder, random);
    };
    game.PlayBotVsBotGame(log, realm.battle, log.gameSeed);
    // The last frame and the result are known only after the game, and the log needs both before
    // the battle is settled.
    log.Complete(game.lastSimulationFrame, game.completionInfo);
    SettleBattle(realm, guid, std::move(log));
    Ask("player/$/getmatchreward/ranked/" + guid);
    ++today.battles, today.wins += match.rewards.at(Self().PublicProfileID).PlayerWon;
    // Comes last, because match refers to the entry that is erased here.
    realm.matches.erase(guid);
  }

  void Print(int day) {
    const PlayerProgress& progress = Self().PlayerProgress;
    int ranks = 0, runes = 0;  // open ranks, and levels of all their runes
    for (int rank = 1; rank <= int(RuneRank::RankThree); ++rank)
      ranks += Self().IsRuneRankUnlocked(realm.meta, RuneRank(rank));
    for (const SeasonRuneInfo& rune : realm.meta.SeasonRule.RuneInfo)
      if (rune.Rank != RuneRank::Clan) runes += Self().GetRuneDisplayLevel(rune.RuneId);
    if (day == 0)
      std::printf("day battles wins tier points level   gold   gems chests upgrades gifts ranks runes clan chest\n");
    std::printf("%3d %7d %4d %4d %6d %5d %6d %6d %6d %8d %5d %5d %5d %10d\n", day + 1, today.battles, today.wins,
                Self().DisplayTier(), progress.VictoryPoints, Self().DisplayLevel(), progress.Gold, progress.Gems,
                today.chests, today.upgrades, today.gifts, ranks, runes, today.clanChest);
    std::fflush(stdout);
  }

  const Strategy strategy;
  const DateTime begin = DateTime::UtcNow().Date() + TimeSpan::Days(1);
  // Members are built in this order. The engine and the realm have to stay above the two servers,
  // which are given both of them.
  Engine engine;
  RealmState realm;
  WebServer web{engine, realm};
  ClanChatServer chat{engine, realm};
  Account* account = nullptr;
  std::string token;
  HttpServer::Reply reply;
  Day today;
};

}  // namespace

void LiveDays(Strategy strategy, int days, int battlesADay, uint32_t seed) {
  // One life for all days, so that each day goes on from the progress of the one before.
  Life life(strategy, seed);
  for (int day = 0; day < days; ++day) life.Live(day, battlesADay);
}
