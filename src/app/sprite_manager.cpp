#include "app/sprite_manager.h"

#include <algorithm>
#include <array>
#include <map>

#include "art/kingdoms.h"
#include "art/models.h"
#include "core/texts.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/meta_ruleset.h"
#include "shared_data/rules/names.h"
#include "webapi/player_payloads.h"
#include "webapi/shell.h"

namespace SpriteManager {
namespace {

template <class List>
const auto& Checked(const List& list, int index, int otherwise = 0) {
  return list[size_t(index >= 0 && index < int(std::size(list)) ? index : otherwise)];
}

}  // namespace

// ---- Cards

const kit::CardRule& CardOf(int cardId) {
  // Tiles hold on to them, so they stay where they are.
  static std::map<int, kit::CardRule> cards;
  const IGameMaster* root = IGameMaster::Now();
  const ::CardRule* battle = root && root->battleRuleset ? root->battleRuleset->GetCardRule(cardId) : nullptr;
  const MetaCardRule* meta = root && root->metaRuleset ? root->metaRuleset->GetCardRule(cardId) : nullptr;
  const std::string key(cardId > 0 && cardId < int(std::size(Names::CardNames)) ? Names::CardNames[cardId] : "");
  kit::CardRule& card = cards[cardId];
  card.id = cardId;
  card.name = key.empty() ? std::to_string(cardId) : Localised(key + "_Name");
  card.description = key.empty() ? "" : Localised(key + "_Description");
  if (meta) card.tier = meta->AvailableTier + 1;
  if (battle)
    card.rarity = kit::Rarity(battle->Rarity), card.kind = kit::CardKind(battle->CardType),
    card.mana = battle->ManaCost;
  else if (meta)
    card.rarity = kit::Rarity(meta->Rarity), card.kind = kit::CardKind(meta->CardType);
  return card;
}

kit::CardState StateOf(const Player& player, int cardId) {
  const IGameMaster* root = IGameMaster::Now();
  kit::CardState state;
  const MetaCardRule* rule = root && root->metaRuleset ? root->metaRuleset->GetCardRule(cardId) : nullptr;
  const Card* card = player.GetCardById(cardId);
  if (!card) {
    const bool playable = rule && root->metaRuleset->IsCardPlayable(cardId);
    state.found = playable ? kit::Found::Missing : kit::Found::Soon;
    if (playable) state.note = Localised("TierNumber", rule->AvailableTier + 1);
    return state;
  }
  state.level = card->DisplayLevel(), state.copies = card->Quantity;
  if (rule && card->IsMaxLevel())
    state.complete = Localised("MaxedOut");
  else if (rule)
    state.needed = root->metaRuleset->CopiesToReach(cardId, card->DisplayLevel() + 1).value_or(0);
  if (IsCardOfTheDay(cardId, player.DisplayLevel()))
    state.boost = root->battleRuleset->MatchRuleset.CardOfTheDayLevelBoost;
  return state;
}

bool IsCardOfTheDay(int cardId, int displayLevel) {
  const IGameMaster* root = IGameMaster::Now();
  const IPlayerModelCoordinator* session = IPlayerModelCoordinator::Now();
  return root && root->battleRuleset && session && session->cardOfTheDayInfo &&
         displayLevel >= root->battleRuleset->MatchRuleset.CardOfTheDayMinPlayerDisplayLevel &&
         cardId == session->cardOfTheDayInfo->CardOfTheDay;
}

// ---- Models

std::string ChestToken(int chestId, bool open) {
  // By the number that the chest's rule gives its look.
  static constexpr const char* looks[] = {"Timber", "Timber",    "Copper", "Gilded", "Magic",   "Champion", "Prestige",
                                          "Clan",   "Challenge", "Silver", "Silver", "Starlit", "Starlit"};
  const IGameMaster* root = IGameMaster::Now();
  const ChestContentsRarityRule* rule =
      chestId > 0 && root && root->metaRuleset ? root->metaRuleset->GetChestById(chestId) : nullptr;
  return std::string(Checked(looks, rule ? rule->ChestPrefabIndex : 0, 1)) + (open ? " chest open" : " chest");
}

std::string KingdomToken(int kingdomId) {
  const bool known = kingdomId >= 0 && kingdomId < art::KingdomCount;
  return std::string(art::MasonryOf(known ? art::Kingdom(kingdomId) : art::Woodlands).name) + " castle";
}

std::string KingdomName(int kingdomId) {
  static constexpr const char* names[] = {"AncientRuins", "Desert", "Necropolis", "Woodlands", "Volcano"};
  return Localised(std::string(Checked(names, kingdomId)) + "_Name");
}

std::string RuneName(int runeId) { return std::string(Checked(Names::RuneNames, runeId, 1)); }

std::string EmoteToken(int emote) {
  static constexpr const char* faces[] = {"Grin",   "Laugh", "Tongue", "Thumb", "Wink", "Cool",
                                          "Sleepy", "Meh",   "Shock",  "Cry",   "Angry"};
  // A season may have a set of its own; one that this client does not know is the usual one.
  const std::string dressed = "Face " + IGameMaster::CurrentEmoteSet + " " + Checked(faces, emote);
  return art::HasModel(dressed) ? dressed : std::string("Face ") + Checked(faces, emote);
}

std::string ChallengeToken(const std::string& challengeId) {
  return challengeId == "CHALLENGE_BASIC" ? "Cup" : challengeId == "CHALLENGE_EXPERT" ? "Crown of laurels" : "Swords";
}

std::string FlagToken(const std::string& countryCode) {
  const std::string name = "Flag " + countryCode;
  return art::HasModel(name) ? name : "";
}

// ---- Emblems

kit::ClanEmblem ClanArt(int border, int background, int icon) {
  return {std::clamp(border, 0, kit::ClanEmblem::Forms - 1), std::clamp(background, 0, kit::ClanEmblem::Colours - 1),
          std::clamp(icon, 0, kit::ClanEmblem::Signs - 1)};
}
kit::ClanEmblem ClanArt(const Clan* clan) {
  return clan ? ClanArt(clan->Border, clan->Background, clan->Icon) : kit::ClanEmblem{};
}

}  // namespace SpriteManager
