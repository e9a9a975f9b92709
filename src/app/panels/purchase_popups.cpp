/*
 * Offers a way out when a price exceeds what the player has. SellForGold buys at once if the gold
 * suffices and otherwise asks whether the missing part may be paid in gems, while BuildNoGems
 * leads to the shop's gems. Both popups get their picture and text from AddShortage and add their
 * own button.
 */
#include "app/panels/purchase_popups.h"

#include "app/parts/subject.h"
#include "app/screens.h"
#include "core/texts.h"
#include "engine/object/engine.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

Built<Popup> AddShortage(Site at, const std::string& title, Currency currency, const std::string& text) {
  auto popup = AddPopup(at, {.title = title, .size = {596, 556}});
  AddPicture(popup, FromTop({0, 200}, {180, 180}), Token(TokenOf(currency)));
  AddText(popup, FromTop({0, 336}, {500, 70}), text, Lines(Title(32)))->align.y = 0.5f;
  return popup;
}

Ref<Popup> BuildGoldForGems(Site at, int missingGold, int gems, std::function<void()> confirmed) {
  auto popup =
      AddShortage(at, Localised("NotEnoughGoldTitle"), Currency::Gold, Localised("MoreNeeded", Grouped(missingGold)));
  auto add = AddPrice(popup, FromBottom({0, 98}, {460, 106}), Localised("AddFor"), {Currency::Gems, gems});
  // The handler holds its own Ref, because the local popup is gone by the time the button is
  // pressed. The popup closes before the purchase is made.
  const auto pay = [popup = Ref<Popup>(*popup), confirmed = std::move(confirmed)] {
    popup->Close();
    confirmed();
  };
  add->Does(pay);
  if (Mine().StoreContents.RezoroRad) add->whenUnaffordable = pay;  // the server decides
  return popup;
}

}  // namespace

void SellForGold(PushButton& button, std::function<void(bool useGems)> buy) {
  button.Does([buy] { buy(false); });
  // This handler is stored in the button itself, so it can refer to the button directly. The
  // balance is read when the button is pressed: with a price of 500 and 420 gold, the question is
  // about 80.
  button.whenUnaffordable = [&button, buy] {
    const PlayerProgress& has = Mine().PlayerProgress;
    const int price = int(button.price->amount);
    if (has.Gold >= price) return buy(false);  // the player has received enough in the meantime
    const Ref<Popup> question =
        OpenPopup(button.engine, BuildGoldForGems, price - has.Gold,
                  Rules().StoreRules.GemsRequiredForGoldBalance(price, has), [buy] { buy(true); });
    // The gems were worked out once from the current rules, so the question must not outlive a
    // change of them.
    CloseWhen(*question, RulesChange());
    if (const Ref<Popup> sale = button.object.FindAbove<Popup>()) CloseWith(*question, sale);
  };
}

Ref<Popup> BuildNoGems(Site at, int64_t missing) {
  auto popup = AddShortage(at, Localised("NotEnoughGemsTitle"), Currency::Gems,
                           missing ? Localised("MoreNeeded", Grouped(missing)) : Localised("NotEnoughGems"));
  AddButton(popup, FromBottom({0, 98}, {460, 106}), Localised("WinGems"), Press::Call)
      ->Does([popup = Ref<Popup>(*popup)] {
        // The engine is fetched first, because closing the popups can take this one with them.
        Engine& engine = popup->engine;
        ClosePopups(engine);
        // Closes what is still open from the top down and stops at the first popup that is not
        // closable.
        for (Ref<Popup> sale = TopPopup(engine); sale && sale->closable; sale = TopPopup(engine)) sale->Close();
        Tell(&IRuneSelectionUI::Hide);
        if (IMainMenu* menu = IMainMenu::Now()) menu->scrollTo = "GEMS", menu->ScrollToPage(Tab::Shop);
      });
  return popup;
}
