/*
 * Tests the popup that offers to unlock a chest and the reveal that shows what was inside. A
 * reveal starts either from session events, one when the chest is opened and one when its contents
 * arrive, or from a queue of rewards that are already known. Taps on the root then lead through
 * the prizes, and time runs after each tap so that animations can finish. The later tests also
 * cover choices between cards and a reveal that goes on after a restart.
 */
#include "catalogue/cards.h"
#include "core/format.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"
#include "tests/temporary_folder.h"
#include "ui/rewards/chests/chest_popup_ui.h"
#include "ui/rewards/chests/unlock_chest_popup.h"

namespace {

constexpr int Wooden = 1;

TEST(ChestPopup, OffersTheRightButton) {
  constexpr int Newer = 999;  // a chest that this client does not know
  const struct {
    const char* what;
    int id;
    bool somethingUnlocking, unlockable;
    // The text expected on the button. An empty one means that no button with a text may appear,
    // since any that did would fail the comparison.
    const char* button;
  } cases[] = {{"only shown", Wooden, false, false, ""},
               {"waiting", Wooden, false, true, "Start, 15m"},
               {"being unlocked", Newer, true, true, "Open now"}};
  for (const auto& c : cases) {
    OfflineClient client;
    const Ref<UnlockChestPopup> popup = client.Menu()->object.AddComponent<UnlockChestPopup>();
    int started = 0, opened = 0;
    popup->Show({.name = "Chest",
                 .id = c.id,
                 .gemsToOpen = 0,
                 .somethingUnlocking = c.somethingUnlocking,
                 .unlockable = c.unlockable,
                 .startOpen = [&] { ++started; },
                 .openNow = [&] { ++opened; },
                 .timeLeft = [] { return TimeSpan::Seconds(900); }});
    client.Run(0.5);
    const Ref<kit::Popup> board = kit::TopPopup(client.engine);
    ASSERT_TRUE(board) << c.what;
    for (const Ref<kit::PushButton>& button : board->rect.FindAllBelow<kit::PushButton>())
      if (!button->text.empty()) {
        EXPECT_EQ(button->text, c.button);
        // Clicking shows which callback the button is tied to. At most one of the two counters may
        // rise, and only to 1.
        button->Click();
      }
    EXPECT_EQ(started, c.unlockable && !c.somethingUnlocking) << c.what;
    EXPECT_EQ(opened, c.somethingUnlocking) << c.what;
  }
}

// The chest appears at once. Its contents come from the server.
TEST(ChestReveal, WaitsForItsContentsAndShowsQueuedChests) {
  OfflineClient client;
  const Ref<ChestPopupUI> popup = client.Menu()->object.AddComponent<ChestPopupUI>();
  const auto tap = [&] { client.Tap(client.Root()), client.Run(1); };
  ChestReward reward;
  reward.ChestId = Wooden, reward.Gold = 30;

  Session& session = client.Session();
  session.opensChest.Raise(Wooden);
  client.Run(0.5);
  // No contents have arrived yet, so these taps must neither skip anything nor close the popup.
  tap(), tap();
  EXPECT_TRUE(popup->IsDisplayed());
  const OpenedChest opened{reward};
  // The event carries a pointer; null stands for a chest that was not opened, as the next test
  // shows.
  session.chestOpened.Raise(&opened);
  client.Run(1);
  bool shown = false;
  popup->QueueRewards({.chests = {opened}, .shown = [&] { shown = true; }});
  // The first chest holds only gold, so one tap is for the prize and one to move on. The queued
  // chest then keeps the popup open, and its callback has to wait until the reveal is closed.
  tap(), tap();
  EXPECT_TRUE(popup->IsDisplayed());  // the second one
  EXPECT_FALSE(shown);
  EXPECT_TRUE(kit::BackKey::Press(client.engine)) << "closes the reveal";
  client.Run(1);
  EXPECT_FALSE(popup->IsDisplayed());
  EXPECT_TRUE(shown);
}

TEST(ChestReveal, ShowsOnlyItsOwnReward) {
  OfflineClient client;
  const Ref<ChestPopupUI> popup = client.Menu()->object.AddComponent<ChestPopupUI>();
  Session& session = client.Session();
  // Both chests have the same id, so the id cannot tell the replies apart. The first reply belongs
  // to the closed reveal and must leave the second one waiting.
  for (int chest = 0; chest < 2; ++chest) {  // the first one is closed before the server has replied
    popup->CloseUI();
    session.opensChest.Raise(Wooden);
    client.Run(0.5);
  }
  const auto waits = [&] { return kit::PopupGround(client.engine).FindBelow<kit::Reveal>()->waits; };
  const OpenedChest first{{.ChestId = Wooden, .Gold = 30}}, second{{.ChestId = Wooden, .Gold = 70}};
  session.chestOpened.Raise(&first);
  EXPECT_TRUE(waits());
  session.chestOpened.Raise(&second);
  EXPECT_FALSE(waits());
  session.chestOpened.Raise(nullptr);
  EXPECT_TRUE(popup->IsDisplayed()) << "a chest that stays shut closes no other one";
}

// The record includes everything before the first card is revealed, except for chests with a choice still to be made.
TEST(ChestReveal, CountsUpToTheRecordAndOffersChoices) {
  OfflineClient client;
  const Ref<ChestPopupUI> popup = client.Menu()->object.AddComponent<ChestPopupUI>();
  const auto tap = [&] { client.Tap(client.Root()), client.Run(1.5); };
  // Gives -1 when no counter is on screen, which no expected sum equals.
  const auto counted = [&] {
    const Ref<kit::Counter> sum = kit::PopupGround(client.engine).FindBelow<kit::Counter>();
    return sum ? sum->value : -1;
  };
  client.Session().player->PlayerProgress.Gold = 1000;
  ChestReward large, small, draft;
  for (ChestReward* chest : {&large, &small, &draft}) chest->ChestId = Wooden;
  large.Gold = 100, small.Gold = 50, draft.Gold = 7;
  const CardRewardObject a{.CardId = 1, .Quantity = 5}, b{.CardId = 2, .Quantity = 1};
  // Two columns to choose from: the first holds the same card twice, the second a single card.
  // Each choice offers the next card of every column that still has one.
  draft.CardRewardChoices = std::vector<std::vector<CardRewardObject>>{{a, a}, {b}};
  popup->QueueRewards({.chests = {{large}, {small}, {draft}, {draft}}});
  client.Run(1);
  // The 1000 already include the 100 and 50 of the plain chests, so the count passes 950 after the
  // large one and 1000 after the small one. The gold of a draft chest is not in the record yet and
  // comes on top: 1007.
  for (const int64_t sum : {950, 1000, 1007}) {
    tap();
    EXPECT_EQ(counted(), sum);
    tap();
  }
  const auto offered = [&] {
    size_t buttons = 0;
    for (const auto& button : kit::PopupGround(client.engine).FindAllBelow<kit::PushButton>())
      buttons += button->text == "Keep";
    return buttons;
  };
  EXPECT_EQ(offered(), 2u);
  // The key is taken by the reveal, yet neither it nor the tap may end the choice.
  EXPECT_TRUE(kit::BackKey::Press(client.engine));
  tap();
  EXPECT_EQ(offered(), 2u) << "only its buttons end the choice";
  // Takes the first button found, which belongs to the first column, and returns the copies that
  // the meter shows afterwards.
  const auto keep = [&] {
    client.Tap(*kit::PopupGround(client.engine).FindObject("Keep")->AsRect()), client.Run(1.5);
    return kit::PopupGround(client.engine).FindBelow<kit::Meter>()->have;
  };
  const float copies = keep();
  tap();
  EXPECT_EQ(offered(), 1u) << "the other column has run out";
  // The first column offers the same card again with a quantity of 5, so the meter must build on
  // the earlier choice although the player's record has not changed.
  EXPECT_EQ(keep(), copies + 5) << "of the same card";
  tap(), tap();
  // 1000 on record and 7 from each of the two draft chests.
  EXPECT_EQ(counted(), 1014) << "includes the gold of the first draft chest";
  // The second draft chest has the same two choices. The last tap closes the reveal, as nothing is
  // left in the queue.
  tap(), keep(), tap(), keep(), tap();
  EXPECT_FALSE(popup->IsDisplayed());
}

TEST(ChestReveal, CountsCopiesOfANewCardTowardItsNextLevel) {
  OfflineClient client;
  const Ref<ChestPopupUI> popup = client.Menu()->object.AddComponent<ChestPopupUI>();
  ChestReward draft{.ChestId = Wooden};
  const CardRewardObject ninja{.CardId = CardId::Ninja, .Quantity = 1, .NewCard = true};
  // The test depends on a card that the player does not own; with copies in the record the meter
  // would not start at 1.
  ASSERT_FALSE(client.Player().HasCard(ninja.CardId));
  draft.CardRewardChoices = std::vector<std::vector<CardRewardObject>>{{ninja, ninja}};
  popup->QueueRewards({.chests = {{draft}}});
  client.Run(1);
  for (const int copies : {1, 2}) {
    client.Tap(client.Root()), client.Run(1.5);
    client.Tap(*kit::PopupGround(client.engine).FindObject("Keep")->AsRect()), client.Run(1.5);
    // Without this extra tap the celebration would still be up, and the second choice could not be
    // reached.
    if (copies == 1) client.Tap(client.Root()), client.Run(1.5);  // the first one is celebrated
    const Ref<kit::Meter> meter = kit::PopupGround(client.engine).FindBelow<kit::Meter>();
    EXPECT_EQ(meter->label->Text(), Format("{0}/{1}", copies, *Rules().CopiesToReach(ninja.CardId, 2)));
  }
}

TEST(ChestReveal, ContinuesAfterARestart) {
  const TemporaryFolder folder;
  size_t taps = 0;
  // The first client is left after a single tap, and the second one, using the same folder, goes
  // on from there. The 99 is only a limit that stops the loop should the reveal never close.
  for (const size_t seen : {1u, 99u}) {
    OfflineClient client(folder.path + "/");
    const Ref<ChestPopupUI> popup = client.Menu()->object.AddComponent<ChestPopupUI>();
    ChestReward reward;
    reward.ChestId = Wooden, reward.Gold = 10, reward.Dust = 5,
    reward.CardRewards = std::vector<CardRewardObject>{{.CardId = 1, .Quantity = 1}};
    popup->BringBack();
    // Nothing has been stored in the first pass, so there is nothing to bring back and the chests
    // have to be queued.
    EXPECT_EQ(popup->IsDisplayed(), seen > 1);
    if (!popup->IsDisplayed()) popup->QueueRewards({.chests = {{reward}, {reward}}});
    client.Run(1);
    for (taps = 0; taps < seen && popup->IsDisplayed(); ++taps) client.Tap(client.Root()), client.Run(1.5);
  }
  // The gold of the first chest was seen before the restart. That leaves dust, card and closing, 3
  // taps, then gold, dust, card and closing of the second, 4 more.
  EXPECT_EQ(taps, 7u) << "dust and card of the first chest, all of the second, and one more for each to close it";
  OfflineClient client(folder.path + "/");
  const Ref<ChestPopupUI> popup = client.Menu()->object.AddComponent<ChestPopupUI>();
  // A reveal that was seen to its end must not return at the next start.
  popup->BringBack();
  EXPECT_FALSE(popup->IsDisplayed());
}

}  // namespace
