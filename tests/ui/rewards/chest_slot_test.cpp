/*
 * Puts one chest slot through a row of states with Initialize and compares its flags, its visible
 * parts and its text with a table. The slot is reused, so each case also shows that nothing of the
 * case before it stays behind. At the end a countdown of 0.02 seconds runs out while frames pass,
 * without another Initialize.
 */
#include "tests/app/offline_client.h"
#include "ui/rewards/chests/chest_unlock_ui.h"

namespace {

TEST(ChestSlot, ShowsTheStateOfItsChest) {
  OfflineClient client;
  const Ref<ChestUnlockUI> slot = client.Root().Make([](Site at) { return AddChestSlot(at, {.size = {158, 142}}); });
  const DateTime now = Session::Now()->ClientTimeUTC();
  constexpr int Silver = 2;
  const struct {
    const char* what;
    std::optional<ChestSlot> chest;
    bool unlocking, unlocked, chestShown, priceShown;
    const char* text;
  } cases[] = {
      {"empty", {}, false, false, false, false, "Empty"},
      {"waiting", ChestSlot{Silver}, false, false, true, false, "0s"},  // the session knows of no such chest
      {"unlocking", ChestSlot{Silver, 0, true, now + TimeSpan::Hours(2)}, true, false, true, true, "0s"},
      {"ready", ChestSlot{Silver, 0, true, now - TimeSpan::Hours(1)}, true, true, true, false, "Open!"},
      {"opened", {}, false, false, false, false, "Empty"},
  };
  for (const auto& c : cases) {
    slot->Initialize(c.chest, 0);
    EXPECT_EQ(slot->isUnlocking, c.unlocking) << c.what;
    EXPECT_EQ(slot->isUnlocked, c.unlocked) << c.what;
    EXPECT_EQ(slot->parts.chest->object.Active(), c.chestShown) << c.what;
    EXPECT_EQ(slot->parts.price->Active(), c.priceShown) << c.what;
    EXPECT_EQ(slot->parts.text->Text(), c.text) << c.what;
  }

  // The end of a countdown is noticed within a second.
  slot->Initialize(ChestSlot{Silver, 0, true, Session::Now()->ClientTimeUTC() + TimeSpan::Seconds(0.02)}, 0);
  EXPECT_FALSE(slot->isUnlocked);
  while (Session::Now()->ClientTimeUTC() < now + TimeSpan::Seconds(0.2)) client.Frame();
  // A check that comes once a second has had its turn within 1.1 seconds, wherever in its second
  // it started.
  client.Run(1.1);
  EXPECT_TRUE(slot->isUnlocked);
}

}  // namespace
