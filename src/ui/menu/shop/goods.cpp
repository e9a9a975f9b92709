/*
 * Turns daily deals, chests and gold packs into Goods, a common description of what is sold, and
 * draws it as shop tiles. GoodsOf, ChestGoods and GoldGoods fill in the description;
 * ShopTile::Show rebuilds its body from it, using AddBody for the contents and AddGoods for the
 * picture. The fields decide the look: `locked` and `sold` turn a tile grey and stop it from
 * opening, and without a price there is no button. Taps and price buttons meet in ShopTile::Open,
 * which raises `clicked`.
 */
#include "ui/menu/shop/goods.h"

#include <algorithm>

#include "app/sprite_manager.h"
#include "core/texts.h"
#include "engine/ui/canvas.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/words.h"
#include "ui/rewards/chests/chest_ui.h"

using namespace kit;

namespace {

// The value is the share still to be paid, so 80 means a fifth off. 0 stands for no discount,
// which also covers missing entries and values below 1.
int PercentPaid(const OrNull<std::map<std::string, int>>& discounts, const std::string& name) {
  const auto found = discounts.find(name);
  return found == discounts.end() || found->second < 1 ? 0 : found->second;
}

void DescribeCard(const DailyDeal& deal, Goods& goods) {
  const MetaCardRule* rule = Rules().GetCardRule(deal.CardId);
  // The name stays empty for a card without a rule, and GoodsOf then returns the goods without a
  // price.
  if (!rule) return;
  // Until it is bought, a mystery card gives away only its rarity. Returning here keeps `card`
  // unset, so AddGoods draws the back; once purchased, it is described like other cards.
  if (deal.DealType == DailyDealType::MysteryCard && !deal.Purchased) {
    goods.name = Localised("MysteryDeal");
    goods.secret = kit::CardGrade(rule->Rarity);
    return;
  }
  goods.name = SpriteManager::CardOf(deal.CardId).name;
  // Universal cards are drawn as a token chosen by rarity, with the number the player has, so
  // `card` stays unset for them too.
  if (rule->CardType == CardType::Universal) {
    const Card* own = Mine().GetCardById(deal.CardId);
    goods.has = own ? own->Quantity : 0;
    goods.token = "Wild card " + std::to_string(int(rule->Rarity));
    return;
  }
  goods.card = deal.CardId;
  goods.owned = SpriteManager::StateOf(Mine(), deal.CardId);
  goods.owned.boost = 0;  // its mark would be hidden by the number of cards
  // A card the player does not own yet is shown as a new one at level 1, because the missing state
  // would make it look grey, as if already bought.
  if (goods.owned.found != Found::Owned) goods.owned = {.found = Found::Owned, .level = 1, .isNew = true};
}

}  // namespace

Goods GoodsOf(const DailyDeal& deal) {
  // A locked deal carries only this text; AddBody then draws the padlock and nothing else.
  if (deal.Locked) return {.locked = Localised("UnlocksAtLevel", std::max(deal.DisplayUnlockLevel, 1))};
  Goods goods{.count = deal.Quantity};
  const auto is = [&](const char* token, const char* name) { goods.token = token, goods.name = Localised(name); };
  switch (deal.DealType) {
    case DailyDealType::Dust:
      is("Dust", "BowlOfDust");
      goods.use = Localised("DustInfo");
      break;
    case DailyDealType::Gems:
      is("Gem", "Package2_Name");
      break;
    case DailyDealType::Gold:
      is("Coins", "GoldStoreItem1_Name");
      break;
    case DailyDealType::Runes:
      is("Rune points", "RunePoints");
      break;
    case DailyDealType::Chest:
      // A count of 0 keeps the "x" badge off the chest.
      goods.chest = deal.ChestId, goods.chestTier = deal.ChestPrestigeTier, goods.count = 0;
      goods.name = SpriteManager::ChestName(deal.ChestId),
      goods.note = Localised("TierNumber", Mine().DisplayTier());
      break;
    // Takes the card deals as well as types this switch does not know. Those without a card rule
    // keep an empty name and stop at the check below.
    default:
      DescribeCard(deal, goods);
  }
  if (goods.name.empty()) return goods;  // newer than this client: players cannot buy what they cannot see
  // A purchase type other than these three leaves the price null, so the tile gets no button and
  // Open does nothing.
  if (deal.PurchaseType == PurchaseType::Free) goods.price = Price{};
  if (deal.PurchaseType == PurchaseType::Gold) goods.price = Price{Currency::Gold, deal.Price};
  if (deal.PurchaseType == PurchaseType::Gems) goods.price = Price{Currency::Gems, deal.Price};
  if (!deal.Purchased) return goods;
  // Whatever cost nothing is "Claimed"; the rest is "Purchased". A non-empty `sold` is what marks
  // the goods as gone from here on.
  goods.sold = Localised(goods.Free() || !goods.price ? "Claimed" : "Purchased");
  goods.owned = {.found = Found::Missing};  // grey, like everything the player has bought
  return goods;
}

