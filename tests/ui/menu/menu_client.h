// A session without a server, in the real menu.
#pragma once

#include "app/parts/scroll_locks.h"
#include "tests/app/offline_client.h"
#include "ui/menu/main_menu_ui.h"

struct MenuClient : OfflineClient {
  MenuClient() : OfflineClient("", BuildMainMenu) { Run(0.5); }
  MainMenuUI& Menu() const { return static_cast<MainMenuUI&>(*IMainMenu::Now()); }
  bool PagesHeld() { return engine.Use<ScrollLocks>().Any(); }
};
