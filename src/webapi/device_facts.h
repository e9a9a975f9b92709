// What the server is told about this device, and the places that clans can be from.
#pragma once

#include <string>
#include <utility>
#include <vector>

// The login of this device: a random text, made once and kept on the device. It must never appear in a log.
std::string DeviceIdentifier();

std::string GetPlatform();  // "Android", "iOS", "Windows", "Mac", or the system's own name
int GetAppRunNumber();      // 1 in the first run on this device

// Keys such as "_International", "Continent_EU", "Country_DE", with their names in the player's language.
std::vector<std::pair<std::string, std::string>> GetLocationCodeStrings();
