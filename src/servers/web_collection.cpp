// What a player owns: cards, decks, runes, and letters in the inbox.
#include <algorithm>

#include "replies/player_payloads.h"
#include "servers/chests.h"
#include "servers/web_endpoint.h"
#include "shared_data/rules/find.h"

namespace {

using Call = WebCallToServer;

// ---- Cards and decks

std::string LevelUpCard(Call& call) {
  // This stands before any change, so a refused call costs the player nothing.
  MustKnowSeason(call);
  UpgradeCardPayload answer = call.player().LevelUpCard(call.realm.meta, call.Number(0), call.Truth(1));
  // It writes to the same list of goals as the upgrade, so it must run before the answer is turned
  // into JSON.
  RewardLevel(call.realm, call.player(), answer.achievementPayloads);
  answer.Player = call.account->player;
  return WriteJson(answer);
}

// Unlike most handlers here, this one returns the payload itself, and the table below turns it
// into JSON. A failed craft is not thrown: the answer goes back with Succeeded false and without
// the player's record.
CraftingPayload CraftCards(Call& call) {
  MustKnowSeason(call);
  CraftingPayload answer = Craft(call.player(), call.realm.meta, CraftingType(call.NumberField("craftingType")),
                                 call.NumberField("cardId"), call.NumberField("quantity"), call.realm.random);
  if (answer.Succeeded) answer.Player = call.account->player;
  return answer;
}

std::string SwapCard(Call& call) {
  // The path gives the deck, the card's type, the card and its place, in this order. A deck number
  // outside the list is refused with a 400.
  Deck& deck = At(call.player().Decks, call.Number(0));
  const int card = call.Number(2), place = call.Number(3);
  const bool troop = CardType(call.Number(1)) == CardType::Troop;
  // Ownership is tested first, so the deck is not touched for a card that the player lacks. Every
  // type other than Troop takes the second way.
  if (!call.player().HasCard(card) || !(troop ? deck.SwapTroop(card, place) : deck.SwapCardForCard(card, place)))
    throw Declined("CardDoesNotFit");
  return call.PlayerRecord();
}

std::string CopyDeck(Call& call) {
  // Both lists are read before CopyDeck starts, so malformed JSON is refused with a 400 while the
  // decks are still unchanged.
  if (!call.player().CopyDeck(call.realm.meta, call.Number(0), call.JsonField<std::vector<int>>("troops"),
                              call.JsonField<std::vector<int>>("spells")))
    throw Declined("DeckLacksCards");
  return call.PlayerRecord();
}

std::string ChooseDrafts(Call& call) {
  auto& pending = call.player().PendingDraftRewards;
  const auto choices = call.JsonField<std::vector<std::vector<int>>>("draftChoices");
  // Choices and rewards are matched by order alone, the first list with the reward at the front.
  // With three rewards and two lists, one reward stays for a later call; with one reward and two
  // lists, the second list is ignored.
  for (size_t i = 0; i < choices.size() && !pending.empty(); ++i) {
    // This must be a copy: the entry is erased before the choices are applied, and a reference
    // would no longer lead to it.
    const ChestReward reward = pending.front();
    pending.erase(pending.begin());
    reward.ApplyDraftChoices(choices[i], call.player());
  }
  APIPlayerPayload answer;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

std::string SetKingdom(Call& call) {
  // The cast takes any number. The search in the awarded kingdoms below is what turns away unknown
  // values along with those not yet earned.
  const auto kingdom = KingdomId(call.Number(0));
  const auto& awarded = call.player().PlayerProgress.AwardedKingdoms;
  if (std::find(awarded.begin(), awarded.end(), kingdom) == awarded.end()) throw Refused(403, "not this kingdom");
  call.player().SetKingdom(kingdom);
  return call.PlayerRecord();
}

// ---- Runes

std::string UpgradeRune(Call& call) {
  MustKnowSeason(call, "RunesStartAfresh");
  if (!call.player().UpgradeRune(call.realm.meta, call.realm.battle, call.Number(0)).Succeeded)
    throw Declined("RuneNotUpgradeable");
  return call.PlayerRecord();
}

std::string BoostRune(Call& call) {
  MustKnowSeason(call, "RunesStartAfresh");
  // One reading of the clock serves both calls below. With two, the rest could end between the
  // price check and the payment.
  const DateTime now = DateTime::UtcNow();
  // A negative price means that there is no rest to shorten. With that case settled here, a
  // failure of the next call is reported as a lack of gems.
  if (call.player().GetGemCostToBoostRuneCooldown(call.realm.meta, call.Number(0), now) < 0)
    throw Declined("RuneNotResting");
  if (!call.player().BoostRuneCooldown(call.realm.meta, call.Number(0), now).Succeeded) throw Declined("NotEnoughGems");
  return call.PlayerRecord();
}

std::string CollectRankAward(Call& call) {
  const auto rank = RuneRank(call.Number(0));
  MustKnowSeason(call, "RunesStartAfresh");
  if (!call.player().IsRuneRankAwardAvailable(call.realm.meta, rank)) throw Declined("RankAwardGone");
  GenericRewardPayload answer;
  Handout gift;
  // Parts of the same kind add up, so gold of 100 and of 50 gives 150, while cards and chests are
  // listed one by one. Chests take the player's present tier.
  for (const AwardPart& part : At(call.realm.meta.SeasonRule.RuneRankCompleteAwards, int(rank)).Parts) {
    if (part.Type == AwardType::Gold) gift.gold += part.AwardCount;
    if (part.Type == AwardType::Gems) gift.gems += part.AwardCount;
    if (part.Type == AwardType::Dust) gift.dust += part.AwardCount;
    if (part.Type == AwardType::Card) gift.cards.emplace_back(part.AwardId, part.AwardCount);
    if (part.Type == AwardType::Chest) gift.chests.emplace_back(part.AwardId, call.player().PlayerProgress.Tier);
  }
  Give(call.realm, gift, call.player(), answer);
  // Noted after Give, so that a rank is not marked as collected if Give throws.
  call.player().Season.RankCompleteAwardCollected.push_back(rank);
  answer.Player = call.account->player;
  return WriteJson(answer);
}

// ---- The inbox

// So that the clan's members can invite the player again.
void DeclineInvitation(Call& call, const std::string& clanId) {
  const auto clan = call.realm.clans.find(clanId);
  // The erase is part of the test: if the player was not on the list, nothing has changed and the
  // members' accounts are left alone.
  if (clan == call.realm.clans.end() || !clan->second.InvitedPlayers.erase(call.player().PublicProfileID)) return;
  for (const auto& [id, rank] : clan->second.Members)
    if (Account* member = call.realm.Find(id)) member->outdated = true;
}

// A request to join the clan that is removed without an invitation has been declined.
void NoteDeclinedRequest(Call& call, const std::string& requester) {
  // A player without a clan, or whose clan is gone, has nobody to turn away, and nothing is noted.
  const auto clan = call.realm.clans.find(call.player().ClanID);
  if (clan != call.realm.clans.end() && !clan->second.InvitedPlayers.contains(requester) &&
      !clan->second.Members.contains(requester))
    call.realm.turnedAway[clan->first].insert(requester);
}

std::string RemoveInboxMessage(Call& call) {
  RemoveInboxMessagePayload answer;
  Player& player = call.player();
  answer.Player = call.account->player;
  // This points to the entry itself, so everything that reads it must come before RemoveByID.
  const PlayerInboxEntry* entry = player.Inbox.GetEntry(call.arguments[0]);
  if (!entry) throw Declined("MessageIsGone");  // opened in another window
  Handout gift{.gold = entry->GoldAward,
               .gems = entry->GemAward,
               .dust = entry->DustAward,
               .runePoints = entry->RuneAward,
               .experience = entry->ExperienceAward};
  // The two lists run in parallel. Chests {3, 5} with tiers {2, 4} give chest 3 of tier 2 and
  // chest 5 of tier 4. The cards and their quantities below work the same way.
  for (size_t i = 0; i < entry->ChestAwards.size(); ++i)
    gift.chests.emplace_back(entry->ChestAwards[i], ValueAt(entry->ChestAwardTiers, int(i)));
  for (size_t i = 0; i < entry->CardAwards.size(); ++i)
    gift.cards.emplace_back(entry->CardAwards[i], ValueAt(entry->CardAwardQuantities, int(i)));
  Give(call.realm, gift, player, answer);
  if (entry->EntryType == InboxEntryType::ClanInvite) DeclineInvitation(call, entry->ClanID);
  if (entry->EntryType == InboxEntryType::JoinClanRequest) NoteDeclinedRequest(call, entry->PlayerPublicProfileID);
  // Last, so that the message and its awards stay in the inbox if Give throws.
  player.Inbox.RemoveByID(call.arguments[0]);
  answer.Succeeded = true;
  return WriteJson(answer);
}

}  // namespace

// The handlers are plain function pointers, so a lambda in this table cannot capture anything.
const std::vector<WebEndpoint> CollectionEndpoints{
    {"GET", "player/$/levelupcard/*/*", LevelUpCard},
    {"POST", "player/$/performcrafting", [](Call& call) { return WriteJson(CraftCards(call)); }},
    {"GET", "player/$/swapcard/*/*/*/*", SwapCard},
    {"GET", "player/$/switchdeck/*",
     [](Call& call) {
       call.player().SwitchDeck(call.Number(0));
       return call.PlayerRecord();
     }},
    {"GET", "player/$/copydeck/*", CopyDeck},
    {"GET", "player/$/draftselection", ChooseDrafts},
    {"GET", "player/$/setkingdom/*", SetKingdom},
    {"GET", "upgraderune/$/*", UpgradeRune},
    {"GET", "boostrune/$/*", BoostRune},
    {"GET", "player/$/collectrunerankaward/*", CollectRankAward},
    {"GET", "player/$/removeinboxmessage/*", RemoveInboxMessage},
};
