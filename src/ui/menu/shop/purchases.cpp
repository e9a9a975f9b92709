/*
 * Opens the popups in which deals, chests and gold packs are bought. Each Open function describes
 * what is sold as Goods and passes on a callback that places the paying button; chests go to
 * UnlockChestPopup, the rest to BuildPurchase. The callbacks end in AddSale, which guards against
 * repeated taps and closes the popup once the request has succeeded. They keep ids, slots and
 * prices rather than references, because the player's record can change while a popup is open.
 */
#include "ui/menu/shop/purchases.h"

#include "app/panels/purchase_popups.h"
#include "app/parts/asks.h"
#include "app/parts/subject.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/words.h"
#include "ui/menu/shop/goods.h"
#include "ui/rewards/chests/unlock_chest_popup.h"
#include "webapi/store_requests.h"

using namespace kit;

namespace {

// Shows the goods, their number, and how many the player owns.
Ref<Popup> BuildPurchase(Site at, const Goods& goods, const std::function<void(Site, const Placement&)>& addSale) {
  auto popup = AddPopup(at, {.title = goods.note.empty() ? goods.name : goods.note, .size = {600, 600}});
  // The goods were worked out from the rules, so the popup does not outlive them.
  CloseWhen(*popup, RulesChange());
  const bool isCard = goods.card != 0;
  if (isCard) {
    AddGoods(popup, FromTop({-130, 236}, {220, TileHeight(220)}), goods);
    AddRarity(popup, FromTop({142, 150}, {230, 44}), SpriteManager::CardOf(goods.card).rarity);
    AddAmount(popup, FromTop({150, 226}, {220, 56}), "Cards", "x" + Grouped(goods.count));
    AddButton(popup, FromTop({150, 316}, {220, 84}), Localised("Info"), Press::Quiet)->Does([id = goods.card] {
      // Looked up at the tap, so the panel shows the level the card has by then. A card the player
      // lacks opens at level 0, marked as not owned.
      const Card* own = Mine().GetCardById(id);
      InfoPanelUI::Open({.CardId = id, .Level = own ? own->Level : 0}, own != nullptr);
    });
  } else {
    AddGoods(popup, FromTop({0, 204}, goods.secret ? Vec2{160, 220} : Vec2{240, 220}), goods);
    AddText(popup, FromTop({0, 358}, {500, 44}), goods.count ? "x" + Grouped(goods.count) : goods.name, Title(34));
    if (!goods.use.empty())
      AddText(popup, FromTop({0, 406}, {500, 56}), goods.use, Lines(Words(22)))->align = {0.5f, 0.5f};
    if (goods.has) AddText(popup, FromTop({0, 400}, {500, 30}), Localised("YouHave", Grouped(*goods.has)), Words(22));
  }
  // FullPrice divides by percentPaid and reads the price, so both must be set. A price of 80 at 80
  // percent gives 80 / 0.8 = 100.
  if (goods.percentPaid > 0)
    AddText(popup, FromBottom({0, 180}, {500, 30}), Localised("InsteadOf", Grouped(goods.FullPrice())),
            Words(22, tint::Muted));
  addSale(popup, FromBottom({0, 100}, {460, 106}));
  return popup;
}

void ShowChestContents(const Goods& goods, int tier, std::function<void(Site, const Placement&)> addSale) {
  Tell(&UnlockChestPopup::Show, UnlockChestPopup::Chest{.name = goods.name,
                                                        .id = goods.chest,
                                                        .tier = tier,
                                                        .addSale = std::move(addSale),
                                                        .fullPrice = goods.percentPaid ? goods.FullPrice() : 0});
}

}  // namespace

