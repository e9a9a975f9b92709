// The whole client, assembled from its rooms, for the game itself and for tests that play it.
#pragma once

#include <future>
#include <string>

#include "engine/window/client.h"

class HomeRealm;

std::string HomeFolder(const std::string& program);  // where it saves: "~/.local/share/PROGRAM/"

// Prepares the first pictures of the menu while the window opens and the realm starts.
std::future<void> MakeFirstModels();

void TakeHome(Client& client, HomeRealm& home);  // uses the realm's servers; call before PrepareSkarnfall
void PrepareSkarnfall(Client& client, const std::string& dataFolder);