Goods ChestGoods(int chestId) {
  const ChestContentsRarityRule* rule = Rules().GetChestById(chestId);
  const int price = Mine().PlayerProgress.GetChestCost(Rules(), chestId);
  // Tiers are compared counting from 0 but shown counting from 1: a minimum of 4 reads as tier 5.
  const int heroesFrom = Rules().StoreRules.MinimumHeroicOfferTier;
  if (ChestRewardRuleset::IsHeroicChest(chestId) && Mine().PlayerProgress.Tier < heroesFrom)
    return {.locked = SpriteManager::ChestName(chestId) + "\n" + Localised("ClanFromTier", heroesFrom + 1)};
  return {.name = SpriteManager::ChestName(chestId),
          .note = Localised("TierNumber", Mine().CappedDisplayTier()),
          .chest = chestId,
          .price = Price{Currency::Gems, price},
          .percentPaid = rule ? PercentPaid(Mine().StoreContents.ChestDiscounts, rule->ChestName) : 0};
}

Goods GoldGoods(const GoldStoreItemRule& pack) {
  static constexpr const char* looks[] = {"Coin sack", "Timber chest open", "Coin pile"};
  // The same name leads to the text and to the discount: pack 2 uses "GoldStoreItem2_Name" and
  // looks up "GoldStoreItem2".
  const std::string name = "GoldStoreItem" + std::to_string(int(pack.GoldId));
  return {.name = Grouped(pack.GoldAmount),
          .note = Localised(name + "_Name"),
          .token = looks[std::clamp(int(pack.GoldId), 1, 3) - 1],
          .price = Price{Currency::Gems, pack.GemCost},
          .percentPaid = PercentPaid(Mine().StoreContents.GoldDiscounts, name)};
}

std::vector<int> ChestsForSale() {
  std::vector<const ChestContentsRarityRule*> chests;
  // A base cost of 0 or less means that the chest is not sold. The loop variable is a reference,
  // so the stored pointers lead into the rules and not to a copy that dies with each turn.
  for (const ChestContentsRarityRule& chest : Rules().ChestRewardRuleset.ChestRewardsV2)
    if (chest.BaseStoreCost > 0) chests.push_back(&chest);
  // Cheapest first; chests of equal cost keep their order from the rules.
  std::ranges::stable_sort(chests, {}, &ChestContentsRarityRule::BaseStoreCost);
  std::vector<int> ids;
  for (const ChestContentsRarityRule* chest : chests) ids.push_back(chest->ChestId);
  return ids;
}

// Draws one picture, by the first field that is set: card, secret, chest, then token. If none is
// set, nothing is added.
void AddGoods(Site at, const Placement& placement, const Goods& goods) {
  if (goods.card) {
    auto card = AddCardTile(at, placement, SpriteManager::CardOf(goods.card), goods.owned);
    // Lets touches pass through the card to whatever it lies on, such as the shop tile.
    card.AddComponent<Fade>()->touchable = false;
  } else if (goods.secret) {
    const Vec2 size = placement.size;
    auto back = AddCardBack(at, placement, *goods.secret);
    AddText(back, All(), "?", Title(size.y * 0.4f));
    AddRarity(back, FromBottom({0, size.y * 0.02f}, {size.x * 1.1f, size.y * 0.2f}), *goods.secret);
  } else if (goods.chest) {
    auto chest = AddChest(at, placement, goods.chest, goods.chestTier);
    const ChestContentsRarityRule* rule = Rules().GetChestById(goods.chest);
    if (rule && rule->Drafts > 0)  // the player chooses between its cards
      AddPicture(chest, OnCorner(Anchor::BottomRight, placement.size * 0.4f), Token("Cards"));
  } else if (!goods.token.empty()) {
    AddPicture(at, placement, Token(goods.token));
  }
}

// ---- The tile

