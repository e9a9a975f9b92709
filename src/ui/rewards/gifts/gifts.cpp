/*
 * Turns the awards of an inbox entry or of a login day into one flat list, and shows single gifts
 * from it. Both sources go through AddChest, AddCards and AddSums in this order, which settles the
 * order of the list; unknown chests and cards and amounts that are not positive are dropped on the
 * way. A gift has a chest id, a card id or neither, and InWords and AddGift tell the kinds apart
 * by which of them is not 0.
 */
#include "ui/rewards/gifts/gifts.h"

#include <algorithm>

#include "app/sprite_manager.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/inbox.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/words.h"
#include "ui/rewards/chests/unlock_chest_popup.h"

using namespace kit;

namespace {

// Filled by position in GiftsOf and GiftsOfNextDay. The fields share one type, so a changed order
// here would mix up the amounts without an error.
struct Sums {
  int gems, runes, dust, gold, experience;
};

void AddChest(std::vector<Gift>& gifts, int chest, int tier) {
  const std::string name = SpriteManager::ChestName(chest);
  if (name.empty()) return;
  // Compares with the last gift only, so equal chests are merged when they follow each other: A,
  // A, B, A becomes 2 A, B, A. The tier must match too, since it is part of what the gift shows.
  if (!gifts.empty() && gifts.back().chest == chest && gifts.back().tier == tier) return void(++gifts.back().amount);
  gifts.push_back({SpriteManager::ChestToken(chest, false, tier), 0, 1, name, chest, tier});
}

void AddCards(std::vector<Gift>& gifts, int card, int count) {
  if (Rules().GetCardRule(card) && count > 0) gifts.push_back({"Cards", card, count, SpriteManager::CardOf(card).name});
}

void AddSums(std::vector<Gift>& gifts, const Sums& sums) {
  // The order of this list is the order in which the sums are shown, with experience after them.
  for (const auto& [currency, amount] : {std::pair{Currency::Gems, sums.gems},
                                         {Currency::RunePoints, sums.runes},
                                         {Currency::Dust, sums.dust},
                                         {Currency::Gold, sums.gold}})
    if (amount > 0) gifts.push_back({TokenOf(currency), 0, amount, NameOf(currency)});
  if (sums.experience > 0) gifts.push_back({"Star", 0, sums.experience, Localised("Experience")});
}

}  // namespace

std::string Gift::InWords() const {
  const bool counted = card || chest;  // their names have no plural
  return amount == 1 ? name : Grouped(amount) + (counted ? " × " : " ") + name;
}

std::vector<Gift> GiftsOf(const PlayerInboxEntry& entry) {
  std::vector<Gift> gifts;
  for (size_t i = 0; i < entry.ChestAwards.size(); ++i) {
    // The lists run in parallel, but the one with the tiers may be shorter; a chest without an
    // entry there counts as tier 0.
    const int* tier = EntryAt(entry.ChestAwardTiers, int(i));
    AddChest(gifts, entry.ChestAwards[i], tier ? *tier : 0);
  }
  for (size_t i = 0; i < entry.CardAwards.size(); ++i) {
    // A card without a quantity counts once, while a stored quantity of 0 drops it in AddCards.
    const int* count = EntryAt(entry.CardAwardQuantities, int(i));
    AddCards(gifts, entry.CardAwards[i], count ? *count : 1);
  }
  AddSums(gifts, {entry.GemAward, entry.RuneAward, entry.DustAward, entry.GoldAward, entry.ExperienceAward});
  return gifts;
}

std::vector<Gift> GiftsOfNextDay(const PlayerInboxEntry& today) {
  std::vector<Gift> gifts;
  const auto& days = Rules().ConsecutiveLoginDayRewards;
  if (days.empty()) return gifts;
  // After the last day its reward is repeated: with seven days, a `DayAward` of 6 gives index 7,
  // which is limited to 6.
  const LoginDayReward& day = days[size_t(std::clamp(today.DayAward + 1, 0, int(days.size()) - 1))];
  // The chest is one for the player's current tier. Only for the season's chest, the letter names the tier.
  const int* tier = EntryAt(today.ChestAwardTiers, 0);
  const bool ofSeason = day.ChestAward == Rules().GetChestIDByName("Prestige");
  AddChest(gifts, day.ChestAward, ofSeason ? (tier ? *tier : 0) : Mine().PlayerProgress.Tier);
  AddCards(gifts, day.CardAward, day.CardQuantity);
  AddSums(gifts, {day.GemAward, day.RuneAward, day.DustAward, day.GoldAward, 0});
  return gifts;
}

void LookInto(const Gift& chest) {
  // Leaves out the states, the functions and the sale, so the popup shows the contents without a
  // button.
  Tell(&UnlockChestPopup::Show, UnlockChestPopup::Chest{.name = chest.name, .id = chest.chest, .tier = chest.tier});
}

void AddGift(Site at, const Placement& placement, const Gift& gift) {
  if (gift.chest) return void(AddPicture(at, placement, SpriteManager::ChestPicture(gift.chest, false, gift.tier)));
  if (!gift.card) return void(AddPicture(at, placement, Token(gift.token)));
  Placement narrow = placement;
  // The tile keeps the height of the placement and takes its width from the proportions of a card,
  // TileHeight(1) being the height for a width of 1.
  narrow.size.x = placement.size.y / TileHeight(1);
  AddCardTile(at, narrow, SpriteManager::CardOf(gift.card))->interactable = false;
}
