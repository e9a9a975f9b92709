// When players are told about the end of a season, and what they find then.
#include "core/texts.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"
#include "ui/menu/season/season_pages.h"
#include "ui/menu/season/season_ui.h"

namespace {

TEST(Season, ItsEndIsShownOnceToPlayersWhoTookPart) {
  OfflineClient client;
  // The session gets a copy of its own, and this pointer still leads to it. Changes made to the
  // rules further down therefore take effect without another assignment.
  auto rules = std::make_shared<MetaRuleset>(*client.Session().metaRuleset);
  client.Session().metaRuleset = rules;
  const DateTime end(2026, 3, 1);
  client.Session().player->Season.SeasonId = 5;
  rules->SeasonRule.SeasonId = 5, rules->SeasonRule.PreviousSeasonEndDate = end;
  // Season 5 is current, so a stored 4 means that the end has not been shown and a stored 5 that
  // it has. With nothing stored the level decides: level 5 is told, level 1 counts as a beginner.
  const struct {
    const char* what;
    int seen;  // the season that this device has stored; 0: none
    int level;
    double joined;  // days after the end
    bool disabled, due;
  } cases[] = {
      {"the player comes back", 4, 5, -9, false, true},           {"a second time", 5, 5, -9, false, false},
      {"the player joined after the end", 4, 5, 1, false, false}, {"on a new device", 0, 5, -9, false, true},
      {"a beginner on a new device", 0, 1, -9, false, false},     {"disabled by the rules", 4, 5, -9, true, false}};
  for (const auto& c : cases) {
    // Clears what the case before has stored; otherwise the cases with 0 would not look like a new
    // device.
    client.Session().TheStore().Remove("LastLoginSeason");
    if (c.seen) client.Session().TheStore().Set("LastLoginSeason", c.seen);
    client.Session().player->PlayerProgress.Level = c.level;
    client.Session().player->Stats.FirstLogin = end + TimeSpan::Days(c.joined);
    rules->DisableSeasonResetUI = c.disabled;
    EXPECT_EQ(SeasonReset::Due(), c.due) << c.what;
  }
}

TEST(Season, NamesItsRunes) {
  OfflineClient client;
  const Ref<Rect> page = client.Root().Make([](Site at) -> Ref<Rect> {
    auto flow = kit::AddFlow(at, kit::All());
    AddNewSeason(flow);
    return Ref<Rect>(flow);
  });
  std::set<std::string> words;
  // Collects the text of each label on the page, so a rune may be named anywhere. A rune with id 3
  // would be looked up as RuneName_3.
  for (const Ref<Label>& label : page->FindAllBelow<Label>()) words.insert(label->Text());
  for (const SeasonRuneInfo& rune : client.Session().metaRuleset->SeasonRule.RuneInfo)
    EXPECT_TRUE(words.contains(Localised("RuneName_" + std::to_string(rune.RuneId)))) << rune.RuneId;
}

TEST(Season, ItsChestBelongsToTheHighestPrestigeTier) {
  OfflineClient client;
  ::Player& player = *client.Session().player;
  EXPECT_FALSE(LastSeasonChest().shown);
  // A season has now been reset, so the chest is shown. Without a message in the inbox there is no
  // award to open, and the tier follows from the best tier of last season.
  player.PlayerProgress.SeasonResetTier = 10, player.PlayerProgress.LastSeasonBestTier = 12;
  EXPECT_TRUE(LastSeasonChest().shown);
  EXPECT_EQ(LastSeasonChest().award, nullptr) << "it has been opened";
  EXPECT_EQ(LastSeasonChest().tier, 3);
  // The award waiting in the inbox now decides the tier: 2, although the best tier is still 12.
  player.Inbox.AddPrestigeAwardMessage(*client.Session().metaRuleset, DateTime::UtcNow(), 2);
  ASSERT_NE(LastSeasonChest().award, nullptr);
  EXPECT_EQ(LastSeasonChest().tier, 2);
}

}  // namespace
