// For interfaces of which one implementer is there at a time, such as a screen: who implements IChestPopupUI is found
// by IChestPopupUI::Now() from his making to his end. Should there be several, the newest counts.
#pragma once

#include <algorithm>
#include <utility>
#include <vector>

template <class Interface>
class OnlyOne {
 public:
  static Interface* Now() { return all.empty() ? nullptr : static_cast<Interface*>(all.back()); }
  static int Count() { return count; }  // how many there have been: tells one from the next

  OnlyOne(const OnlyOne&) = delete;
  OnlyOne& operator=(const OnlyOne&) = delete;

 protected:
  OnlyOne() { all.push_back(this), ++count; }
  ~OnlyOne() { all.erase(std::find(all.begin(), all.end(), this)); }

 private:
  static inline std::vector<OnlyOne*> all;
  static inline int count = 0;
};

// Does it if somebody is there to do it: Tell(&IChestPopupUI::CloseUI).
template <class Interface, class... Wanted, class... Given>
void Tell(void (Interface::*operation)(Wanted...), Given&&... arguments) {
  if (Interface* one = Interface::Now()) (one->*operation)(std::forward<Given>(arguments)...);
}
