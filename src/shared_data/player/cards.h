// A player's cards and decks, and the parts of them that others can see and battles use. Levels start at 0, but are
// displayed from 1.
#pragma once

#include <string>
#include <vector>

#include "core/datetime.h"
#include "core/or_null.h"
#include "shared_data/rules/enums.h"

struct BattleRuleset;
struct MetaRuleset;

struct Card {
  int CardId = 0;
  int Quantity = 0;  // spare copies, which are consumed by upgrades
  int Level = 0;
  int TotalReceived = 0;

  int DisplayLevel() const { return Level + 1; }
  bool IsMaxLevel() const;
  bool CanUpgrade(const MetaRuleset& rules) const;
  float ProgressBarValue(const MetaRuleset& rules) const { return ProgressBarValue(rules, Quantity); }
  float ProgressBarValue(const MetaRuleset& rules, int count) const;
  std::string ProgressBarDisplayText(const MetaRuleset& rules) const { return ProgressBarDisplayText(rules, Quantity); }
  std::string ProgressBarDisplayText(const MetaRuleset& rules, int count) const;
  static std::vector<int> GetUpcomingCards(const MetaRuleset& ruleset, DateTime utcTime, CardType cardType);

  static constexpr auto Fields = FieldList(Field("CardId", &Card::CardId), Field("Quantity", &Card::Quantity),
                                           Field("Level", &Card::Level), Field("TotalReceived", &Card::TotalReceived));
};

struct Deck {
  OrNull<std::vector<int>> SpellCards;
  OrNull<std::vector<int>> TroopCards;

  bool ContainsCard(int card, CardType type) const;
  bool CanSwapCardForCard(int newCard, int cardIndex) const;
  bool SwapCardForCard(int newCard, int cardIndex);
  bool CanSwapTroop(int troopCard, int troopIndex) const;
  bool SwapTroop(int troopCard, int troopIndex);
  float AverageMana(const BattleRuleset& rules) const;  // NaN if none of the cards has a rule

  static constexpr auto Fields =
      FieldList(Field("SpellCards", &Deck::SpellCards), Field("TroopCards", &Deck::TroopCards));
};

struct PublicCard {
  int CardId = 0;  // 0 for an empty slot
  int Level = 0;

  int DisplayLevel() const { return Level + 1; }

  static constexpr auto Fields = FieldList(Field("CardId", &PublicCard::CardId), Field("Level", &PublicCard::Level));
};

struct PublicDeck {
  OrNull<std::vector<PublicCard>> SpellCards;
  OrNull<std::vector<PublicCard>> TroopCards;
  int RuneId = 0;
  int RuneLevel = 0;
  bool TroopsBoosted = false;  // runes set these two during a battle
  bool SpellsBoosted = false;

  float AverageMana(const BattleRuleset& rules) const;

  static constexpr auto Fields =
      FieldList(Field("SpellCards", &PublicDeck::SpellCards), Field("TroopCards", &PublicDeck::TroopCards),
                Field("RuneId", &PublicDeck::RuneId), Field("RuneLevel", &PublicDeck::RuneLevel),
                Field("TroopsBoosted", &PublicDeck::TroopsBoosted), Field("SpellsBoosted", &PublicDeck::SpellsBoosted));
};
