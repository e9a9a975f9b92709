/*
 * Runs the crafting popup: the tab sets the type of craft, the slider the count, and both feed a
 * preview of costs and result. RefreshUI rebuilds the table for a new tab or player record, while
 * ShowNumbers only rewrites the texts for a new count. Make sends the request and holds further
 * crafts back until the reply and the flying ingredients are done. What was gained waits in
 * `result` and is passed to the session by HandOutResult, either at the end of the animation or
 * when the popup closes.
 */
#include "ui/collection/cards/crafting_ui.h"

#include "app/parts/asks.h"
#include "app/parts/subject.h"
#include "app/sprite_manager.h"
#include "core/format.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/crafting.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/cards.h"
#include "ui/kit/inputs.h"
#include "ui/kit/notices.h"
#include "ui/kit/panels.h"
#include "ui/kit/words.h"
#include "webapi/card_requests.h"

using namespace kit;

namespace {

// The least time between the tap and the result of a granted craft, so that the ingredients can be
// seen flying.
constexpr double PourSeconds = 0.9;

::Rarity CraftRarity(int cardId) {
  const MetaCardRule* rule = Rules().GetCardRule(cardId);
  return rule ? rule->Rarity : ::Rarity::Common;  // withdrawn: the popup is closing
}
CraftingRarityRule PriceOf(int cardId) {
  return ValueAt(Rules().CraftingRules.craftingRarityRules, int(CraftRarity(cardId)));
}
std::string Universal(int cardId) { return "Wild card " + std::to_string(int(CraftRarity(cardId))); }

// Explains why the count cannot exceed `most`. Salvage and universal cards have one reason each;
// for dust crafting the card's own cap is tested before the currencies.
std::string WhyNoMore(CraftingType type, int cardId, int most) {
  if (type == CraftingType::Salvage) return Localised("CraftAtMost", Grouped(most));
  if (type == CraftingType::UniversalCard) return Localised("CraftLacks", Localised("UniversalRarity"));
  if (most == Mine().GetMaximumCraftableCardCount(Rules(), cardId)) return Localised("CraftCap");
  // Tests whether the dust pays for one card more than `most`. With 450 dust, a price of 100 and
  // `most` 4, 450 / 5 = 90 is below 100, so dust is lacking; otherwise gold is named. The divisor
  // is at least 1 even when nothing can be made.
  const bool dust = Mine().PlayerProgress.CraftingDust / (most + 1) < PriceOf(cardId).DustToCraft;
  return Localised("CraftLacks", NameOf(dust ? Currency::Dust : Currency::Gold));
}

}  // namespace

void CraftingUI::WhenCreated() {
  parts.slider->whole = true;
  // The count goes back to 0 because the limit of one type says nothing about another.
  Listen(parts.tabs->chosen, [this](int tab) { type = CraftingType(tab), parts.slider->Set(0), RefreshUI(); });
  // A record that changes during a craft is not drawn at once, as that would rebuild the table
  // under the flying ingredients. Make refreshes when it has finished.
  Listen(Session::Now()->changed, [this] {
    if (!craftingInProgress) RefreshUI();
  });
  // Hands out a result that is still waiting if the popup closes before the animation has ended.
  Listen(parts.popup->closed, &CraftingUI::HandOutResult);
  parts.less->Does([this] { StepBy(-1); });
  parts.more->Does([this] { StepBy(1); });
  parts.make->Does([this] { Make(); });
  // Heroic cards are mostly upgraded with universal cards.
  if (CraftRarity(cardId) == ::Rarity::Heroic) parts.tabs->Choose(int(CraftingType::UniversalCard));
  RefreshUI();
}

void CraftingUI::EachFrame() {
  // The slider is polled, so dragging, the step buttons and a reset all update the texts through
  // this one place.
  if (!craftingInProgress && int(parts.slider->Value()) != shownCount) ShowNumbers();
}

void CraftingUI::StepBy(int count) {
  const int wanted = int(parts.slider->Value()) + count;
  // A step beyond the limit leaves the slider alone and tells the player the reason; a step below
  // 0 stays at 0.
  if (wanted > most) return Say(engine, WhyNoMore(type, cardId, most));
  parts.slider->Set(float(std::max(wanted, 0)));
}

// ---- Ingredients and result

