// How a button asks the server: it cannot be pressed again until the answer arrives, shows an hourglass if that takes
// longer than 0.4 s, and winnings fly out of it.
//
//   buy->Does([item](kit::PushButton& buy) {
//     PurchaseGoldWebRequest::Send(item, Asks(buy, [popup] { popup->Close(); }));
//   });
#pragma once

#include "session/gains.h"
#include "ui/kit/buttons.h"

inline Asker Asks(kit::PushButton& button, std::function<void()> granted = nullptr) {
  button.busy = true;
  return {.from = button.rect, .answered = [asking = Ref<kit::PushButton>(button), granted](bool good) {
            if (asking) asking->busy = false;
            if (good && granted) granted();
          }};
}
