// The home page: the player's kingdom, chests, and the button that leads into battle. Rewards of battles land here.
#pragma once

#include <array>

#include "app/parts/expanding_menu_ui.h"
#include "app/parts/victory_reward_ui.h"
#include "engine/time/routine.h"
#include "session/latest_battle.h"
#include "ui/kit/cards.h"
#include "ui/kit/popup.h"
#include "ui/menu/home_table.h"
#include "ui/menu/news/news_feed.h"
#include "ui/menu/replays/replay_browser.h"
#include "ui/rewards/chests/chest_unlock_ui.h"

struct CardOfTheDayPayload;
struct PlayerProfile;

class BattleScreenUI final : public Widget {
 public:
  void RefreshUI();
  void ResetUI();

  // ---- Battle
  void TryStartBattle();
  void Fight(BattleKind kind, const Ref<Rect>& button, bool withRune);  // from any page

  // ---- Chests
  void StartOpenChest(int chestIndex);
  void OpenChestWithGems(int chestIndex);
  void OpenFreeChestButtonClick();
  void TellWhenFreeChestComes();
  void OpenChampionChestButtonClick();

  // ---- Kingdom, card of the day, runes
  void ChangeKingdom(bool changeForward);
  void ExplainKingdoms();  // tells why there is no other one to choose
  void OnCardOfTheDayPress();
  void OnRuneSelectionPress();

  // ---- Links to other screens
  void OpenClan();
  void OpenMyProfile();
  void OpenReplays(const ReplayPlace& place);
  void ComeBackFromReplay();  // opens the replays again, if the player has come from there
  void OpenLeaderboard();
  void ShowTierUI();
  void ShowNewsUI();

  VictoryRewardUI::Landing Landing() const;  // where the rewards of a battle land

  // Made by the layout.
  struct Parts {
    Ref<HomeTable> table;
    Ref<Label> kingdomName, kingdomBenefit;
    Ref<ExpandingMenuUI> kingdomBonusUI;
    std::array<Ref<kit::PushButton>, 2> kingdomButtons;
    Ref<kit::PushButton> battleButton;
    std::array<Ref<ChestUnlockUI>, 4> chests;
    Ref<Rect> startsChest;  // a callout over the chest to start first

    Ref<Image> championPlate;  // amber when the chest can be opened
    Ref<ChestUI> championChest;
    Ref<kit::Meter> championProgress;
    Ref<Rect> championChestShield;  // where shields land
    Ref<Label> championChestTimeLeft;

    Ref<Rect> runePointIcon;
    Ref<kit::Counter> runePoints;

    Ref<kit::CardTile> cotdCard;
    Ref<kit::PushButton> freeChest;
    Ref<Label> freeChestTimeLeft;
    Ref<Rect> clanSign;
    Ref<Label> playerClanName;
    Ref<Image> clanEmblem;
    Ref<Image> tier;
    Ref<Rect> nextTier;  // a callout beside it when the next tier is near
    Ref<kit::Badge> supportNotif, newsNotif;
  } parts;

 private:
  void WhenCreated() override;
  void EachFrame() override;
  Routine GoIntoBattle(BattleKind kind, Ref<Rect> button, bool fromRuneUI);
  void ShowKingdom(int kingdomId);
  void CardOfTheDayRefreshed(const CardOfTheDayPayload& payload);
  void ShowClan();
  int ChestToSuggest() const;
  void ExplainChests(int suggested);
  void PlaceWordsOverChest(int suggested);
  void AnnounceNextTier();
  void OpenChestNow(int chestIndex);
  void ShowChampionChest();
  void WaitForFreeChest();

  Ref<NewsFeed> newsFeed;
  std::optional<ReplayPlace> watchesFrom;
  bool championChestAvailableDisplayed = false;
  DateTime freeChestAskedFor;  // when it was due
  double nextSecond = 0;
};

Ref<BattleScreenUI> BuildBattleScreen(Site page);
Ref<kit::Popup> BuildChestSlotsFull(Site at, bool noneOpens, std::function<void()> fight);
