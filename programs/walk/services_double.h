// Simulates the services of a phone for tests: every request succeeds immediately.
//
//   auto& notices = *new TestNotifications;
//   engine.Use<Services>().notifications.reset(&notices);
#pragma once

#include <map>

#include "engine/draw/bitmap.h"
#include "engine/services/services.h"

// Keeps the notices in memory, so that a test can read what is due from waiting; no time passes
// here and nothing is delivered by itself.
struct TestNotifications final : INotificationService {
  std::map<int, Notice> waiting;
  int last = 0;
  // Numbers begin at 1 and are not used again, as neither Cancel nor CancelAll resets last: one
  // notice, CancelAll and another notice give 1, then 2.
  int Schedule(const Notice& notice) override { return waiting[++last] = notice, last; }
  void Cancel(int number) override { waiting.erase(number); }
  void CancelAll() override { waiting.clear(); }
  void RegisterForPush(const std::string& sender, std::function<void(std::string)> registered) override {
    registered("device of " + sender);
  }
  // Call it as if the player had opened a notification.
  std::function<void(const std::map<std::string, std::string>&)> open;
  // Keeps the latest callback. Before the first call open is empty, and calling it would throw
  // std::bad_function_call.
  void WhenOpened(std::function<void(const std::map<std::string, std::string>&)> opened) override { open = opened; }
};

// Used for both the friends' network and the platform's games service.
struct TestSocial final : ISocialService {
  Person self{"id of Wren", "Wren"};
  std::vector<Person> friends{{"id of Ann", "Ann"}};
  bool signedIn = false;
  int failures = 0;  // how many of the next requests for friends fail
  bool Available() const override { return true; }
  bool SignedIn() const override { return signedIn; }
  Person Self() const override { return signedIn ? self : Person(); }
  // The flag is set while the argument is evaluated, so done already sees SignedIn() as true and
  // Self() as Wren.
  void SignIn(std::function<void(bool)> done) override { done(signedIn = true); }
  void SignOut() override { signedIn = false; }
  void Friends(std::function<void(bool, std::vector<Person>)> done) override {
    // With failures = 2 the first two requests fail and the third succeeds. The count goes on
    // falling below zero, so a test has to assign it, not add to it.
    failures-- > 0 ? done(false, {}) : done(true, friends);
  }
  void Portrait(const std::string&, std::function<void(std::string)> done) override {
    constexpr int Side = 32;
    // Four bytes for each of the 32 x 32 pixels, all 160, packed as a PNG file in a string.
    done(WritePng({.width = Side, .height = Side, .pixels = std::vector<uint8_t>(Side * Side * 4, 160)}));
  }
  void TellEvent(const std::string&, const std::string&) override {}
};

struct TestStore final : IStoreService {
  int opened = 0;
  bool Available() const override { return true; }
  void Buy(const std::string&, std::function<void(std::string)> done) override { done({}); }
  void OpenOwnPage() override { ++opened; }
};

struct TestAttribution final : IAttributionService {
  void Begin(const std::string&, const std::string&, std::function<void(const Attribution&)> found) override {
    found({.campaign = "Word of mouth", .network = "Friends"});
  }
  void Tell(const std::string&) override {}
};

struct TestSupport final : ISupportService {
  int Unread() const override { return 2; }
};

// The two social services are separate objects: signing in to one leaves the other signed out.
// Assigning a pointer destroys the service that was there before, so a test that wants a handle
// puts in its own double after this call.
inline void UseTestServices(Engine& engine) {
  Services& services = engine.Use<Services>();
  services.friends = std::make_unique<TestSocial>();
  services.games = std::make_unique<TestSocial>();
  services.notifications = std::make_unique<TestNotifications>();
  services.store = std::make_unique<TestStore>();
  services.attribution = std::make_unique<TestAttribution>();
  services.support = std::make_unique<TestSupport>();
}