void CraftingUI::RefreshUI() {
  most = MostToCraft(Mine(), Rules(), type, cardId);
  // The slider's range stays at least 1 long even if nothing can be made. It is then locked, and
  // its value is held to the real `most`, 0.
  parts.slider->most = float(std::max(most, 1));
  parts.slider->interactable = most > 0;
  parts.slider->Set(std::min(parts.slider->Value(), float(most)));
  parts.table->DestroyChildren();
  // These pointed into the table just cleared. Only those of the current type are set again, and
  // ShowNumbers relies on that to tell universal cards from salvage.
  ingredient = secondIngredient = yield = {}, meter = {};
  parts.table->Make([&](Site table) {
    const bool salvages = type == CraftingType::Salvage;
    const float outer = 160;
    auto well = table.Add("Well", Middle({salvages ? outer : -outer, 0}, {260, 250}));
    AddWell(well, All(), Rgb(0x4A3028, 0.85f), 16);
    AddArrow(table, Middle({}, {44, 44}), 0, tint::Gold);
    auto tile = AddCardTile(table, Middle({salvages ? -outer : outer, 0}, {168, TileHeight(168)}),
                            SpriteManager::CardOf(cardId), SpriteManager::StateOf(Mine(), cardId));
    tile->interactable = false;
    meter = tile->meter;
    // The direction of the flight: ingredients go from the well to the card, salvaged copies from
    // the card to the well.
    from = salvages ? tile->rect : *well, to = salvages ? *well : tile->rect;
    if (type == CraftingType::Dust) {
      const auto line = [&](float up, const char* token, int has) {
        AddPicture(well, Middle({-70, up}, {76, 76}), Token(token));
        AddText(well, Middle({46, up - 22}, {130, 26}), Localised("CraftOf", Grouped(has)), Words(18, tint::Muted));
        return Ref<Label>(AddText(well, Middle({46, up + 10}, {130, 36}), "", Title(28)));
      };
      ingredient = line(58, "Dust", Mine().PlayerProgress.CraftingDust);
      secondIngredient = line(-58, "Coin", Mine().PlayerProgress.Gold);
    } else if (type == CraftingType::UniversalCard) {
      AddPicture(well, Middle({0, 24}, {150, 150}), Token(Universal(cardId)));
      ingredient = AddText(well, Middle({0, -88}, {230, 36}), "", Title(26));
    } else {
      AddPicture(well, Middle({0, 30}, {150, 150}), Token("Dust"));
      yield = AddText(well, Middle({0, -84}, {230, 40}), "", Title(28, tint::Gain));
    }
    return 0;
  });
  const CraftingRarityRule price = PriceOf(cardId);
  parts.price->SetText(type == CraftingType::Dust
                           ? Localised("CraftPriceDust", Grouped(price.DustToCraft), Grouped(price.GoldToCraft))
                       : type == CraftingType::UniversalCard
                           ? Localised("CraftPriceUniversal")
                           : Localised("CraftPriceSalvage", price.MinDustFromSalvage, price.MaxDustFromSalvage));
  ShowNumbers();
}

void CraftingUI::ShowNumbers() {
  // `shownCount` is set here so that EachFrame stays quiet until the slider moves on.
  const int count = shownCount = int(parts.slider->Value());
  const CraftingRarityRule price = PriceOf(cardId);
  const bool salvages = type == CraftingType::Salvage;
  parts.count->SetText(Localised("CraftCards", Grouped(count)));
  parts.limit->SetText(count < most ? Localised("CraftAtMost", Grouped(most)) : WhyNoMore(type, cardId, most));
  const char* verb = salvages ? "CraftSalvage" : type == CraftingType::UniversalCard ? "CraftSwap" : "CraftMake";
  parts.make->text = Localised(verb, Grouped(count));
  parts.make->interactable = count > 0;
  if (type == CraftingType::Dust) {
    // Multiplied in 64 bits, since a large count times the price could exceed an int.
    ingredient->SetText(Grouped(int64_t(count) * price.DustToCraft));
    secondIngredient->SetText(Grouped(int64_t(count) * price.GoldToCraft));
  } else if (ingredient) {
    // A player without a record for this universal card has 0 of them.
    const Card* universal = Mine().GetUniversalCardProgress(CraftRarity(cardId));
    ingredient->SetText(Grouped(count) + " " + Localised("CraftOf", Grouped(universal ? universal->Quantity : 0)));
  } else {
    // Salvage yields a range: 3 copies at 5 to 8 dust each show 15 to 24. With no copies chosen a
    // plain 0 stands there.
    yield->SetText(count ? Localised("CraftDustRange", Grouped(count * price.MinDustFromSalvage),
                                     Grouped(count * price.MaxDustFromSalvage))
                         : "0");
  }
  // The card's meter previews the result.
  const kit::CardState now = SpriteManager::StateOf(Mine(), cardId);
  // With 10 copies and a count of 3, salvage previews 7 and crafting 13.
  meter->have = float(now.copies + (salvages ? -count : count));
  meter->fill = count == 0 ? Fill::Plain : salvages ? Fill::Time : Fill::Gain;
}

