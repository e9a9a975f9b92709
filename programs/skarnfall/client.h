// The whole client, assembled from its rooms: for the program, and for tests that play it.
#pragma once

#include <future>
#include <string>

#include "engine/window/client.h"

class HomeRealm;

// Prepares the first pictures of the menu while the window opens and the realm starts.
std::future<void> MakeFirstModels();

void TakeHome(Client& client, HomeRealm& home);  // its servers; before the next
void PrepareSkarnfall(Client& client, const std::string& dataFolder);
