// Upgrading and crafting cards, and getting the gold for it.
#include "app/parts/celebration.h"
#include "catalogue/cards.h"
#include "catalogue/units.h"
#include "shared_data/rules/battle_ruleset.h"
#include "tests/flows/game.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/collection/cards/level_celebrations.h"
#include "ui/kit/words.h"

namespace {

// Returns the price of its upgrade.
int MakeSwordsmanReady(Game& game) {
  // Gives exactly the copies that the next level takes, so a test that removes three knows that
  // three are missing. The level is set first because the display level is asked right after it.
  // There must be a next level, since the number of copies is dereferenced unchecked.
  Card& card = *game.Record().GetCardById(CardId::Swordsman, true);
  card.Level = 3, card.Quantity = *game.realm.state.meta.CopiesToReach(card.CardId, card.DisplayLevel() + 1);
  return game.realm.state.meta.GetNextCardUpgradeCost(card.CardId, card.DisplayLevel() + 1);
}

TEST(UpgradeFlow, ThePriceIsKnownBeforeAllCopiesAreThere) {
  Game game;
  const int price = MakeSwordsmanReady(game);
  game.Record().GetCardById(CardId::Swordsman, false)->Quantity -= 3;
  game.Record().PlayerProgress.Gold = price;
  // The rules are changed before the start, so the client begins with them. The lookup returns a
  // const rule, hence the cast.
  game.ChangeRules([](MetaRuleset& rules) {
    MetaCardRule& card = const_cast<MetaCardRule&>(*rules.GetCardRule(CardId::Swordsman));
    card.Stats = {{"maxHealth", "num;u;button"},
                  {"popupUnit", std::to_string(UnitId::Harbinger)},
                  {"damage;drainDamage", "num;u;popup"}};
  });
  game.Start();
  InfoPanelUI::Open(CardId::Swordsman);
  EXPECT_TRUE(game.Shows(kit::Grouped(price)));
  game.Tap("Health");
  EXPECT_TRUE(game.Shows("Harbinger") && game.Says("Drains")) << "the unit that it releases";
  game.Back();
  game.Tap("Upgrade");
  EXPECT_TRUE(game.Shows("Cards to the next level: 3"));
  // The missing copies are noticed on the client, and the server is not asked.
  EXPECT_EQ(game.Calls("levelupcard"), 0);
}

TEST(UpgradeFlow, ALateReplyCelebratesTheUpgradedCard) {
  Game game;
  MakeSwordsmanReady(game);
  game.Start();
  game.Delay("levelupcard", 3);
  InfoPanelUI::Open(CardId::Swordsman);
  game.Tap("Upgrade"), game.Back();
  // Another card's panel is open when the reply arrives. The celebration must follow the card that
  // was upgraded, not the one on view.
  InfoPanelUI::Open(CardId::Archer);
  EXPECT_TRUE(game.Shows("Slow connection"));
  ASSERT_TRUE(game.WaitFor([] { return Celebration::Now(); }));
  EXPECT_TRUE(game.Shows("Swordsman"));
  game.Run(4);
  // The quotes keep a 5 inside a longer number from matching. The card's Level goes from 3 to 4,
  // and the screen shows one more than that.
  EXPECT_NE(game.Screen().find("\"5\""), std::string::npos) << "its new level: " << game.Screen();
  const StatTable& swordsman = Session::Now()->battleRuleset->GetUnitRule(UnitId::Swordsman)->Stats;
  // Both values are cut to whole points before they are subtracted, so the gain fits the numbers
  // on the screen. With 1900 and 2100 that is 2 - 1 = 1, while 200 / 1000 would give 0.
  const int health = swordsman.At("maxHealth", 4) / 1000, before = swordsman.At("maxHealth", 3) / 1000;
  EXPECT_TRUE(game.ShowsRow("[Heart] Health " + kit::Grouped(health) + " " + kit::Gained(health - before)));
}

TEST(UpgradeFlow, TheBackKeyClosesTheCelebrationAtOnce) {
  Game game;
  MakeSwordsmanReady(game);
  game.Start();
  int experience = 0;
  // Subscribed before the upgrade so that no gain is missed. Closing the celebration early must
  // not cost the player the experience.
  const Subscription gains = Session::Now()->gained.Subscribe([&](const Gain& gain) { experience += gain.xp; });
  InfoPanelUI::Open(CardId::Swordsman);
  game.Tap(game.Reach("Upgrade"));
  ASSERT_TRUE(game.WaitFor([] { return Celebration::Now(); }));
  game.PressKey(Key::Back);
  EXPECT_TRUE(Celebration::Now()->Closing());
  EXPECT_GT(experience, 0);
}

TEST(UpgradeFlow, TheBackKeySparesACelebrationThatHasJustFollowedAnother) {
  Game game;
  game.Start();
  const auto& awards = Rules().KingdomAwards;
  const auto bringsKingdom = [](KingdomId kingdom) { return kingdom != KingdomId::None; };
  // The position in the list is the level that is passed on below, so this picks the lowest level
  // from 2 up that brings a kingdom. The rules must contain one.
  const auto award = std::find_if(awards.begin() + 2, awards.end(), bringsKingdom);  // nobody rises to the first level
  kit::OpenPopup(game.client.engine, BuildLevelUp, int(award - awards.begin()));
  game.Run(1);
  // The second press follows 0.1 after the first, when the next celebration may just have taken
  // the place of the level-up. That one has to stay open.
  for (int press = 0; press < 2; ++press) game.PressKey(Key::Back), game.Run(0.1);
  EXPECT_TRUE(game.Shows(Localised("NewKingdom")));
}

TEST(UpgradeFlow, MissingGoldIsPaidWithGemsIfThereAreAny) {
  Game game;
  const int price = MakeSwordsmanReady(game);
  game.Start();
  // This refers to the record itself: writing to it sets up the account, and reading it later
  // shows what the purchases left.
  PlayerProgress& has = game.Record().PlayerProgress;
  has.Gold = price - 100, has.Gems = 0;
  // Must come after the gold is set, because the price in gems is for the balance: here the
  // missing 100, not the whole price.
  const int gems = Rules().StoreRules.GemsRequiredForGoldBalance(price, has);
  game.Sync();
  InfoPanelUI::Open(CardId::Swordsman);
  game.Tap("Upgrade");
  EXPECT_TRUE(game.Shows("100 more needed"));
  EXPECT_NE(game.Screen().find('"' + std::to_string(gems) + '"'), std::string::npos) << game.Screen();
  game.Tap("Add for");
  EXPECT_TRUE(game.Shows("Not enough gems"));
  game.Tap("Win gems");
  EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); }));
  EXPECT_TRUE(game.Shows("Win gems")) << "in the shop";
  EXPECT_EQ(game.Calls("levelupcard"), 0);

  // One gem more than needed shows that the exact amount is taken. The gold ends at price - 100 +
  // 100 - price = 0.
  has.Gems = gems + 1;
  game.Sync();
  InfoPanelUI::Open(CardId::Swordsman);
  game.Tap("Upgrade"), game.Tap("Add for");
  EXPECT_EQ(game.Record().GetCardById(CardId::Swordsman)->Level, 4);
  EXPECT_EQ(has.Gold, 0);
  EXPECT_EQ(has.Gems, 1);
}

