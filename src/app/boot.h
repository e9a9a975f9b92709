// The first scene, and those of its objects that outlive all others: the root, sound, splash screen, loading screen,
// messages.
//
//   client.engine.Use<ClientSettings>().dataFolder = "/home/ann/.local/share/skarnfall/";
//   client.engine.Use<UIFactory>().mainMenuUI = BuildMainMenu;
//   StartClient(client.engine);
#pragma once

#include "engine/names.h"

void StartClient(Engine& engine);
