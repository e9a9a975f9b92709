// All cards, units, runes and states that this client knows. They are defined once, in the tables of the rules
// (assets/rules/source); the build generates their ids (catalogue/cards.h, units.h, runes.h, states.h) and names from
// these. Include a list of ids only where single ones are needed: it changes with every new entry.
//
// A name is the stem of texts ("Fireball_Name"), pictures and sounds. Ids that come from servers, rules and other
// players may be newer than this client; their names are empty.
#pragma once

#include <span>
#include <string_view>

namespace CardId {
enum Id : int;
std::string_view NameOf(int cardId);
std::span<const std::string_view> Names();  // by id, from "None" on
}  // namespace CardId

namespace UnitId {
enum Id : int;
std::string_view NameOf(int unitId);
std::span<const std::string_view> Names();
}  // namespace UnitId

namespace RuneId {
enum Id : int;
std::string_view NameOf(int runeId);
}  // namespace RuneId

// The visible effects on a unit.
enum class UnitEffectId : int;
std::string_view NameOf(UnitEffectId state);
