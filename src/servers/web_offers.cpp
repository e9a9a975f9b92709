// The special offers and their schedule. Weeks are counted from each player's first day, so that nobody waits long for
// the first offer.
#include <algorithm>

#include "catalogue/cards.h"
#include "core/assets.h"
#include "core/files.h"
#include "replies/store_payloads.h"
#include "servers/chests.h"
#include "servers/web_endpoint.h"

namespace {

using Call = WebCallToServer;
using Payment = CurrentOffer::OfferPurchaseType;
using Promo = CurrentOffer::PromoMode;

// A track holds one offer at a time. The name together with the number of the week identifies a
// single run of the offer.
struct OfferPlan {
  const char *name, *track;  // the name also selects the picture
  Payment type;
  int price;
  Promo promo;
  const char* link;           // the button's text, and the page that it opens
  int level, firstDay, days;  // the lowest level of its players, and the days of their week
  std::vector<int> chests;
  Handout gift;
};

// Each plan needs a track of its own. RenewOffers writes and erases by track, so a second plan on
// the same one would displace the first, and BuyOffer would find only the first.
const std::vector<OfferPlan>& Plans() {
  static const std::vector<OfferPlan> plans{
      {"gift", "gift", Payment::Free, 0, Promo::Tab, "", 0, 0, 2, {}, {.gold = 200, .dust = 15}},
      {"chest", "chest", Payment::Gem, 50, Promo::None, "", 0, 0, 4, {3}, {.gold = 500}},
      {"golem",
       "launch",
       Payment::Gem,
       80,
       Promo::None,
       "#Shop#SHOP",
       1,
       0,
       2,
       {},
       {.cards = {{CardId::TolvarkGolem, 1}, {CardId::UniversalCommon, 20}}}}};
  return plans;
}

constexpr const char* Languages[] = {"en", "de"};
std::string PictureOf(const OfferPlan& plan, const std::string& language) {
  // The test gives 0 or 1 as the index: "de-AT" leads to "gift_de.jpg", and any language that does
  // not start with "de" to "gift_en.jpg".
  return std::string(plan.name) + "_" + Languages[language.starts_with("de")] + ".jpg";
}

// Works on a copy, because the plans are shared by all players while the tier of the chests is the
// player's own.
Handout ContentsOf(const OfferPlan& plan, const Player& player) {
  Handout gift = plan.gift;
  for (const int chest : plan.chests) gift.chests.emplace_back(chest, player.PlayerProgress.Tier);
  return gift;
}

// The id includes the week, so having bought "gift-0" does not stand in the way of "gift-1".
bool Bought(const Player& player, const std::string& offer) {
  return std::ranges::any_of(player.OfferState.OfferHistory,
                             [&](const OfferHistory& past) { return past.Offer == offer && past.Bought > 0; });
}

std::string BuyOffer(Call& call) {
  // Offers that have ended must go before the lookup. The id is then compared too, so a page that
  // still shows last week's offer cannot buy this week's on the same track.
  RenewOffers(call.server, *call.account);
  Player& player = call.player();
  PurchaseOfferPayload answer;
  answer.Player = call.account->player;
  const CurrentOffer* offer = player.OfferState.GetCurrentOffer(call.arguments[0]);
  if (!offer || offer->Offer != call.arguments[1]) {
    answer.ErrorMessage = "OfferIsOver";
    return WriteJson(answer);
  }
  const auto plan =
      std::ranges::find(Plans(), call.arguments[0], [](const OfferPlan& p) { return std::string(p.track); });
  // Pay and PayGold throw if the purse is too small, so they come before the history and the gift.
  // A free offer passes both lines.
  if (offer->Type == Payment::Gem) Pay(player.PlayerProgress.Gems, offer->quantity);
  if (offer->Type == Payment::Coin) PayGold(call, offer->quantity, call.Truth(2));
  player.OfferState.OfferHistory.push_back({.Offer = offer->Offer, .Bought = 1, .LastBought = DateTime::UtcNow()});
  Give(call.realm, ContentsOf(*plan, player), player, answer);
  answer.Succeeded = true;
  // The purchase is now in the history, so this takes the offer off its track. The pointer to it
  // must not be used afterwards.
  RenewOffers(call.server, *call.account);
  return WriteJson(answer);
}

std::string Picture(Call& call) {
  // The file that is read has a name built from the plans, never the text of the request. A known
  // picture whose file cannot be read ends in the same 404.
  for (const OfferPlan& plan : Plans())
    for (const char* language : Languages)
      if (const std::string name = PictureOf(plan, language); name == call.arguments[0])
        if (const auto bytes = ReadFile(AssetPath("offers/" + name))) return *bytes;
  throw Refused(404, "no such picture");
}

}  // namespace

void RenewOffers(WebServer& server, Account& account) {
  constexpr int Week = 7;
  Player& player = *account.player;
  const DateTime now = DateTime::UtcNow(), first = player.Stats.FirstLogin.Date();
  // Full weeks since the day of the first login. After 16.5 days this is 16 / 7 = 2, so the week
  // began on day 14. The maximum keeps a clock that is behind the first login in week 0.
  const int round = std::max(0, int((now - first).TotalDays())) / Week;
  for (const OfferPlan& plan : Plans()) {
    const DateTime begins = first + TimeSpan::Days(round * Week + plan.firstDay),
                   ends = begins + TimeSpan::Days(plan.days);
    const std::string offer = std::string(plan.name) + "-" + std::to_string(round);
    OfferState& state = player.OfferState;
    // The end itself no longer belongs to the offer. In the week from day 14, one of two days is
    // gone at day 16, and one of four days runs until day 18.
    if (now < begins || now >= ends || player.PlayerProgress.Level < plan.level || Bought(player, offer) ||
        !CanGive(server.realm.meta, ContentsOf(plan, player))) {
      state.CurrentOffers.erase(plan.track);
      continue;
    }
    // Written anew on each call, so a change of language also changes the picture of a running
    // offer.
    state.CurrentOffers[plan.track] = {
        .Offer = offer,
        .Track = plan.track,
        .End = ends,
        .ImageURL = server.Settings().APIUrl + "offers/" + PictureOf(plan, account.language),
        .ButtonText = plan.link,
        .Promo = plan.promo,
        .TimerMode = CurrentOffer::OfferTimerMode::End,
        .Type = plan.type,
        .quantity = plan.price,
        .StartRun = begins};
  }
}

// The parts of a purchase are the track, the offer's id and whether gems may stand in for missing
// gold.
const std::vector<WebEndpoint> OfferEndpoints{
    {"POST", "purchaseoffer/$/*/*/*", BuyOffer},
    {"GET", "player/$/checknewoffers",
     [](Call& call) {
       RenewOffers(call.server, *call.account);
       return call.PlayerRecord();
     }},
    {"GET", "offers/*", Picture},
};
