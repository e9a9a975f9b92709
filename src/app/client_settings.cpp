/*
 * Opens the device's preferences on first use, hands out a storage problem at most once, and tests
 * developer keys.
 */
#include "app/client_settings.h"

#include "engine/ui/interface.h"

Preferences& ClientSettings::Store() {
  // The path is fixed here; a dataFolder set later has no effect.
  if (!store) store = std::make_unique<Preferences>(dataFolder.empty() ? "" : dataFolder + "settings.json");
  return *store;
}

std::string ClientSettings::StoreProblem() {
  return atHome || std::exchange(storeProblemReported, true) ? "" : BackedUpFile::Message(Store().Found(), dataFolder);
}

bool ClientSettings::DeveloperPressed(char letter) const {
  return developerKeys && engine.interface.keys.WentDown(Key::Letter, letter) && !engine.interface.focus;
}
