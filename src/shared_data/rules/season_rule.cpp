/*
 * Finds a season's rune by its id and writes the server's rules as JSON.
 */
#include "shared_data/rules/season_rule.h"

#include "core/record.h"
#include "shared_data/rules/find.h"

const SeasonRuneInfo* SeasonRule::GetRuneInfo(int runeId) const {
  return FindBy(RuneInfo, &SeasonRuneInfo::RuneId, runeId);
}

std::string ServerRuleset::ToString() const { return WriteJson(*this, true); }
