// Chooses the language of the interface: one button for each table in assets/texts. Changing it restarts the client, so
// that no text remains in the old language.
#pragma once

#include "ui/kit/page.h"

class LanguageSwitch final : public Component {
 public:
  static void UseChosenLanguage(Engine& engine);  // before anything with text is built
  Ref<kit::Tabs> tabs;

 private:
  void WhenCreated() override;
  void LanguageToggleChange(const std::string& language);
};

Ref<LanguageSwitch> BuildLanguageSwitch(Site at, const Placement& placement);
