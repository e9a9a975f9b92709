/*
 * Turns ids from rules and records into the names, colours and card data that the UI kit draws.
 * The card functions read the current Session and combine its battle and meta rules with what the
 * player owns. The chest functions share one table of looks, reached through the chest's rule, and
 * the kingdom functions share one lookup of names. Most lookups replace an unknown id with a plain
 * default, so callers can draw the result without checking the id first.
 */
#include "app/sprite_manager.h"

#include <algorithm>
#include <array>
#include <map>

#include "art/kingdoms.h"
#include "art/models.h"
#include "catalogue/runes.h"
#include "core/texts.h"
#include "replies/player_payloads.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/meta_ruleset.h"
#include "webapi/image_cache.h"

namespace SpriteManager {
namespace {

// An index outside the list gives the element at `otherwise`, which is not checked itself and must
// exist. The result refers into `list`, so the list must outlive its use; the tables passed here
// are static.
template <class List>
const auto& Checked(const List& list, int index, int otherwise = 0) {
  return list[size_t(index >= 0 && index < int(std::size(list)) ? index : otherwise)];
}

// ui/kit does not see the records, so it has enums of its own. Their values must match.
template <class Here, class There>
constexpr bool Same(Here here, There there) {
  return int(here) == int(there);
}
// CardOf() casts rarity and type straight to the kit's enums. If the values drift apart, the build
// stops here instead of tiles showing the wrong grade.
static_assert(Same(kit::CardGrade::Common, ::Rarity::Common) && Same(kit::CardGrade::Uncommon, ::Rarity::Uncommon) &&
              Same(kit::CardGrade::Rare, ::Rarity::Rare) && Same(kit::CardGrade::Heroic, ::Rarity::Heroic) &&
              Same(kit::CardGrade::Titan, ::Rarity::Titan));
static_assert(Same(kit::CardKind::Troop, CardType::Troop) && Same(kit::CardKind::Spell, CardType::Spell) &&
              Same(kit::CardKind::Universal, CardType::Universal));
// NameOfKingdom() casts a kingdom id to art::Kingdom and relies on these pairs.
static_assert(Same(art::Ruins, KingdomId::AncientRuins) && Same(art::Desert, KingdomId::Desert) &&
              Same(art::Necropolis, KingdomId::Necropolis) && Same(art::Woodlands, KingdomId::Woodlands) &&
              Same(art::Volcano, KingdomId::Volcano));

}  // namespace

// ---- Cards

const kit::CardLook& CardOf(int cardId) {
  // Tiles keep references to these, so their addresses must not change.
  static std::map<int, kit::CardLook> cards;
  const Session* session = Session::Now();
  // Either set of rules may be absent, for example without a session. The fields that depend on it
  // then keep what an earlier call wrote, or their defaults.
  const ::CardRule* battle = session && session->battleRuleset ? session->battleRuleset->GetCardRule(cardId) : nullptr;
  const MetaCardRule* meta = session && session->metaRuleset ? session->metaRuleset->GetCardRule(cardId) : nullptr;
  const std::string key(CardId::NameOf(cardId));
  // Each call fills the entry anew, even if it exists. Tiles that hold a reference from an earlier
  // call therefore see new rules or another language too.
  kit::CardLook& card = cards[cardId];
  card.id = cardId;
  card.name = key.empty() ? std::to_string(cardId) : Localised(key + "_Name");
  card.description = key.empty() ? "" : Localised(key + "_Description");
  // Tiers are stored from 0 and shown from 1.
  if (meta) card.tier = meta->AvailableTier + 1;
  // The battle rules take precedence, and mana is set from them alone.
  if (battle)
    card.rarity = kit::CardGrade(battle->Rarity), card.kind = kit::CardKind(battle->CardType),
    card.mana = battle->ManaCost;
  else if (meta)
    card.rarity = kit::CardGrade(meta->Rarity), card.kind = kit::CardKind(meta->CardType);
  return card;
}

// Works out one of two states. A card the player lacks is Missing if the rules make it playable,
// with its tier as a note, and otherwise Soon. An owned card gets its level and copies, then
// either the copies needed for the next level or the note that it is complete. Without a meta
// rule, an owned card gets neither of these.
kit::CardState StateOf(const Player& player, int cardId) {
  const Session* session = Session::Now();
  kit::CardState state;
  const MetaCardRule* rule = session && session->metaRuleset ? session->metaRuleset->GetCardRule(cardId) : nullptr;
  const Card* card = player.GetCardById(cardId);
  if (!card) {
    // Testing `rule` first also proves that the session and its meta rules exist, so the lines
    // that depend on `playable` may use them unchecked.
    const bool playable = rule && session->metaRuleset->IsCardPlayable(cardId);
    state.found = playable ? kit::Found::Missing : kit::Found::Soon;
    if (playable)
      state.note = Localised("TierNumber", rule->AvailableTier + 1),
      state.needed = session->metaRuleset->CopiesToReach(cardId, state.level + 1).value_or(0);
    return state;
  }
  state.level = card->DisplayLevel(), state.copies = card->Quantity;
  if (rule && card->IsMaxLevel())
    state.complete = Localised("MaxedOut");
  else if (rule)
    state.needed = session->metaRuleset->CopiesToReach(cardId, card->DisplayLevel() + 1).value_or(0);
  // True only if the session and its battle rules exist, which is why the next line may use them
  // unchecked. Cards the player lacks have returned earlier and get no boost.
  if (IsCardOfTheDay(cardId, player.DisplayLevel()))
    state.boost = session->battleRuleset->MatchRuleset.CardOfTheDayLevelBoost;
  return state;
}

// False while any of the data is missing. The minimum level itself counts as enough.
bool IsCardOfTheDay(int cardId, int displayLevel) {
  const Session* session = Session::Now();
  return session && session->battleRuleset && session->cardOfTheDayInfo &&
         displayLevel >= session->battleRuleset->MatchRuleset.CardOfTheDayMinPlayerDisplayLevel &&
         cardId == session->cardOfTheDayInfo->CardOfTheDay;
}

// ---- Models

struct ChestLook {
  std::string_view name;
  Color sparks;  // shown when it opens
};
// Null for ids of 0 or less, without rules, or for a chest the rules lack. LookOf() and
// ChestPicture() both handle that.
static const ChestContentsRarityRule* RuleOfChest(int chestId) {
  const Session* session = Session::Now();
  return chestId > 0 && session && session->metaRuleset ? session->metaRuleset->GetChestById(chestId) : nullptr;
}
static ChestLook LookOf(int chestId) {
  // Indexed by ChestPrefabIndex.
  static constexpr Color wood = kit::Rgb(0xF0B070), sea = kit::Rgb(0x7CF0D0), moon = kit::Rgb(0xBFE4FF);
  // The order is fixed by the index in the rules, so an entry must not be moved or removed;
  // several looks appear twice because two indices share them.
  static constexpr ChestLook looks[] = {{"Timber", wood},
                                        {"Timber", wood},
                                        {"Silver", moon},
                                        {"Gilded", kit::tint::Gold},
                                        {"Magic", kit::Rgb(0xD49CFF)},
                                        {"Champion", kit::Rgb(0xFF9A4A)},
                                        {"Prestige", kit::Rgb(0xB4E87E)},
                                        {"Clan", kit::tint::Sky},
                                        {"Challenge", kit::Rgb(0xFFF0D0)},
                                        {"Copper", sea},
                                        {"Copper", sea},
                                        {"Starlit", kit::tint::Gold},
                                        {"Starlit", kit::tint::Gold}};
  const ChestContentsRarityRule* rule = RuleOfChest(chestId);
  // Without a rule the index is 0, and an index outside the table, such as 13, leads to entry 1.
  // Both are Timber.
  return Checked(looks, rule ? rule->ChestPrefabIndex : 0, 1);
}
std::string ChestToken(int chestId, bool open, int prestigeTier) {
  std::string look(LookOf(chestId).name);
  // Tiers 0 to 8 become 1 to 9: tier 2 gives "Prestige 3 chest", and tier 12 is held at "Prestige
  // 9 chest".
  if (look == "Prestige") look += " " + std::to_string(std::clamp(prestigeTier, 0, 8) + 1);
  return look + (open ? " chest open" : " chest");
}
// Prefers the picture named by the rule for the open or closed state. If there is none, or it is
// not in the cache, the built-in model is used; `large` affects only that one.
PictureRef ChestPicture(int chestId, bool open, int prestigeTier, bool large) {
  if (const ChestContentsRarityRule* rule = RuleOfChest(chestId))
    if (const std::string& own = open ? rule->OpenImageOverrideUrl : rule->CloseImageOverrideUrl; !own.empty())
      // Cache only: these pictures are downloaded in advance.
      if (PictureRef picture = ImageCache::LoadImageFromCache(own, ImageCache::Chests)) return picture;
  const std::string token = ChestToken(chestId, open, prestigeTier);
  return large ? kit::LargeToken(token) : kit::Token(token);
}
Color ChestSparks(int chestId) { return LookOf(chestId).sparks; }

// An unknown kingdom counts as Woodlands. Castle and name both come from here, so they still match
// each other.
static std::string NameOfKingdom(int kingdomId) {
  const bool known = kingdomId >= 0 && kingdomId < art::KingdomCount;
  return art::MasonryOf(known ? art::Kingdom(kingdomId) : art::Woodlands).name;
}
std::string KingdomToken(int kingdomId) { return NameOfKingdom(kingdomId) + " castle"; }
std::string KingdomName(int kingdomId) { return Localised(NameOfKingdom(kingdomId) + "_Name"); }

// Unlike ChestToken(), which falls back to Timber, this gives an empty string for a chest without
// a rule.
std::string ChestName(int chestId) {
  const ChestContentsRarityRule* rule = Rules().GetChestById(chestId);
  return rule ? Localised(rule->ChestName + "_Name") : "";
}

std::string FaceOf(const std::string& publicProfileId) {
  static constexpr const char* faces[] = {"Swordsman",   "Archer",      "Healer",       "Huntress",
                                          "Sorcerer",    "Ninja",       "Sapper",       "Sniper",
                                          "TitanKiller", "WitchDoctor", "OrcBerserker", "Warlock"};
  // Unsigned arithmetic wraps on overflow, and the cast to uint8_t removes the difference between
  // signed and unsigned char. For "AB": 65 * 31 + 66 = 2081, and 2081 % 12 = 5, so Ninja. Adding,
  // removing or reordering faces changes those of existing players.
  uint32_t sum = 0;  // a hash that is the same on every device
  for (const char letter : publicProfileId) sum = sum * 31 + uint8_t(letter);
  return faces[sum % std::size(faces)];
}

// A rune this client does not know appears as LongReign.
std::string RuneName(int runeId) {
  const std::string_view name = RuneId::NameOf(runeId);
  return std::string(name.empty() ? RuneId::NameOf(RuneId::LongReign) : name);
}

// The number is an index into the faces, and one outside the list becomes Grin, in the season's
// set as well as in the usual one.
std::string EmoteToken(int emote) {
  static constexpr const char* faces[] = {"Grin",   "Laugh", "Tongue", "Thumb", "Wink", "Cool",
                                          "Sleepy", "Meh",   "Shock",  "Cry",   "Angry"};
  // A season may have its own emotes. If this client does not know them, it shows the usual ones.
  const std::string dressed = "Face " + Session::Now()->currentEmoteSet + " " + Checked(faces, emote);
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
  // The upper limits are included, so each part can be 0 up to its limit. Values beyond that, as a
  // newer client might store, are drawn as the nearest valid one.
  return {std::clamp(border, 0, kit::ClanEmblem::Forms), std::clamp(background, 0, kit::ClanEmblem::Colours),
          std::clamp(icon, 0, kit::ClanEmblem::Signs)};
}
kit::ClanEmblem ClanArt(const Clan* clan) {
  return clan ? ClanArt(clan->Border, clan->Background, clan->Icon) : kit::ClanEmblem{};
}

}  // namespace SpriteManager
