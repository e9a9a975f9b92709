// The first scene, and what of it outlives all others: the root, the sound, the splash, the loading screen, messages.
//
//   client.engine.Use<ClientSettings>().dataFolder = "/home/ann/.local/share/skarnfall/";
//   client.engine.Use<UIFactory>().mainMenuUI = BuildMainMenu;
//   StartClient(client.engine);
#pragma once

#include "engine/names.h"

void StartClient(Engine& engine);
