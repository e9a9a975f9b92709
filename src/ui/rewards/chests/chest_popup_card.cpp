/*
 * Shows one card with its amount and chance, and opens the card's info panel when tapped.
 * AddChestCard makes it hidden, around a tile for card 0; Initialize then fills it in and makes it
 * visible.
 */
#include "ui/rewards/chests/chest_popup_card.h"

#include "app/sprite_manager.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/collection/cards/info_panel_ui.h"

void ChestPopupCard::Initialize(int card, int quantity, int chance) {
  cardId = card;
  // The tile has to be switched on as well, because SetEmpty switches off just the tile.
  object.SetActive(true), tile->object.SetActive(true);
  if (!Rules().GetCardRule(card)) return;  // newer than this client: the tile keeps its previous card
  tile->Show(SpriteManager::CardOf(card));
  // A chance of 100 is shown as guaranteed, one of 35 as a percentage.
  tile->state = {.note = chance == 100 ? Localised("Guaranteed") : Localised("PercentChance", chance)};
  quantityText->SetText("x" + std::to_string(quantity));
}

void ChestPopupCard::OnClick() { InfoPanelUI::Open(cardId); }

Built<ChestPopupCard> AddChestCard(Site at, const Placement& placement) {
  auto card = at.Add<ChestPopupCard>("Chest card", placement);
  card->tile = kit::AddCardTile(card, kit::Middle({}, placement.size), SpriteManager::CardOf(0));
  const Ref<ChestPopupCard> self(*card);
  card->tile->Does([self] { self->OnClick(); });
  card->tile->body->Make([&](Site body) {
    const float w = placement.size.x;
    auto amount = kit::AddDisc(body, kit::FromTop({w * 0.36f, w * 0.09f}, {w * 0.42f, w * 0.26f}), "", kit::tint::Blue,
                               kit::tint::BlueDeep);
    card->quantityText = amount->rect.FindBelow<Label>();
  });
  card->SetEmpty();
  return card;
}
