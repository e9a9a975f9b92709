// What a phone offers beside the program, played by a test: it does at once what it is asked.
//
//   auto& notices = *new TestNotifications;
//   engine.Use<Services>().notifications.reset(&notices);
#pragma once

#include <map>

#include "engine/services/services.h"

struct TestNotifications final : INotificationService {
  std::map<int, Notice> waiting;
  int last = 0;
  int Schedule(const Notice& notice) override { return waiting[++last] = notice, last; }
  void Cancel(int number) override { waiting.erase(number); }
  void CancelAll() override { waiting.clear(); }
  void RegisterForPush(const std::string& sender, std::function<void(std::string)> registered) override {
    registered("device of " + sender);
  }
};
