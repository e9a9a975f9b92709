#include "ui/menu/boards/season_status.h"

#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/values.h"

using namespace kit;

Built<ListRow> AddSeasonStatus(Site at, const Placement& placement) {
  const SeasonRule& season = Rules().SeasonRule;
  const TimeSpan left = season.ActiveSeasonEndDate - Session::Now()->ClientTimeUTC(),
                 whole = season.ActiveSeasonEndDate - season.PreviousSeasonEndDate;
  const bool late = left.ticks <= 0;
  auto strip = AddRow(at, placement);
  AddText(strip, FromLeft({24, 0}, {170, 40}), Localised("Season", season.SeasonId), Left(Title(24)));
  AddMeter(strip, Middle({-10, 0}, {220, 30}), float((whole - left).TotalSeconds()), float(whole.TotalSeconds()),
           Fill::Time)
      ->numbers = false;
  AddText(strip, FromRight({54, 0}, {170, 40}),
          late ? Localised("Delayed") : UIStringUtils::TimeStringForSeconds(left, false, true),
          Right(Title(24, late ? tint::Short : tint::Gold)));
  strip->rect.SetActive(season.HasEnd());
  return strip;
}
