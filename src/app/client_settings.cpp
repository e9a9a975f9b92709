#include "app/client_settings.h"

Preferences& ClientSettings::Store() {
  if (!store) store = std::make_unique<Preferences>(dataFolder.empty() ? "" : dataFolder + "settings.json");
  return *store;
}

std::string ClientSettings::NewsOfStore() {
  return atHome || std::exchange(storeIsTold, true) ? "" : BackedUpFile::Message(Store().Found(), dataFolder);
}