// ---- Crafting

// The ingredients fly over while the request is running. The result is shown once both have finished.
void CraftingUI::Make() {
  const int count = int(parts.slider->Value());
  // A second tap while a request is running must not send another one.
  if (count < 1 || craftingInProgress) return;
  craftingInProgress = true;
  // Keeps the player from closing the popup until the reply has been dealt with below.
  parts.popup->closable = false;
  const double began = Time().unscaled;
  const auto [poured, sound] = type == CraftingType::UniversalCard ? std::pair(Universal(cardId), "Card")
                               : type == CraftingType::Dust        ? std::pair(std::string("Dust"), "dustDecreaseSound")
                                                            : std::pair(std::string("Cards"), "dustIncreaseSound");
  // The number of flying pictures only hints at the count: 1 card sends 4, and 7 or more send 10.
  FlyTo(
      engine, from->ScreenPosition(), to, poured, std::min(count + 3, 10), [](int) {}, sound);
  PlaySound(engine, type == CraftingType::UniversalCard ? "UI_CraftUniversal" : "UI_Salvage");
  Asker asker = Asks(*parts.make);
  // Wraps the handler that Asks supplied, so the button too learns of the answer only after the
  // pause.
  asker.answered = WhileAlive([this, began, answered = asker.answered](bool granted) {
    // A reply after 0.3 seconds waits 0.6 more, and one after 2 seconds gives a negative rest,
    // which is cut to 0 below. A refusal is not delayed.
    const double left = granted ? PourSeconds - (Time().unscaled - began) : 0;
    Play(Motion().Pause(std::max(left, 0.0)).RealTime().WhenDone([this, answered, granted] {
      answered(granted);
      // Cleared before the result is raised and the table rebuilt, so that changes to the record
      // are drawn again from here on.
      craftingInProgress = false;
      parts.popup->closable = true;
      parts.slider->Set(0);
      HandOutResult();
      RefreshUI();
    }));
  });
  // Holds a reference to test instead of using WhileAlive, because the gain has to reach the
  // session even if the popup has gone.
  const auto made = [self = Ref<CraftingUI>(*this)](const CraftingPayload& crafting) {
    Gain gain{.dust = crafting.DustGained, .player = Session::Now()->player};
    if (crafting.cardAward.Quantity > 0) gain.cards = {crafting.cardAward};
    // With no popup left to show it, the gain is raised at once and without a starting place.
    if (!self || self->parts.popup->Closing()) return Session::Now()->gained.Raise(gain);
    gain.from = self->to;
    self->result = std::move(gain);
  };
  AttemptCraftWebRequest::Send(cardId, type, count, made, std::move(asker));
}

void CraftingUI::HandOutResult() {
  // The exchange empties `result` before the gain is raised, so a later call, such as the one on
  // closing, cannot hand it out twice.
  if (result) Session::Now()->gained.Raise(*std::exchange(result, {}));
}

// ---- Layout

Ref<Popup> BuildCrafting(Site at, int cardId) {
  auto popup = AddPopup(at, {.title = SpriteManager::CardOf(cardId).name, .size = {680, 950}});
  // Prices and limits come from the rules, so the popup does not outlive a change of them.
  CloseWhen(*popup, RulesChange());
  const Ref<CraftingUI> self = popup.AddComponent<CraftingUI>();
  // WhenCreated reads the card id and every interactive part, so all of them must be filled in
  // before it runs.
  self->cardId = cardId;
  CraftingUI::Parts& parts = self->parts;
  parts.popup = popup;
  parts.tabs = AddTabs(popup, FromTop({0, 116}, {620, 72}),
                       {Localised("CraftTabDust"), Localised("CraftTabUniversal"), Localised("CraftTabSalvage")});
  parts.table = popup.Add("Table", FromTop({0, 300}, {620, 270}));
  parts.count = AddText(popup, FromTop({0, 506}, {560, 56}), "", Title(44));
  parts.less = AddButton(popup, FromTop({-264, 598}, {92, 92}), "−", Press::Offer);
  parts.more = AddButton(popup, FromTop({264, 598}, {92, 92}), "+", Press::Offer);
  parts.slider = AddSlider(popup, FromTop({0, 598}, {400, 60}), 0);
  parts.limit = AddText(popup, FromTop({0, 668}, {560, 30}), "", Words(20));
  parts.make = AddButton(popup, FromTop({0, 790}, {600, 112}), "", Press::Call);
  parts.make->rect.name = "Craft";
  parts.price = AddText(popup, FromTop({0, 884}, {600, 30}), "", Words(20, tint::Muted));
  return popup;
}
