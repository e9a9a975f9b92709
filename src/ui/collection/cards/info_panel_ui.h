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
  static void Open(int cardId);  // at the player's level; with progress if they own it
  // `showProgress`: with the player's own progress. `boosted`: as the card of the day. Without buttons it can only be
  // looked at.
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
    int level = 1;  // of the values shown
    std::string foundFrom;
    StatDisplay stats;
    bool progress = false;
    int experience = 0;     // for the next upgrade; 0: there is none
    int upgradeCost = -1;   // -1: there is no next level
    int copiesMissing = 0;  // until then the upgrade is only announced
    bool craft = false, craftOpen = false, use = false;
    PictureRef film;
  };
  struct Parts {
    float height = 0;
    Ref<kit::PushButton> upgrade, craft, use, film;
    std::vector<Ref<Button>> popupRows;  // open the secondary rows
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
  int upgraded = 0;  // the card last sent for an upgrade; the sheet may show another by the time of the reply
  bool showProgress = false, forceShowBoosted = false, showButtons = true;
  std::string videoURL;
  Sheet sheet;
  Parts parts;
  Ref<PopupHandler> handler;
  Ref<kit::Popup> board;
  Ref<Rect> ground;  // holds everything that changes with the card
};

InfoPanelUI::Parts BuildCardSheet(Site board, const InfoPanelUI::Sheet& sheet);
Ref<kit::Popup> BuildStats(Site at, const std::string& title, const std::vector<StatDisplayDetail>& stats);
