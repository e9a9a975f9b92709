#include "app/local_player_model_coordinator.h"

#include "core/log.h"
#include "core/record.h"
#include "shared_data/rules/meta_ruleset.h"
#include "webapi/card_requests.h"

// ---- Stored records

namespace {

std::string KeyOf(int playerId) { return "player_model_" + std::to_string(playerId); }

// Without a server there are no rewards. So that cards can grow nevertheless, the warriors of the first deck come with
// some spare copies, and there is gold for them.
constexpr int StartingGold = 500, StartingGems = 50, StartingCopies = 6;

}  // namespace

Player DemoPlayerModelProvider::NewPlayer() const {
  Player player;
  player.DisplayName = std::string(UnchosenName);
  player.Decks = Player::StartingDeck(rules);
  player.PlayerProgress = PlayerProgress();
  player.PlayerProgress.Cards = Player::StartingCards(rules);
  for (const int warrior : rules.StartingHand.TroopCards)
    player.PlayerProgress.GetCardById(warrior, true)->Quantity = StartingCopies;
  player.PlayerProgress.Gold = StartingGold, player.PlayerProgress.Gems = StartingGems;
  player.Stats = PlayerStats();
  return player;
}

Player DemoPlayerModelProvider::GetPlayerModel(int playerId) {
  const std::string key = KeyOf(playerId);
  Player player;
  bool good = false;
  if (store.Has(key)) {
    Read<Player> stored{store.Get(key)};
    good = bool(stored);
    if (good) {
      player = std::move(*stored);
    } else {
      LogError("the stored player is set aside: " + stored.Problem());
      store.Set(key + "_broken", store.Get(key));
    }
  }
  if (!good) {
    player = NewPlayer();
    SavePlayer(playerId, player);
  }
  // There is neither shop nor season without a server; all kingdoms are open.
  player.PlayerProgress.AwardedKingdoms = {KingdomId::AncientRuins, KingdomId::Desert, KingdomId::Necropolis,
                                           KingdomId::Woodlands, KingdomId::Volcano};
  player.StoreContents.ChestDiscounts = Empty, player.StoreContents.GoldDiscounts = Empty;
  player.ChallengeHistory = {Empty, Empty};
  SeasonStats season;
  season.SeasonId = rules.SeasonRule.SeasonId;
  for (const SeasonRuneInfo& rune : rules.SeasonRule.RuneInfo) season.Runes.push_back({.RuneId = rune.RuneId});
  player.Season = season;
  return player;
}

bool DemoPlayerModelProvider::SavePlayer(int playerId, const Player& player) {
  store.Set(KeyOf(playerId), ToJson(player));
  return store.Save();
}

// ---- The session

void LocalPlayerModelCoordinator::LoadPlayer() {
  player = std::make_shared<Player>(DemoPlayerModelProvider(TheStore(), *metaRuleset).GetPlayerModel(playerId));
  loginState = LoginState::LoggedIn;
}

void LocalPlayerModelCoordinator::Keep(const Player& changedPlayer) {
  DemoPlayerModelProvider(TheStore(), *metaRuleset).SavePlayer(playerId, changedPlayer);
}

template <class Change>
void LocalPlayerModelCoordinator::ChangePlayer(Change change, double refreshAfter) {
  auto next = std::make_shared<Player>(*player);
  change(*next, *metaRuleset);
  Keep(*next);
  if (refreshAfter <= 0) return RefreshRemotePlayer(std::move(next));
  prevPlayer = std::exchange(player, std::move(next));
  After(refreshAfter, [this] {
    SwapCardOutstanding = false;
    changed.Raise();
  });
}

namespace {
constexpr double CardFlight = 0.26;  // seconds until a swapped card has landed in its slot
}

void LocalPlayerModelCoordinator::SwapCardForCard(int newCardId, int cardIndex) {
  SwapCardOutstanding = true;
  ChangePlayer(
      [=](Player& p, const MetaRuleset&) { p.Decks[size_t(p.CurrentDeck)].SwapCardForCard(newCardId, cardIndex); },
      CardFlight);
}
void LocalPlayerModelCoordinator::SwapTroop(int troopCardId, int troopIndex) {
  SwapCardOutstanding = true;
  ChangePlayer(
      [=](Player& p, const MetaRuleset&) { p.Decks[size_t(p.CurrentDeck)].SwapTroop(troopCardId, troopIndex); },
      CardFlight);
}
void LocalPlayerModelCoordinator::SwitchDeck(int newDeckIndex) {
  ChangePlayer([=](Player& p, const MetaRuleset&) { p.SwitchDeck(newDeckIndex); });
}
void LocalPlayerModelCoordinator::AddAllCards() {
  ChangePlayer([](Player& p, const MetaRuleset& rules) { p.AddAllMissingCards(rules); });
}
void LocalPlayerModelCoordinator::LevelUpCard(int cardId, bool useGems) {
  const UpgradeCardPayload upgrade = Player(*player).LevelUpCard(*metaRuleset, cardId, useGems);
  if (upgrade.Succeeded) Keep(*upgrade.Player);
  TakeUpgrade(upgrade);
}
void LocalPlayerModelCoordinator::SetPlayerKingdom(int kingdomId) {
  ChangePlayer([=](Player& p, const MetaRuleset&) {
    auto& awarded = p.PlayerProgress.AwardedKingdoms;
    if (std::ranges::find(awarded, KingdomId(kingdomId)) == awarded.end()) awarded.push_back(KingdomId(kingdomId));
    p.SetKingdom(KingdomId(kingdomId));
  });
}
void LocalPlayerModelCoordinator::SetPlayerName(const std::string& newName, NameAnswered answered) {
  ChangePlayer([&](Player& p, const MetaRuleset&) { p.DisplayName = newName; });
  if (answered) answered(true, "");
}
