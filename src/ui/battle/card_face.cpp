/*
 * Collects how a card looks for one player from the ruleset, the simulation and that player's
 * deck, and draws it. FaceOf copies everything into a plain value, so a face does not follow later
 * changes in the battle. AddCardFace builds the widgets from that value, also for the preview.
 */
#include "ui/battle/card_face.h"

#include "app/sprite_manager.h"
#include "battle/simulation/cards/card_factory.h"
#include "engine/ui/motions.h"
#include "shared_data/rules/battle_ruleset.h"
#include "ui/kit/panels.h"

using namespace kit;

CardFace FaceOf(const Seat& seat, int cardId, bool own) {
  const int player = seat.Side(own);
  const GameSimulationContext& context = *seat.context;
  CardFace face{.card = SpriteManager::CardOf(cardId)};
  if (const ::CardRule* rule = context.ruleset->GetCardRule(cardId)) face.unitId = rule->SpawnsUnit;
  face.isBlue = seat.IsBlue(own);
  // Kept before the battle's cost overwrites it: a card that usually costs 4 and now costs 3 is
  // marked as changed.
  const int usual = face.card.mana;
  face.card.mana = context.cardFactory->GetCardManaCost(cardId, player);
  face.isCostChanged = face.card.mana != usual;
  const PublicDeck& deck = seat.Profile(own).ActiveDeck;
  for (const bool troops : {false, true})
    for (const PublicCard& card : troops ? deck.TroopCards : deck.SpellCards) {
      if (card.CardId != cardId) continue;
      // The simulation's level counts from 0 and the shown one from 1, so a boosted 4 becomes 5. A
      // card in neither list keeps 0.
      face.level = context.GetCardBoostedLevel(player, cardId, card.Level) + 1;
      face.isRaised = context.IsCardBoosted(player, cardId) || (troops ? deck.TroopsBoosted : deck.SpellsBoosted);
    }
  return face;
}

Built<Playable> AddCardFace(Site at, const Placement& placement, const CardFace& face) {
  const float wide = placement.size.x;
  auto card = AddHandCard(at, placement, face.card, !face.isBlue);
  // The cost is the topmost label.
  if (face.isCostChanged) card->object.FindAllBelow<Label>().back()->color = tint::Gold;
  // At a width of 126 the disc is 34 wide; below about 118 it stays at 32.
  if (face.level > 0) AddLevelOf(card, Vec2{0.36f, 0.60f} * wide, std::max(0.27f * wide, 32.0f), face);
  return card;
}

// Blue discs are round, red ones have cut corners.
void AddLevelOf(Site at, Vec2 place, float size, const CardFace& face) {
  const Color top = face.isBlue ? tint::Blue : tint::Red, low = face.isBlue ? tint::BlueDeep : tint::RedDeep;
  auto disc = AddDisc(at, Middle(place, {size, size}), std::to_string(face.level), top, low, !face.isBlue);
  if (face.isRaised) disc->rect.FindBelow<Label>()->color = tint::Gold;
}

void PreviewCardUI::LoadCardUI(const CardFace& face, Vec2 screen) {
  // The old tween would go on shrinking the rect under the new card.
  shrinking.Kill();
  rect.DestroyChildren();
  rect.Make([&](Site at) { AddCardFace(at, Middle({}, {126, 174}), face)->ShowReady(1); });
  rect.SetScreenPosition(screen);
  rect.scale = {1, 1};
  shrinking = Play(ScaleTo(rect, 0, 0.5).Eased(Ease::InBack).RealTime());
}
