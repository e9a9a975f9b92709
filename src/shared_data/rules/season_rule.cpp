#include "shared_data/rules/season_rule.h"

#include "shared_data/rules/find.h"

const SeasonRuneInfo* SeasonRule::GetRuneInfo(int runeId) const {
  return FindBy(RuneInfo, &SeasonRuneInfo::RuneId, runeId);
}