TEST(UpgradeFlow, GoldIsBoughtWithGems) {
  Game game;
  game.Start();
  const GoldStoreItemRule pack = Rules().StoreRules.GoldItems[0];
  PlayerProgress& has = game.Record().PlayerProgress;
  // Enough for one pack and a gem over. If the pack cost 60, the first purchase would leave 61 -
  // 60 = 1, and the second would be 59 short.
  has.Gold = 0, has.Gems = pack.GemCost + 1;
  for (DailyDeal& deal : game.Record().StoreContents.DailyDeals)
    if (deal.DealType == DailyDealType::Gold) deal.DealType = DailyDealType::Dust;  // it would have the pack's name
  game.Sync();
  game.Tap("Shop");
  for (int purchase = 0; purchase < 2; ++purchase) game.Tap("Pouch of Gold"), game.Tap("Buy"), game.Run(2);
  EXPECT_TRUE(game.Shows(std::to_string(pack.GemCost - 1) + " more needed"));
  EXPECT_EQ(has.Gems, 1);
  EXPECT_EQ(has.Gold, pack.GoldAmount);
  // The client's own copy has to agree with the record after the purchase that succeeded and the
  // one that did not.
  EXPECT_EQ(Mine().PlayerProgress.Gold, has.Gold);
}

TEST(UpgradeFlow, CraftedCardsAreShownEvenIfTheirPopupHasClosed) {
  Game game;
  game.SetLevel(5);
  game.Record().PlayerProgress.CraftingDust = game.Record().PlayerProgress.Gold = 5000;
  game.Start();
  int shown = 0;
  // Reveals is added as 0 or 1, so the sum of 2 at the end means one reveal for each round of the
  // loop.
  const Subscription gains = Session::Now()->gained.Subscribe([&](const Gain& gain) { shown += gain.Reveals(); });
  const int copies = game.Record().GetCardById(CardId::Swordsman)->Quantity;
  InfoPanelUI::Open(CardId::Swordsman);
  for (const double delay : {0, 3}) {  // while the ingredients fly, and before the reply
    game.Delay("performcrafting", delay);
    game.Tap("Make cards"), game.Tap("+"), game.Tap("+");
    // Two taps on the plus make two units, so the dust is twice the price of one. Both rounds
    // together add the four copies checked at the end.
    const std::string dust = kit::Grouped(2 * Rules().CraftingRules.craftingRarityRules[0].DustToCraft);
    EXPECT_NE(game.Screen().find('"' + dust + '"'), std::string::npos) << game.Screen();
    // The popup is closed right after the order, so the new cards have to be revealed without it.
    game.Tap("Craft"), game.Tap("Close");
    game.Run(4), game.Back();
  }
  EXPECT_EQ(shown, 2);
  EXPECT_EQ(game.Record().GetCardById(CardId::Swordsman)->Quantity, copies + 4);
}

}  // namespace
