/*
 * Keeps the shop's tiles in step with the player's record and the rules, and guides the change
 * from old deals to new ones. RefreshShopContents runs on each change of the session and refills
 * the tiles; WatchRotation runs about once a second and decides whether deals are shown, animated
 * or requested. The stored rotation number tells whether the player has seen the present deals,
 * and `current` whether the page is open. New deals stay invisible until both allow them to turn
 * over.
 */
#include "ui/menu/shop/shop_ui.h"

#include "app/player_model_coordinator.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/menu/shop/purchases.h"
#include "webapi/store_requests.h"

namespace {

constexpr const char* AnimatedRotation = "StoreAnimationRotation";  // whose deals the player has seen turn over

const StoreContents& Store() { return Mine().StoreContents; }
bool DealsAreNew() { return Session::Now()->TheStore().GetInt(AnimatedRotation) != Store().RotationCount; }

// Adds or removes tiles until there are `count`. New rules may sell more things, or fewer.
void Stock(std::vector<Ref<ShopTile>>& tiles, Rect& grid, size_t count, std::function<void(size_t)> open) {
  // Tiles are removed from the end, so each remaining tile keeps the index that its click handler
  // has captured.
  for (; tiles.size() > count; tiles.pop_back()) tiles.back()->object.Destroy();
  for (size_t i = tiles.size(); i < count; ++i) {
    const Ref<ShopTile> tile = tiles.emplace_back(grid.Make(AddShopTile));
    tile->Listen(tile->clicked, [open, i] { open(i); });
  }
}

}  // namespace

void ShopUI::WhenCreated() {
  Listen(Session::Now()->changed, &ShopUI::RefreshShopContents);
  RefreshShopContents();
}

void ShopUI::RefreshShopContents() {
  const auto& deals = Store().DailyDeals;
  // Stock comes before the loop, which relies on one tile for each deal.
  Stock(parts.deals, *parts.dealGrid, deals.size(), [this](size_t i) { OpenDeal(engine, int(i)); });
  for (size_t i = 0; i < deals.size(); ++i) {
    const Goods goods = GoodsOf(deals[i]);
    parts.deals[i]->object.SetActive(!goods.locked.empty() ||
                                     !goods.name.empty());  // or the rules lack its card or chest
    parts.deals[i]->Show(goods);
  }
  const auto& packs = Rules().StoreRules.GoldItems;
  // Reads the rules again at the tap instead of capturing `packs`, which refers to rules that may
  // have been replaced.
  Stock(parts.gold, *parts.goldGrid, packs.size(),
        [this](size_t i) { OpenGoldPack(engine, Rules().StoreRules.GoldItems[i]); });
  for (size_t i = 0; i < packs.size(); ++i) parts.gold[i]->Show(GoldGoods(packs[i]));
  const std::vector<int> chests = ChestsForSale();
  // Takes the chest from the tile, so the popup always matches what the player sees there.
  Stock(parts.chests, *parts.chestGrid, chests.size(),
        [this](size_t i) { OpenChestForSale(parts.chests[i]->Shown().chest); });
  for (size_t i = 0; i < chests.size(); ++i) parts.chests[i]->Show(ChestGoods(chests[i]));
  nextShopTimerUpdate = 0;
  WatchRotation();
}

void ShopUI::EachFrame() {
  if (Time().unscaled >= nextShopTimerUpdate) WatchRotation();
}

// Deals disappear shortly before they end. New ones are requested when they are due, and again if none arrive.
void ShopUI::WatchRotation() {
  constexpr double AsksAgainAfter = 15;
  nextShopTimerUpdate = Time().unscaled + 1;
  const Session& session = *Session::Now();
  const double left = (Store().NextStoreRotation - session.ClientTimeUTC()).TotalSeconds();
  parts.shopResetTimer->end = Store().NextStoreRotation;
  parts.shopResetTimer->object.SetActive(!PlayerModelCoordinator::Now()->IsGuided());
  const bool ending = DealsAreEnding(Store());
  // DoDealAnimations records the rotation, after which DealsAreNew is false and the next line
  // makes the tiles visible. In the opposite order they would stay hidden until the next check.
  if (!ending && current && DealsAreNew()) DoDealAnimations();
  ShowDeals(!ending && !DealsAreNew());
  // If the time runs out at 100 and no new deals arrive, the next request follows at about 115.
  if (left > 0 || Time().unscaled < mayAskAgain) return;
  mayAskAgain = Time().unscaled + AsksAgainAfter;
  FetchStoreContentsWebRequest::Send();
}

void ShopUI::ShowDeals(bool shown) {
  // Uses the scale, because the active state already says whether a tile has anything to show, and
  // DoDealAnimations reads it.
  for (const Ref<ShopTile>& tile : parts.deals) tile->rect.scale = shown ? Vec2{1, 1} : Vec2{0, 0};
}

void ShopUI::DoDealAnimations() {
  Session::Now()->TheStore().Set(AnimatedRotation, Store().RotationCount);
  // Each tile starts 0.1 seconds after the one before it: the first at once, the sixth after 0.5.
  for (size_t i = 0; i < parts.deals.size(); ++i)
    if (parts.deals[i]->Active()) parts.deals[i]->TurnOver(0.1 * double(i));
}

void ShopUI::OnScrollToComplete() {
  // Must be set before WatchRotation, which turns new deals over only on an open page.
  current = true;
  parts.offers->SetSeen(true);
  WatchRotation();
}

void ShopUI::ResetUI() {
  current = false;
  parts.offers->SetSeen(false);
  parts.firstGems->SetActive(false);
  parts.window->velocity = {};
  parts.window->SetPosition({0, 1});
}

void ShopUI::ScrollTo(std::string_view part) {
  // An unknown name finds no heading and scrolls to the top, like an empty one.
  const Ref<Rect> heading = part == "GOLD"     ? parts.goldHeading
                            : part == "GEMS"   ? parts.gemsHeading
                            : part == "CHESTS" ? parts.chestsHeading
                            : part == "CARDS"  ? parts.dealsHeading
                                               : Ref<Rect>();
  Rect& content = *parts.window->content;
  const float room = std::max(0.0f, content.Height() - parts.window->rect.Height());
  constexpr float Portrait = 26;  // the player's portrait extends this far below the header
  // Finds the upper edge of the heading. At y = -900, with a height of 60 and a pivot of 0.5, it
  // is 900 - 30 - 26 = 844; with room for only 700, the page stops at its end.
  const float top = heading ? -heading->position.y - heading->size.y * (1 - heading->pivot.y) - Portrait : 0;
  // Ends any scrolling by the player's finger first, which would compete with the animation.
  parts.window->Stop();
  Play(MoveYTo(content, std::clamp(top, 0.0f, room), 0.5).Eased(Ease::InOutCubic).RealTime());
}
