// Replays of battles. This device remembers for a week which ones the player has watched: until then, the result of
// other people's battles is kept secret.
#pragma once

#include <array>
#include <string>

#include "engine/names.h"
#include "shared_data/player/profile.h"
#include "shared_data/rules/clan_message.h"

namespace Replays {

bool Watched(const std::string& matchGUID);
void Watch(Engine& engine, const std::string& matchGUID, int viewpoint);  // viewpoint: the index of one of the players

// The message that shares it with the clan.
ClanMessage ForClan(const std::string& matchGUID, const std::array<PlayerProfile, 2>& players,
                    const std::string& words);
bool ClanHas(const std::string& matchGUID);

}  // namespace Replays
