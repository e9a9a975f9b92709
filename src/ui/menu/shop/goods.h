// Everything the shop sells in a common form: deals of the day, chests, gold for gems. Used by the tiles, and by the
// popup before the purchase.
#pragma once

#include <cmath>

#include "shared_data/forward.h"
#include "shared_data/rules/enums.h"
#include "ui/kit/cards.h"

struct Goods {
  std::string name = {}, note = {};  // the note is shown above its picture
  std::string token = {};            // its picture, unless it is a card
  int card = 0;
  kit::CardState owned = {};                  // of this card
  std::optional<kit::CardGrade> secret = {};  // a random card of this grade, revealed when it is bought
  int chest = 0, chestTier = 0;
  int count = 0;
  std::string use = {};                  // what it is for, where the name does not tell
  std::optional<int> has = {};           // of universal cards: how many the player has
  std::optional<kit::Price> price = {};  // 0: it is free; none: it cannot be had now
  int percentPaid = 0;                   // of the full price; 0: it is not reduced
  std::string sold = {};                 // the label of sold goods, such as "Bought"
  std::string locked = {};               // says when they can be bought; nothing else is shown

  bool Free() const { return price && price->amount == 0; }
  int FullPrice() const { return int(std::lround(float(price->amount) / (float(percentPaid) / 100))); }  // if reduced
  friend bool operator==(const Goods&, const Goods&) = default;
};

Goods GoodsOf(const DailyDeal& deal);
Goods ChestGoods(int chestId);
Goods GoldGoods(const GoldStoreItemRule& pack);
std::vector<int> ChestsForSale();  // cheapest first

// A picture of the goods, as large as its place.
void AddGoods(Site at, const Placement& placement, const Goods& goods);

// A tile in the shop. A tap opens the popup in which the player can buy it.
class ShopTile final : public Control, public IPressable {
 public:
  static constexpr Vec2 Cell{218, 318};
  Event<> clicked;
  void Show(const Goods& goods);
  const Goods& Shown() const { return shown; }
  void TurnOver(double after);  // animates the arrival of a new deal

 private:
  void Pressed(const Touch&) override;
  void Released(const Touch&) override;
  void Left(const Touch& touch) override { Released(touch); }
  void Tapped(const Touch&) override;
  void WhenDeactivated() override;
  void Open();

  Goods shown;
  Ref<Rect> body;
  Tween moving;
};
Built<ShopTile> AddShopTile(Site grid);
