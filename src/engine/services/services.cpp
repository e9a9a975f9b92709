/*
 * Gives every service a default that does nothing, so that callers can use the pointers without
 * checking for null. Requests that report success or a result mostly call back with a failure or
 * an empty value before they return, so callers must be ready for the answer when they ask. Push
 * registration, opened notifications, attribution and alerts do not call back at all.
 */
#include "engine/services/services.h"

#include "core/log.h"

namespace engine {

namespace {

void Missing(const char* what) { LogInfo(std::string(what) + ": not available on this platform"); }

class NoSocial final : public ISocialService {
 public:
  // Keeps the pointer without copying the text, which must outlive the object; string literals do.
  explicit NoSocial(const char* name) : name(name) {}
  bool Available() const override { return false; }
  bool SignedIn() const override { return false; }
  Person Self() const override { return {}; }
  void SignIn(std::function<void(bool)> done) override { Missing(name), done(false); }
  void SignOut() override {}
  // Unlike SignIn, this and Portrait fail without a log line.
  void Friends(std::function<void(bool, std::vector<Person>)> done) override { done(false, {}); }
  void Portrait(const std::string&, std::function<void(std::string)> done) override { done({}); }
  void TellEvent(const std::string&, const std::string&) override {}

 private:
  const char* name;
};

class NoAchievements final : public IAchievementService {
  void Load(std::function<void(bool, std::vector<AchievementState>)> done) override { done(false, {}); }
  void Advance(const std::string&, int, std::function<void(bool)> done) override { done(false); }
  void Show(std::function<void(int)> closed) override { Missing("achievements"), closed(0); }
};

// Returns an id for each notice, so that it can be cancelled, but never shows anything.
class NoNotifications final : public INotificationService {
  // Ids count up from 1, and nothing is stored, so there is nothing to cancel.
  int Schedule(const Notice&) override { return ++last; }
  void Cancel(int) override {}
  void CancelAll() override {}
  void RegisterForPush(const std::string&, std::function<void(std::string)>) override { Missing("push messages"); }
  void WhenOpened(std::function<void(const std::map<std::string, std::string>&)>) override {}
  int last = 0;
};

class NoStore final : public IStoreService {
  bool Available() const override { return false; }
  // The empty receipt tells the caller that nothing was bought.
  void Buy(const std::string&, std::function<void(std::string)> done) override { Missing("the store"), done({}); }
  void OpenOwnPage() override { Missing("the store"); }
};

class NoAttribution final : public IAttributionService {
  void Begin(const std::string&, const std::string&, std::function<void(const Attribution&)>) override {
    Missing("attribution");
  }
  void Tell(const std::string&) override {}
};

class NoSupport final : public ISupportService {
  int Unread() const override { return 0; }
};

class NoAlerts final : public IAlertService {
  // The text goes to the log instead, as a warning. `pressed` is not called, so whatever the
  // caller does after a button does not happen.
  void Show(const Alert& alert, std::function<void(const std::string&)>) override {
    LogWarning("alert: " + alert.title + ": " + alert.text);
  }
};

}  // namespace

// Friends and games share a class and differ only in the name they log. Assigning a platform's own
// service later destroys the default, so do not hold on to a raw pointer from before.
Services::Services(Engine&)
    : friends(std::make_unique<NoSocial>("friends")),
      games(std::make_unique<NoSocial>("the games service")),
      achievements(std::make_unique<NoAchievements>()),
      notifications(std::make_unique<NoNotifications>()),
      store(std::make_unique<NoStore>()),
      attribution(std::make_unique<NoAttribution>()),
      support(std::make_unique<NoSupport>()),
      alerts(std::make_unique<NoAlerts>()) {}

}  // namespace engine
