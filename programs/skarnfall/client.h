// The whole client, assembled from its rooms: for the program, and for tests that play it.
#pragma once

#include <future>
#include <string>

#include "engine/window/client.h"

class HomeRealm;

// What the menu shows first, made while the window opens and the realm wakes.
std::future<void> MakeFirstModels();

void TakeHome(Client& client, HomeRealm& home);  // its servers; before the next
void PrepareSkarnfall(Client& client, const std::string& dataFolder);
