#include "app/client_settings.h"

Preferences& ClientSettings::Store() {
  if (!store) store = std::make_unique<Preferences>(dataFolder.empty() ? "" : dataFolder + "settings.json");
  return *store;
}

std::string ClientSettings::StoreProblem() {
  return atHome || std::exchange(storeProblemReported, true) ? "" : BackedUpFile::Message(Store().Found(), dataFolder);
}
