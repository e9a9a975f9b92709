// The card of the day, and the vote for the next one.
#include "app/sprite_manager.h"
#include "catalogue/cards.h"
#include "replies/player_payloads.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"
#include "ui/collection/cards/card_of_the_day_ui.h"
#include "ui/menu/main_menu_ui.h"

namespace {

TEST(CardOfTheDay, IsPresentedOnceADayAndVotedForAfterABattle) {
  OfflineClient client("", BuildMainMenu);
  Session& session = client.Session();
  // The information is there from the start, so in the first check only the player's low level
  // keeps the card from being new.
  session.cardOfTheDayInfo = std::make_shared<CardOfTheDayPayload>(CardOfTheDayPayload{
      CardId::Fireball, {CardId::Swordsman, CardId::Archer, CardId::Fireball}, session.ClientTimeUTC()});
  EXPECT_FALSE(CardOfTheDay::IsNew()) << "the player is a beginner";
  session.player->PlayerProgress.Level = 5;
  // The day's card, Fireball, is among the deals, which is what brings up the note about the shop.
  session.player->StoreContents.DailyDeals = {{.CardId = CardId::Archer}, {.CardId = CardId::Fireball}};
  // Returns all open celebrations and not just the current one, so that two at the same time would
  // be noticed.
  const auto open = [&] { return client.engine.scenes.Active().FindAllBelow<Celebration>(); };

  IMainMenu::Now()->OnMenuSceneActivated(true);
  client.Run(1);
  ASSERT_EQ(open().size(), 1u);
  EXPECT_TRUE(open()[0]->object.FindObject("On sale in the shop"));
  // Having been presented is enough: the card is no longer new, even before the player closes it.
  EXPECT_FALSE(CardOfTheDay::IsNew());
  open()[0]->Close(), client.Run(1);
  EXPECT_TRUE(open().empty()) << "no vote at the start";

  IMainMenu::Now()->OnMenuSceneActivated(false);
  client.Run(2.5);
  ASSERT_EQ(open().size(), 1u);
  // The vote cannot simply be closed. The player has to choose a card or tap "No vote", and
  // declining also settles it for later arrivals.
  EXPECT_FALSE(open()[0]->closable);
  client.Tap(*open()[0]->object.FindObject("No vote")->AsRect());
  client.Run(1);
  EXPECT_TRUE(open().empty());
  EXPECT_FALSE(CardOfDayVoting::Due()) << "the player has declined";
}

TEST(CardOfTheDay, OpensAfterTheKingdomThatComesWithTheSameLevel) {
  OfflineClient client("", BuildMainMenu);
  Session& session = client.Session();
  session.cardOfTheDayInfo =
      std::make_shared<CardOfTheDayPayload>(CardOfTheDayPayload{CardId::Fireball, {}, session.ClientTimeUTC()});
  // A reference into the player's record: the loop below raises the real level until it reaches
  // the next one that brings a kingdom. It has no other end, so the awards must contain one.
  int& level = session.player->PlayerProgress.Level;
  const auto& kingdoms = session.metaRuleset->KingdomAwards;
  while (kingdoms[size_t(++level)] == KingdomId::None) continue;
  const auto rules = std::make_shared<BattleRuleset>(*session.battleRuleset);
  // The rule speaks of the shown level, which is one above the stored one. The card of the day
  // thus opens at exactly the level that brings the kingdom.
  rules->MatchRuleset.CardOfTheDayMinPlayerDisplayLevel = level + 1;
  session.battleRuleset = rules;
  session.levelUpPending = true;
  client.Run(1);
  // The three must come one after another in this order. "Prize" may be found only in the third
  // and the kingdom's name only in the second, so each check also rules out the other two.
  for (const char* shown : {"Level", "Kingdom", "Card of the day"}) {
    EXPECT_EQ(client.engine.scenes.Active().FindAllBelow<Celebration>().size(), 1u) << shown;
    EXPECT_EQ(bool(Celebration::Now()->object.FindObject("Prize")), shown == std::string("Card of the day")) << shown;
    const auto names = [&](const Ref<Label>& text) {
      return text->Text() == SpriteManager::KingdomName(int(kingdoms[size_t(level)]));
    };
    EXPECT_EQ(std::ranges::any_of(Celebration::Now()->object.FindAllBelow<Label>(), names),
              shown == std::string("Kingdom"));
    Celebration::Now()->Close(), client.Run(1);
  }
  EXPECT_FALSE(Celebration::Now());
}

}  // namespace
