// The languages of the interface, side by side: one for each table in assets/texts. Another one starts the client anew,
// so that nothing is left in the old one.
#pragma once

#include "ui/kit/page.h"

class LanguageSwitch final : public Component {
 public:
  static void SpeakChosenLanguage(Engine& engine);  // before anything with words on it is built
  Ref<kit::Tabs> tabs;

 private:
  void WhenCreated() override;
  void LanguageToggleChange(const std::string& language);
};

Ref<LanguageSwitch> BuildLanguageSwitch(Site at, const Placement& placement);
