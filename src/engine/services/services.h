// Services that a phone offers to a program: sign-in to a games service, friends, notifications, the store, system
// alerts, attribution. Where a platform lacks them, the default implementations answer "not available" and log a line.
//
//   engine.Use<Services>().games = std::make_unique<PhoneGames>();  // at startup, on a platform that has one
//   engine.Use<Services>().alerts->Show({"Sorry", "The server is down for maintenance.", "OK"}, [](auto&) { ... });
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/object/engine.h"

namespace engine {

struct Person {
  std::string id, name;
};

// A service where players have an account and friends. Callbacks may come immediately or much later, on the main
// thread.
class ISocialService {
 public:
  virtual ~ISocialService() = default;
  virtual bool Available() const = 0;
  virtual bool SignedIn() const = 0;
  virtual Person Self() const = 0;  // empty unless signed in
  virtual void SignIn(std::function<void(bool good)> done) = 0;
  virtual void SignOut() = 0;
  virtual void Friends(std::function<void(bool good, std::vector<Person>)> done) = 0;
  virtual void Portrait(const std::string& id, std::function<void(std::string picture)> done) = 0;  // PNG or JPEG bytes
  virtual void TellEvent(const std::string& name, const std::string& detail) = 0;
};

struct AchievementState {  // as stored by the platform
  std::string id;
  int steps = 0;
  bool complete = false;
};

class IAchievementService {
 public:
  virtual ~IAchievementService() = default;
  virtual void Load(std::function<void(bool good, std::vector<AchievementState>)> done) = 0;
  virtual void Advance(const std::string& id, int steps, std::function<void(bool good)> done) = 0;
  virtual void Show(std::function<void(int closedStatus)> closed) = 0;
};

struct Notice {
  double inSeconds = 0;
  std::string title, text, smallIcon, largeIcon;
};

class INotificationService {
 public:
  virtual ~INotificationService() = default;
  virtual int Schedule(const Notice& notice) = 0;  // returns an id for cancelling it
  virtual void Cancel(int number) = 0;
  virtual void CancelAll() = 0;
  virtual void RegisterForPush(const std::string& sender, std::function<void(std::string token)> registered) = 0;
  // Called when the player opens a notification, with the actions it contains.
  virtual void WhenOpened(std::function<void(const std::map<std::string, std::string>& actions)> opened) = 0;
};

class IStoreService {
 public:
  virtual ~IStoreService() = default;
  virtual bool Available() const = 0;
  // Passes on the receipt, or an empty string if nothing was bought.
  virtual void Buy(const std::string& product, std::function<void(std::string receipt)> done) = 0;
  virtual void OpenOwnPage() = 0;
};

struct Attribution {  // how the player found the game
  std::string adGroup, campaign, clickLabel, creative, network, trackerName, trackerToken;
};

class IAttributionService {
 public:
  virtual ~IAttributionService() = default;
  // Calls `found` with the result, which may take long or never happen.
  virtual void Begin(const std::string& key, const std::string& customer,
                     std::function<void(const Attribution&)> found) = 0;
  virtual void Tell(const std::string& event) = 0;
};

// Customer support.
class ISupportService {
 public:
  virtual ~ISupportService() = default;
  virtual int Unread() const = 0;  // replies that the player has not read
};

struct Alert {
  std::string title, text, button, otherButton = {};
};

class IAlertService {
 public:
  virtual ~IAlertService() = default;
  // `pressed` receives the text of the button.
  virtual void Show(const Alert& alert, std::function<void(const std::string& button)> pressed) = 0;
};

// All services. Each exists from the start, and for the life of the engine.
class Services final : public Room {
 public:
  explicit Services(Engine& engine);
  std::unique_ptr<ISocialService> friends;  // the social network with the player's friends
  std::unique_ptr<ISocialService> games;    // the platform's games service
  std::unique_ptr<IAchievementService> achievements;
  std::unique_ptr<INotificationService> notifications;
  std::unique_ptr<IStoreService> store;
  std::unique_ptr<IAttributionService> attribution;
  std::unique_ptr<ISupportService> support;
  std::unique_ptr<IAlertService> alerts;
};

}  // namespace engine