// The button must stand inside a popup: `buy` looks for one above it and sends nothing if there is
// none.
void AddSale(Site board, const Placement& placement, const Price& price,
             const std::function<void(bool useGems, const Asker& asker)>& send) {
  auto button = price.amount == 0 ? AddButton(board, placement, Localised("Free"), Press::Call)
                                  : AddPrice(board, placement, Localised("Buy"), price);
  // Holds a Ref, not the button itself, since an answer can arrive after the popup and its button
  // are gone.
  const auto buy = [button = Ref<PushButton>(*button), send](bool useGems) {
    if (!button || button->busy) return;
    const Ref<Popup> popup = button->object.FindAbove<Popup>();
    if (!popup || popup->Closing()) return;  // the player has left, or the offer is over
    send(useGems, Asks(*button, [popup, button] {
           if (!popup) return;
           if (button) button->busy = true;  // ignores a second tap while the popup closes
           popup->Close();
         }));
  };
  // SellForGold receives `buy` and chooses its argument. The other ways to pay pass false for
  // useGems.
  if (price.amount > 0 && price.currency == Currency::Gold) return SellForGold(*button, buy);
  button->Does([buy] { buy(false); });
  // With RezoroRad set, the request is sent even if the player cannot afford the price.
  if (Mine().StoreContents.RezoroRad) button->whenUnaffordable = [buy] { buy(false); };
}

// Stays true once the time has passed, as the difference turns negative. With a rotation at
// 12:00:00 it is still false at 11:59:57 exactly, and true from then on until the record names a
// later time.
bool DealsAreEnding(const StoreContents& store) {
  return store.NextStoreRotation - Session::Now()->ClientTimeUTC() < TimeSpan::Seconds(3);
}

void OpenDeal(Engine& engine, int slot) {
  const StoreContents& store = Mine().StoreContents;
  if (slot < 0 || slot >= int(store.DailyDeals.size()) || DealsAreEnding(store)) return;
  const Goods goods = GoodsOf(store.DailyDeals[size_t(slot)]);
  // The tile may show goods that are sold or cannot be had now. Past this line the price can be
  // dereferenced.
  if (!goods.price || !goods.sold.empty()) return;
  const auto addSale = [slot, rotation = store.RotationCount, price = *goods.price](Site at, const Placement& place) {
    // The slot alone does not identify a deal, since after a rotation it holds another one. The
    // rotation count is therefore compared here and also sent with the purchase.
    CloseWhen(*at->FindAbove<Popup>(), [=] {
      const StoreContents& now = Mine().StoreContents;
      const DailyDeal* deal = EntryAt(now.DailyDeals, slot);
      return now.RotationCount != rotation || !deal || deal->Purchased || DealsAreEnding(now);
    });
    AddSale(at, place, price, [=](bool useGems, const Asker& asker) {
      PurchaseDailyDealWebRequest::Send(slot, rotation, useGems, asker);
    });
  };
  // The cast to void gives both branches the same type, as OpenPopup returns a value.
  goods.chest ? ShowChestContents(goods, Mine().PlayerProgress.Tier, addSale)
              : void(OpenPopup(engine, BuildPurchase, goods, addSale));
}

void OpenChestForSale(int chestId) {
  const Goods goods = ChestGoods(chestId);
  const int tier = Mine().CappedDisplayTier() - 1;  // the same as on its tile
  // The contents are listed for one tier. If the player's tier changes meanwhile, the popup closes
  // rather than offer a chest with outdated contents.
  ShowChestContents(goods, tier, [=](Site at, const Placement& place) {
    CloseWhen(*at->FindAbove<Popup>(), [=] { return Mine().CappedDisplayTier() - 1 != tier; });
    AddSale(at, place, *goods.price, [=](bool, const Asker& asker) { PurchaseChestWebRequest::Send(chestId, asker); });
  });
}

void OpenGoldPack(Engine& engine, const GoldStoreItemRule& pack) {
  OpenPopup(engine, BuildPurchase, GoldGoods(pack),
            [id = pack.GoldId, price = Price{Currency::Gems, pack.GemCost}](Site at, const Placement& place) {
              AddSale(at, place, price, [=](bool, const Asker& asker) { PurchaseGoldWebRequest::Send(id, asker); });
            });
}
