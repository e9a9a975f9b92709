// Base of classes that have one instance at a time. While it exists, the instance can be found by its class or by one
// of its interfaces: ChestPopupUI::Now(). If there are several, the latest one is returned.
#pragma once

#include <algorithm>
#include <utility>
#include <vector>

template <class Interface>
class OnlyOne {
 public:
  static Interface* Now() { return all.empty() ? nullptr : static_cast<Interface*>(all.back()); }

  OnlyOne(const OnlyOne&) = delete;
  OnlyOne& operator=(const OnlyOne&) = delete;

 protected:
  OnlyOne() { all.push_back(this); }
  ~OnlyOne() { all.erase(std::find(all.begin(), all.end(), this)); }

 private:
  static inline std::vector<OnlyOne*> all;
};

// Calls a member function if there is an instance: Tell(&ChestPopupUI::CloseUI).
template <class Interface, class... Wanted, class... Given>
void Tell(void (Interface::*operation)(Wanted...), Given&&... arguments) {
  if (Interface* one = Interface::Now()) (one->*operation)(std::forward<Given>(arguments)...);
}
