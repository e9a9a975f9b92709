// What rooms that cannot see each other need from the menu and from the way into a battle. Each interface is found
// while an implementation exists, and calls are skipped otherwise:
//
//   Tell(&IBattleTransitionUI::FadeToBlack);
//   Tell(&IMainMenu::ScrollToPage, kit::Tab::Shop);
//
// None of this is needed to hear what happened to the player (session/session.h), or to open a screen from a room above
// it.
#pragma once

#include <functional>
#include <string>

#include "core/only_one.h"
#include "session/session.h"
#include "ui/kit/page.h"

class IMainMenu : public OnlyOne<IMainMenu> {
 public:
  kit::Tab currentTierPage = kit::Tab::Battle;
  std::string scrollTo;  // the shop's part to scroll to after the next page change: "GOLD", "GEMS", "CHESTS", "CARDS"

  // Refused, with a message to the player, while waiting for a friendly battle.
  virtual void ScrollToPage(kit::Tab page) = 0;
  // Opens a place by its name in messages, offers and advice: "SHOP:GOLD", "DECK". Unknown names do nothing.
  virtual void DoAppNavigation(std::string_view location) = 0;
  virtual void OnMenuSceneActivated(bool isFirstActivation) = 0;
  virtual void SetShown(bool shown) = 0;  // it is hidden during a battle
};

// The swords that fly from the button into the loading screen, and the curtain between scenes.
class IBattleTransitionUI : public OnlyOne<IBattleTransitionUI> {
 public:
  virtual void FadeToBlack() = 0;
  virtual void Cover() = 0;  // black at once, until the next call of FadeOut or HideUI
  virtual void FadeOut() = 0;
  virtual void HideUI() = 0;
};

// Opens before every battle once the player has runes. If a battle is pending, its button calls `confirmed`; None: the
// runes are only shown.
class IRuneSelectionUI : public OnlyOne<IRuneSelectionUI> {
 public:
  virtual void Show(BattleKind pending, std::function<void()> confirmed) = 0;
  virtual void Hide() = 0;
  virtual void HideWhen(std::function<bool()> battleIsOff) = 0;  // call it after Show
};
