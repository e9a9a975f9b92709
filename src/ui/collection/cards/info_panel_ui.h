// A card's sheet: what it does, its values and what the next level adds, and its progress. From here it is upgraded and
// put into the deck. There is one:
//
//   InfoPanelUI::Open({cardId, level}, true);
#pragma once

#include "app/parts/popup_handler.h"
#include "core/only_one.h"
#include "shared_data/player/cards.h"
#include "ui/collection/cards/info_generator.h"
#include "ui/kit/cards.h"

class InfoPanelUI final : public Component, public OnlyOne<InfoPanelUI> {
 public:
  static void Open(const PublicCard& card, bool showProgress) {
    Tell(&InfoPanelUI::InitializeCardUI, card, showProgress, false, true);
  }
  static void Open(int cardId);  // as far as the player has it
  // With progress, as far as the player has the card. `boosted`: as the card of the day; without buttons: to look at.
  void InitializeCardUI(const PublicCard& card, bool showProgress, bool boosted, bool showButtons);
  void OnClosePress() { handler->Hide(); }
  void RefreshUI();  // if it is open

  void UpgradeCard(bool useGems);
  void OnUsePress();
  void OnCraftPress();
  void VideoButtonPress();
  void ShowWarriorStatsPopup();

  static std::string FindInfoSprite(std::string_view key);  // the model used as the value's icon

  // Everything that is displayed. The layout builds its parts from this alone.
  struct Sheet {
    const kit::CardLook* card = nullptr;
    kit::CardState state;
    int level = 1;  // that the values are of
    std::string foundFrom;
    StatDisplay stats;
    bool progress = false;
    int experience = 0;    // that the next level brings; 0: there is none
    int upgradeCost = -1;  // with enough copies
    int copiesMissing = 0;
    bool craft = false, craftOpen = false, use = false;
    PictureRef film;
  };
  struct Parts {
    float height = 0;
    Ref<kit::PushButton> upgrade, craft, use, film;
    std::vector<Ref<Button>> popupRows;  // lead on to the secondary rows
  };

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void ShowUpgrade(int xpEarned);
  void FillOut();
  Ref<kit::Popup> Build(Site at);
  void Dress();
  void FetchFilm(const std::string& link);

  PublicCard theCard;
  bool showProgress = false, forceShowBoosted = false, showButtons = true;
  std::string videoURL;
  Sheet sheet;
  Parts parts;
  Ref<PopupHandler> handler;
  Ref<kit::Popup> board;
  Ref<Rect> ground;  // of the board, for all that changes with the card
};

InfoPanelUI::Parts BuildCardSheet(Site board, const InfoPanelUI::Sheet& sheet);
Ref<kit::Popup> BuildStats(Site at, const std::string& title, const std::vector<StatDisplayDetail>& stats);
