/*
 * Looks up names by id in the generated tables and answers ids outside them with an empty name.
 */
#include "catalogue/catalogue.h"

#include "catalogue/names.h"

namespace {

std::string_view Named(std::span<const std::string_view> names, int id) {
  // The sign is tested before the cast, which would turn -1 into a huge index. Id 0 also yields an
  // empty name.
  return id > 0 && size_t(id) < names.size() ? names[size_t(id)] : std::string_view();
}

}  // namespace

std::string_view CardId::NameOf(int cardId) { return Named(CardNames, cardId); }
std::span<const std::string_view> CardId::Names() { return CardNames; }
std::string_view UnitId::NameOf(int unitId) { return Named(UnitNames, unitId); }
std::span<const std::string_view> UnitId::Names() { return UnitNames; }
std::string_view RuneId::NameOf(int runeId) { return Named(RuneNames, runeId); }
std::string_view NameOf(UnitEffectId state) { return Named(UnitEffectNames, int(state)); }
