/*
 * Builds a strip with the season's number, a meter and the time left. AddSeasonStatus makes the
 * parts and calls Show once; from then on Show repeats itself every second and reads the rules
 * anew.
 */
#include "ui/menu/boards/season_status.h"

#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/values.h"

using namespace kit;

namespace {

// Keeps the time left true, also into the next season.
class SeasonStatusUI final : public Component {
 public:
  Ref<Label> title, time;
  Ref<Meter> passed;

  void Show() {
    const SeasonRule& season = Rules().SeasonRule;
    const TimeSpan left = season.ActiveSeasonEndDate - Session::Now()->ClientTimeUTC(),
                   whole = season.ActiveSeasonEndDate - season.PreviousSeasonEndDate;
    const bool late = left.ticks <= 0;
    title->SetText(Localised("Season", season.SeasonId));
    // In a season of 30 days with 12 left, the meter has 18 of 30, both in seconds. Once the end
    // has passed, `left` is negative and the first value exceeds the second.
    passed->have = float((whole - left).TotalSeconds()), passed->need = float(whole.TotalSeconds());
    time->SetText(late ? Localised("Delayed") : UIStringUtils::TimeStringForSeconds(left, false, true));
    time->color = late ? tint::Short : tint::Gold;
    After(1, [this] { Show(); });
  }
};

}  // namespace

Built<ListRow> AddSeasonStatus(Site at, const Placement& placement) {
  auto strip = AddRow(at, placement);
  const Ref<SeasonStatusUI> status = strip.AddComponent<SeasonStatusUI>();
  status->title = AddText(strip, FromLeft({24, 0}, {170, 40}), "", Left(Title(24)));
  status->passed = AddMeter(strip, Middle({-10, 0}, {220, 30}), 0, 1, Fill::Time);
  status->passed->numbers = false;
  status->time = AddText(strip, FromRight({54, 0}, {170, 40}), "", Right(Title(24)));
  // Needs the three parts set above.
  status->Show();
  strip->rect.SetActive(Rules().SeasonRule.HasEnd());
  return strip;
}
