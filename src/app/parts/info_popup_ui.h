// The one message box: a short text and up to three answers.
//
//   InfoPopupUI::Now()->ShowInfo({.info = Localised("Close_Application_Message"),
//                                 .primary = {Localised("Yes"), [] { GameMaster::Now()->CloseApp(); }},
//                                 .secondary = {Localised("No")}});
#pragma once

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
    std::string token = {};                              // a model to go with it
    bool noClose = false;                                // no answers; only ActuallyClose closes it
    Answer primary = {}, secondary = {}, tertiary = {};  // the default is a single one: "OK"
  };
  void ShowInfo(Info info);  // replaces the one being shown

  void Close();  // unless it has no way out
  void ActuallyClose();
  bool IsDisplayed() const { return handler && handler->IsDisplayed(); }

 private:
  void WhenCreated() override;
  Ref<PopupHandler> handler;
  Info shown;
};

// Its board. An answer closes it before anything else, so that the answer may open another.
Ref<kit::Popup> BuildInfoPopup(Site at, const InfoPopupUI::Info& info);
