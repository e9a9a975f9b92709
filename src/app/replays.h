// Replays of battles. This device remembers for a week which ones the player has watched: until then, the result of
// other people's battles is kept secret.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/names.h"
#include "shared_data/player/profile.h"
#include "shared_data/rules/clan_message.h"

namespace Replays {

bool Watched(const std::string& matchGUID);
void Watch(Engine& engine, const std::string& matchGUID, int viewpoint);  // viewpoint: the index of one of the players

// The player's deck in the battle: troops first, without empty slots.
std::vector<PublicCard> CardsOf(const PlayerProfile& player);
// Whether the player's card was the card of that day, and their level was high enough for its boost.
bool WasBoosted(const PublicCard& card, const PlayerProfile& player, int boostedCard);

// The message that shares it with the clan.
ClanMessage ForClan(const std::string& matchGUID, const std::array<PlayerProfile, 2>& players,
                    const std::string& words);
bool ClanHas(const std::string& matchGUID);

}  // namespace Replays