namespace {

constexpr float Above = 40;  // the picture is raised to leave room for the price

void AddBody(Site body, const Goods& goods) {
  if (!goods.locked.empty()) {
    AddPicture(body, Middle({0, 28}, {120, 120}), Token("Padlock"));
    AddText(body, Middle({0, -76}, {190, 60}), goods.locked, Lines(Title(22, tint::Muted)))->align = {0.5f, 0.5f};
    return;
  }
  if (goods.card) {
    AddGoods(body, Middle({0, Above}, {138, TileHeight(138)}), goods);
  } else {
    // A note stands above the picture, which moves down by 14 to make room.
    const float down = goods.note.empty() ? 0 : 14;
    AddGoods(body, Middle({0, 58 - down}, goods.secret ? Vec2{110, 150} : Vec2{166, 150}), goods);
    AddText(body, Middle({0, -48}, {198, 32}), goods.name, Title(24));
    // The discount tag covers the top left corner, so the note gives up 84 of its 198 units and
    // moves right by half of that: 114 wide, centred at 42.
    const float tag = goods.percentPaid ? 84 : 0;
    if (!goods.note.empty()) AddText(body, FromTop({tag / 2, 24}, {198 - tag, 28}), goods.note, Words(20, tint::Muted));
  }
  // Has to run before the badge and the tick are added, since it greys the images that exist by
  // now. Cards are left out because GoodsOf has already marked them as missing.
  if (!goods.sold.empty() && !goods.card)
    for (const Ref<Image>& part : body->FindAllBelow<Image>()) part->material = "grey";
  if (goods.count > 1) {
    // A new card is marked in the corner, and has nothing below it yet.
    const Placement place =
        goods.owned.isNew ? Middle({0, -53}, {72, 42}) : OnCorner(Anchor::TopRight, {72, 42}, {-38, -24});
    auto well = AddWell(body, place, Rgb(0x3A2622, 0.92f), 14);
    AddText(well, All(4), "x" + Grouped(goods.count), Title(24));
  }
  if (goods.percentPaid > 0 && goods.sold.empty()) {
    auto tag = AddPlate(body, OnCorner(Anchor::TopLeft, {96, 46}, {42, -12}),
                        Framed(Rgb(0xC8423E), Rgb(0x8A2228), {12, 4, true}, 4));
    // The share to be paid becomes the reduction: 80 gives "-20%".
    AddText(tag, All(5), std::to_string(goods.percentPaid - 100) + "%", Title(22));
    tag->rect.angle = 6;
  }
  // Stands where the price would be; sold goods have no button.
  if (!goods.sold.empty())
    AddValue(body, FromBottom({0, 48}, {190, 60}), "Sign Tick", goods.sold, Title(25, tint::Muted));
}

}  // namespace

void ShopTile::Show(const Goods& goods) {
  // Showing equal goods again changes nothing, so a refresh does not interrupt a running motion.
  if (body && goods == shown) return;
  if (body) body->Destroy();
  shown = goods;
  // Grey goods are never treated as free, so a claimed gift loses its bright frame.
  const bool grey = !goods.sold.empty() || !goods.locked.empty(), free = !grey && goods.Free();
  rect.Make([&](Site at) {
    auto panel = AddPanel(at, All(),
                          free ? Framed(Rgb(0xFFE27A), Rgb(0xDD8A2E), {22, 5, false, 8}, 5)
                               : MakePlate(Piece(Stuff::Wood, Rgb(0xB47A50), Rgb(0x7E5038), {20, 4, false, 6})));
    // Touches go to the tile itself, which handles pressing and tapping.
    panel->touchable = false;
    if (grey) panel->material = "grey";
    body = panel;
    AddBody(panel, goods);
    if (grey || !goods.price) return;
    const Placement place = FromBottom({0, 48}, {194, free ? 76.0f : 70.0f});
    auto price = free ? AddButton(panel, place, Localised("Free"), Press::Call)
                      : AddPrice(panel, place, "", *goods.price, Press::Offer);
    price->Does([this] { Open(); });
    // Goods the player cannot afford are raised as well; what happens then is up to the listener
    // of `clicked`.
    price->whenUnaffordable = [this] { Open(); };
  });
}

// Checks again what Show has checked for the button, because a tap on the tile comes here
// directly.
void ShopTile::Open() {
  if (shown.sold.empty() && shown.locked.empty() && shown.price) clicked.Raise();
}

// Needs a body, so call Show first. The body has no width during the pause, then opens like a card
// being turned.
void ShopTile::TurnOver(double after) {
  body->scale = {0, 1};
  moving.Kill();
  moving = Play(Motion()
                    .Pause(after)
                    .Call([this] { PlaySound(engine, "Card", 0.5f); })
                    .Then(Change(body, &Rect::scale, Vec2{1, 1}, 0.28).Eased(Ease::OutBack))
                    .RealTime());
}

void ShopTile::Pressed(const Touch&) {
  // A press does not shrink the tile during another motion, as both would change the same scale.
  if (moving.Playing()) return;
  moving = Play(ScaleTo(body, 0.96f, 0.07).RealTime());
}
void ShopTile::Released(const Touch&) {
  // Whatever motion is cut short here, even a turn, the body still ends at full size.
  moving.Kill();
  moving = Play(ScaleTo(body, 1, 0.24).Eased(Ease::OutBack).RealTime());
}
void ShopTile::Tapped(const Touch&) {
  PlaySound(engine, shown.sold.empty() && shown.locked.empty() ? "Tap" : "Refuse");
  Open();
}
void ShopTile::WhenDeactivated() {
  moving.Kill();
  // A motion killed halfway would leave the body shrunken, or without width, when the tile appears
  // again. There is no body before the first Show.
  if (body) body->scale = {1, 1};
}

Built<ShopTile> AddShopTile(Site grid) { return grid.Add<ShopTile>("Tile", Middle({}, ShopTile::Cell)); }
