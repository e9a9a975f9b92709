/*
 * Keeps the player's record in the local store in place of a server. Loading reads and repairs the
 * stored record or creates a new one, then sets the parts that have fixed values offline.
 * Afterwards each change signal leads to Keep, which saves when the session holds a different
 * record object.
 */
#include "app/local_player_model_coordinator.h"

#include "core/log.h"
#include "shared_data/json.h"

// ---- Stored records

namespace {

std::string KeyOf(int playerId) { return "player_model_" + std::to_string(playerId); }

}  // namespace

// There are no rewards offline, so new players get enough copies of some cards to upgrade them.
Player DemoPlayerModelProvider::NewPlayer() const {
  Player player = Player::Newcomer(rules);
  for (const int troop : rules.StartingHand.TroopCards)
    player.PlayerProgress.GetCardById(troop, true)->Quantity = rules.StartingHand.Copies;
  return player;
}

Player DemoPlayerModelProvider::GetPlayerModel(int playerId) {
  const std::string key = KeyOf(playerId);
  Read<Player> stored{store.Get(key)};
  Player& player = *stored;
  if (!stored || !player.Repair(rules)) {
    // A missing key is simply a new player. An existing but unusable record is set aside first,
    // because SavePlayer below writes to the same key.
    if (store.Has(key)) {
      LogError("the saved player cannot be read and is kept as a copy: " + stored.Problem());
      store.SetAside(key);
    }
    player = NewPlayer();
    SavePlayer(playerId, player);
  }
  // Offline there is neither a shop nor a season, and all kingdoms are unlocked.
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
  // Set before listening, so that a signal without a new record does not save what was just
  // loaded.
  kept = player;
  loginState = LoginState::LoggedIn;
  Listen(changed, &LocalPlayerModelCoordinator::Keep);
}

void LocalPlayerModelCoordinator::AddAllCards() {
  // Works on a copy: Keep compares pointers, so a record changed in place would not be saved.
  const auto richer = std::make_shared<Player>(*player);
  richer->AddAllMissingCards(*metaRuleset);
  RefreshRemotePlayer(richer);
}

void LocalPlayerModelCoordinator::Keep() {
  if (kept == player) return;
  kept = player;
  DemoPlayerModelProvider(TheStore(), *metaRuleset).SavePlayer(playerId, *player);
}
