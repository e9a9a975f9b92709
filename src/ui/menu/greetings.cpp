#include "app/player_model_coordinator.h"
#include "app/social_manager.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/collection/cards/card_of_the_day_ui.h"
#include "ui/menu/daily_reward_ui.h"
#include "ui/menu/main_menu_ui.h"
#include "ui/menu/season/season_ui.h"
#include "ui/menu/shop/special_offers.h"
#include "ui/rewards/tiers/tier_ui.h"

bool MainMenuUI::OffersGreet() const {
  return offers && offers->Greets() && !PlayerModelCoordinator::Now()->IsGuided();
}

// A season's end resets the tier, but its results come first. The record may know of it before the rules do.
bool MainMenuUI::TierIsNew() const {
  return Mine().PlayerProgress.Tier != seenTier && Mine().Season.SeasonId <= Rules().SeasonRule.SeasonId;
}

void MainMenuUI::ShowNewTier() {
  const int former = std::exchange(Session::Now()->battle.formerTier, {}).value_or(seenTier);
  seenTier = Mine().PlayerProgress.Tier;
  tierRoad = kit::OpenPopup(engine, BuildTierRoad, std::optional(former));
}

// In this order: the end of a season, a new tier, the place chosen on the end screen of the battle, the card of the
// day, the vote for the next one, the launch offer, the daily gift, a rating. New cards are announced before all of
// these.
std::vector<Arrivals::Greeting> MainMenuUI::Greetings() {
  const auto fought = [](const Arrival& arrival) {
    return arrival.from != BattleKind::Trainer && arrival.from != BattleKind::Replay;
  };
  return {
      {[](const Arrival&) { return SeasonReset::Due(); }, [this] { SeasonReset::Show(engine); }},
      {[this](const Arrival&) { return Session::Now()->battle.formerTier || TierIsNew(); }, [this] { ShowNewTier(); }},
      {[](const Arrival&) { return !Session::Now()->battle.leadsTo.empty(); },
       [this] { DoAppNavigation(std::exchange(Session::Now()->battle.leadsTo, {})); }},
      {[fought](const Arrival& arrival) { return fought(arrival) && CardOfTheDay::IsNew(); },
       [this] { CardOfTheDay::Show(engine); }},
      {[fought](const Arrival& arrival) {
         return !arrival.first && !arrival.asksForNoVote && fought(arrival) && CardOfDayVoting::Due();
       },
       [this] { CardOfDayVoting::Show(engine); }},
      {[this](const Arrival&) { return OffersGreet(); }, [this] { offers->Greet(); }},
      {[](const Arrival&) { return DailyReward::Due() && !PlayerModelCoordinator::Now()->IsGuided(); },
       [this] { DailyReward::Show(engine); }},
      {[](const Arrival&) { return SocialManager::Now()->isReadyForRatingPrompt && Session::Now()->battle.Online(); },
       [] { SocialManager::Now()->DoAppRating(); }},
  };
}
