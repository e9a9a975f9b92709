/*
 * Keeps both card tabs, the deck buttons and the average mana in step with the player's record.
 * Initialize needs the parts made by the layout; after it, each change the session announces runs
 * RefreshUI, which redraws both tabs. Presses on library cards go to the tab of the card's type,
 * those on the deck to the visible tab. Choosing a deck moves the highlight at once and sends the
 * request; the refresh after the new record then starts the deck's animation.
 */
#include "ui/collection/decks/deck_building_ui.h"

#include <cmath>

#include "app/parts/info_popup_ui.h"
#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/words.h"
#include "webapi/card_requests.h"

void DeckBuildingUI::Initialize() {
  Listen(tabs->chosen, &DeckBuildingUI::ShowTab);
  ShowTab(0);
  // Set before the first refresh, so that RefreshUI finds no change of deck and opening the page
  // plays no animation.
  shownDeck = Mine().CurrentDeck;
  RefreshUI();
  Listen(Session::Now()->changed, &DeckBuildingUI::RefreshUI);
}

void DeckBuildingUI::RefreshUI() {
  const Player& player = Mine();
  spellTabUI->RefreshUI();
  warriorTabUI->RefreshUI();
  tabs->names[0]->SetText(Localised("Spells") + " " + spellTabUI->CardCountText());
  tabs->names[1]->SetText(Localised("Troops") + " " + warriorTabUI->CardCountText());
  tabs->badges[0]->count = CardsThatCanGrow(CardType::Spell);
  tabs->badges[1]->count = CardsThatCanGrow(CardType::Troop);
  // A mean over no cards would be 0 / 0, so NaN is shown as 0.
  const float mana = ChosenDeck().AverageMana(*Session::Now()->battleRuleset);
  averageMana->SetText(kit::Number(std::isnan(mana) ? 0 : mana, "N1"));
  HighlightDeck(player.CurrentDeck, false);
  // std::exchange stores the new deck and returns the old one, so a change is animated once: going
  // from deck 0 to 2 compares 0 with 2, the next refresh 2 with 2.
  if (std::exchange(shownDeck, player.CurrentDeck) != player.CurrentDeck) Shown().AnimateDeckChange();
}

void DeckBuildingUI::ResetUI() {
  RefreshUI();
  ShowCardScreen();
}

// ---- Tabs

void DeckBuildingUI::ShowCardScreen() { ShowTab(0); }
void DeckBuildingUI::ShowUnitScreen() { ShowTab(1); }

void DeckBuildingUI::ShowTab(int tab) {
  tabs->here = tab;
  spellTabUI->DeSelectEverything(), warriorTabUI->DeSelectEverything();
  spellTabUI->object.SetActive(tab == 0), warriorTabUI->object.SetActive(tab == 1);
  // Both tabs share one scroll view. Without this, a fling begun on one tab would carry on over
  // the other.
  scroll->velocity = {};
  scroll->content->position.y = 0;
}

DeckBuildingCardTabUI& DeckBuildingUI::TabOf(int cardId) const {
  const MetaCardRule* rule = Rules().GetCardRule(cardId);
  // An unknown card, like any that is not a troop, counts as a spell, so there is always a tab to
  // return.
  return rule && rule->CardType == CardType::Troop ? *warriorTabUI : *spellTabUI;
}
void DeckBuildingUI::OnLibraryPress(DeckBuildingCardUI& card) { TabOf(card.cardId).OnLibraryPress(card); }
void DeckBuildingUI::OnDeckPress(DeckBuildingCardUI& card, int slotIndex) { Shown().OnDeckPress(card, slotIndex); }
void DeckBuildingUI::OnUseButtonPress(int cardId) {
  DeckBuildingCardTabUI& tab = TabOf(cardId);
  // The tab has to change first: ShowTab deselects everything on both tabs, which must not happen
  // after the card has been chosen. The comparison gives 1 for troops and 0 for spells, the
  // numbers of the tabs.
  if (&tab != &Shown()) ShowTab(&tab == warriorTabUI.Get());
  tab.OnUseButtonPress(cardId);
}

// ---- Decks

void DeckBuildingUI::SelectDeck(int deckIndex) {
  if (Mine().CurrentDeck == deckIndex) return;
  HighlightDeck(deckIndex, true);
  SwitchDeckWebRequest::Send(deckIndex, {});
}

void DeckBuildingUI::HighlightDeck(int deckIndex, bool animate) {
  for (size_t i = 0; i < deckSelectionButton.size(); ++i)
    deckSelectionButton[i]->press = int(i) == deckIndex ? kit::Press::Offer : kit::Press::Quiet;
  // As size_t, a negative index becomes huge, so one comparison rejects both ends. A refresh
  // leaves a running move alone, or the highlight would jump to its goal.
  if (size_t(deckIndex) >= deckSelectionButton.size() || (!animate && highlighting.Playing())) return;
  Rect& chosen = deckSelectionButton[size_t(deckIndex)]->rect;
  highlighting.Kill();
  if (!animate) return void(deckSelectionHighlight->rect.position.x = chosen.position.x);
  highlighting = Play(MoveXTo(deckSelectionHighlight->rect, chosen.position.x, 0.2)
                          .Eased(Ease::OutCubic)
                          .With(PunchScale(chosen, 0.1f, 0.35, 1, 0))
                          .RealTime());
}

// ---- Order

void DeckBuildingUI::ToggleSort() {
  // Goes round: Cost, Rarity, Tier, then (2 + 1) % 3 = 0, Cost again.
  currentSort = CardSorting((int(currentSort) + 1) % 3);
  SortCards();
}
void DeckBuildingUI::SortCards() {
  for (const Ref<DeckBuildingCardTabUI>& tab : {spellTabUI, warriorTabUI}) {
    tab->SortCards(currentSort);
    tab->AnimateCardSortChange();
  }
}

// ---- Other buttons

void DeckBuildingUI::FightTrainer() {
  const Session& session = *Session::Now();
  IRuneSelectionUI* runes = IRuneSelectionUI::Now();
  // Without the rune screen, or below its level, the fight starts directly; otherwise the rune
  // screen gets it as a callback.
  if (!runes || session.player->PlayerProgress.Level < session.metaRuleset->RuneUnlockLevel)
    return PlayerModelCoordinator::Now()->PlayAppropriateTrainer();
  runes->Show(BattleKind::Trainer, [] { PlayerModelCoordinator::Now()->PlayAppropriateTrainer(); });
}

void DeckBuildingUI::OpenDustInfoUI() { ExplainCrafting(Localised("Dust"), "Dust", Localised("DustInfo")); }
void DeckBuildingUI::OpenUniversalInfoUI() {
  ExplainCrafting(Localised("UniversalRarity"), "Wild card 0", Localised("UniversalInfo"));
}
void DeckBuildingUI::ExplainCrafting(const std::string& title, const std::string& token, const std::string& text) {
  const CraftingRules& rules = Rules().CraftingRules;
  const bool open = rules.CraftingEnabled && Mine().PlayerProgress.Level >= rules.UnlockLevel;
  const std::string when = open ? "" : "\n" + Localised("UnlockCrafting", rules.UnlockLevel + 1);
  InfoPopupUI::Now()->ShowInfo({.info = text + when, .title = title, .token = token});
}
