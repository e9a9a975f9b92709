// All cards, units, runes and unit effects that this client knows. They are defined in the source tables of the rules
// (assets/rules/source). The build generates their names and ids from these tables (catalogue/cards.h, units.h, runes.h
// and states.h). Include an id header only where you need specific ids, because it changes with every new entry.
//
// A name is also the stem of text keys ("Fireball_Name"), pictures and sounds. Ids from servers, rules and other
// players may be newer than this client; NameOf returns an empty name for them.
#pragma once

#include <span>
#include <string_view>

namespace CardId {
enum Id : int;
std::string_view NameOf(int cardId);
std::span<const std::string_view> Names();  // indexed by id, starting with "None"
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
