// The one message box: a short text and up to three answers.
//
//   InfoPopupUI::Now()->ShowInfo({.info = Localised("Close_Application_Message"),
//                                 .primary = {Localised("Yes"), [] { GameMaster::Now()->CloseApp(); }},
//                                 .secondary = {Localised("No")}});
#pragma once

#include <deque>

#include "app/parts/popup_handler.h"
#include "core/only_one.h"

class InfoPopupUI final : public Component, public OnlyOne<InfoPopupUI> {
 public:
  struct Answer {
    std::string text = {};
    std::function<void()> action = {};
    bool Wanted() const { return action || !text.empty(); }
  };
  struct Info {
    std::string info, title = {};
    std::string token = {};                              // a model to show with the text
    bool noClose = false;                                // no answers; only ActuallyClose closes it
    Answer primary = {}, secondary = {}, tertiary = {};  // the default is a single one: "OK"
    bool lasts = false;                                  // if a battle begins, it is shown again afterwards
  };
  void ShowInfo(Info info);  // replaces the one being shown

  void Close();  // does nothing if `noClose` is set
  void ActuallyClose();
  bool IsDisplayed() const { return handler && handler->IsDisplayed(); }

 private:
  void WhenCreated() override;
  void EachFrame() override;
  Ref<PopupHandler> handler;
  Info shown;
  std::deque<Info> unread;  // messages that arrived during a battle
};

// The message box itself. It closes before the action of an answer runs, so that the action can open another one.
Ref<kit::Popup> BuildInfoPopup(Site at, const InfoPopupUI::Info& info);
