// Reminds players who are away of what has become ready: chests, runes, cards from their clan. It also tells the server
// where to send push messages; opening one leads to its place in the menu.
#pragma once

#include "core/datetime.h"
#include "core/only_one.h"
#include "engine/object/component.h"

class NotificationManager final : public Component, public OnlyOne<NotificationManager> {
 public:
  void Initialize();       // once the player is known: before that, nothing is scheduled
  void UpdatePushToken();  // if the server has another one; not in a battle

 private:
  void WhenCreated() override;
  void WhenAppFocus(bool focused) override;
  void WhenAppQuits() override { SchedulePlayerNotifications(); }
  void SchedulePlayerNotifications();
  void CancelAllNotifications();
  void Schedule(TimeSpan delay, const std::string& text);

  bool hasInitialized = false;
  std::string pushRegistration;             // of this device, from the push service
  std::vector<int> androidNotificationIDs;  // scheduled and not cancelled, also by an earlier run
};
