// The choice of a rune before a battle.
#include "catalogue/runes.h"

#include "app/parts/scroll_locks.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"
#include "ui/kit/popup.h"
#include "ui/runes_challenges/runes/rune_info_ui.h"

namespace {

// The player has one rune that was not used lately and one that was used just now, which is
// therefore resting. Any other rune is missing from the list and counts as locked.
struct RuneClient : OfflineClient {
  Ref<RuneSelectionUI> runes = Root().AddComponent<RuneSelectionUI>();
  int fights = 0;
  RuneClient() {
    Session().player->Season.Runes = {{.RuneId = RuneId::LongReign, .Level = 2},
                                      {.RuneId = RuneId::Reinforce, .LastUsed = Session().ClientTimeUTC()}};
    Session().TheStore().Set("Unlock1Seen", 99);
  }
  void Open(int rune) { runes->OnRunePress(rune), Run(0.5); }
  // A popup must be open, since its pointer is used unchecked; Open runs half a second of frames
  // to let it appear.
  RuneInfoUI& Info() { return *kit::TopPopup(engine)->object.Find<RuneInfoUI>(); }
};

TEST(Runes, OnlyReadyOnesGoIntoBattle) {
  RuneClient client;
  client.runes->Show(BattleKind::Relay, [&] { ++client.fights; });
  client.Run(0.5);
  // This is a reference, so it follows the session's choice through all the steps below.
  const int& chosen = client.Session().selectedRuneId;
  const struct {
    const char* what;
    int rune;
    bool goes;
  } cases[] = {
      {"ready", RuneId::LongReign, true}, {"resting", RuneId::Reinforce, false}, {"locked", RuneId::Overgrowth, false}};
  for (const auto& c : cases) {
    // Without this reset, the rune chosen in one case could pass for the choice of the next.
    client.Session().selectedRuneId = 0;
    client.Open(c.rune);
    client.Info().OnSelectionPress();
    EXPECT_EQ(chosen == c.rune, c.goes) << c.what;
    // A refused choice may leave the popup open, and it would then be in the way of the next case.
    if (const Ref<kit::Popup> open = kit::TopPopup(client.engine)) open->Close();
    client.Run(0.5);
  }
  // Reinforce was refused for the relay above and is tried again here, still resting.
  client.runes->Show(BattleKind::Trainer, [&] { ++client.fights; });
  client.Open(RuneId::Reinforce);
  client.Info().OnSelectionPress();
  EXPECT_EQ(chosen, RuneId::Reinforce) << "cooldowns are ignored against a trainer";

  // The second press comes before any frame has run and must not start a second battle.
  client.runes->OnBattlePress(), client.runes->OnBattlePress();
  EXPECT_EQ(client.fights, 1);
  client.Run(0.5);
  EXPECT_FALSE(client.engine.Use<ScrollLocks>().Any());
}

TEST(Runes, ShowTheirCooldownUntilItEnds) {
  RuneClient client;
  Session& session = client.Session();
  session.offlineMode = false;  // by the server's clock
  session.SetServerTime(DateTime::UtcNow());
  const MetaRuneRule& rule = *Rules().GetRuneRule(RuneId::Reinforce);
  // The rune was used one cooldown ago less 70 seconds, so 70 seconds are left. After 2.5 seconds
  // 67.5 remain, shown as 1m 7s; after 3 more 64.5 remain, shown as 1m 4s; another 66 go past the
  // end. The half seconds keep the checks away from the moments at which the text changes.
  session.player->Season.Runes[1].LastUsed =
      session.ClientTimeUTC() - TimeSpan::Minutes(rule.CooldownMinutes) + TimeSpan::Seconds(70);
  client.runes->Show(BattleKind::None, nullptr);
  // The result stays empty if no label of the rune ends with an "s", which is how the end of the
  // cooldown is recognised.
  const auto rest = [&] {
    std::string text;
    for (const Ref<Label>& label : client.runes->parts.rows->FindObject("Reinforce")->FindAllBelow<Label>())
      if (label->Text().ends_with("s")) text = label->Text();
    return text;
  };
  client.Run(2.5);
  EXPECT_EQ(rest(), "1m 7s");
  client.Run(3);
  EXPECT_EQ(rest(), "1m 4s");
  client.Run(66);
  EXPECT_EQ(rest(), "");
}

TEST(Runes, SayIfTheirUpgradeOnlyHelpsLater) {
  RuneClient client;
  auto rules = std::make_shared<MetaRuleset>(*client.Session().metaRuleset);
  rules->SeasonRule.RuneRankUnlocks = Empty;
  client.Session().metaRuleset = rules;
  client.Session().player->Season.Runes = {{.RuneId = RuneId::Charge}};
  client.runes->Show(BattleKind::None, nullptr);
  client.Open(RuneId::Charge);
  const auto texts = client.Info().object.FindAllBelow<Label>();
  const auto says = [](const Ref<Label>& label) { return label->Text().starts_with("The next level helps from"); };
  EXPECT_TRUE(std::ranges::any_of(texts, says));
}

TEST(Runes, BelongToTheSeasonThatBeginsWhileThePageIsOpen) {
  RuneClient client;
  client.Session().TheStore().Set("RuneHelpSeen", 1);
  client.runes->Show(BattleKind::None, nullptr);
  client.Run(0.5);
  EXPECT_EQ(client.runes->parts.seasonTitle->Text(), "Runes of season 1");
  // Only the session's rules are replaced; the page is not shown again and has to notice the new
  // season by itself.
  auto rules = std::make_shared<MetaRuleset>(*client.Session().metaRuleset);
  rules->SeasonRule.SeasonId = 2;
  client.Session().metaRuleset = rules;
  client.Run(0.5);
  EXPECT_EQ(client.runes->parts.seasonTitle->Text(), "Runes of season 2");
}

TEST(Runes, ShowNewsOnceAndOneByOne) {
  RuneClient client;
  client.Session().player->ClanID = "a clan";  // which unlocks its runes
  auto rules = std::make_shared<MetaRuleset>(*client.Session().metaRuleset);
  rules->SeasonRule.ActiveSeasonEndDate = client.Session().ClientTimeUTC() + TimeSpan::Days(3);
  client.Session().metaRuleset = rules;
  // Each round closes one popup and expects none directly after it, then gives the next a second
  // to appear. The count ends with the first second that brings none. The clan's rank must stay
  // shut as long as popups come.
  const auto countPopups = [&] {
    client.runes->Show(BattleKind::None, nullptr);
    int popups = 0;
    for (client.Run(1); const Ref<kit::Popup> open = kit::TopPopup(client.engine); client.Run(1)) {
      EXPECT_FALSE(client.runes->IsOpen(RuneRank::Clan)) << "it opens once it has been presented";
      open->Close();
      EXPECT_FALSE(kit::TopPopup(client.engine));
      ++popups;
    }
    return popups;
  };
  EXPECT_EQ(countPopups(), 3) << "the help, the season's end, and the clan's rank";
  EXPECT_EQ(countPopups(), 0);
  EXPECT_TRUE(client.runes->IsOpen(RuneRank::Clan));
}

}  // namespace
