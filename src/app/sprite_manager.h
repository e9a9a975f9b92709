// Finds the picture for an id from the rules or a record. The pictures themselves come from art and ui/kit. Every
// look-up is checked: an id newer than this client gets a plain picture, never an error.
//
//   AddCardTile(grid, SpriteManager::CardOf(id), SpriteManager::StateOf(Mine(), id));
//   AddPicture(slot, place, Token(SpriteManager::ChestToken(chest.Rarity)));
#pragma once

#include <string>

#include "shared_data/forward.h"
#include "ui/kit/cards.h"
#include "ui/kit/emblems.h"

namespace SpriteManager {

// ---- Cards
const kit::CardLook& CardOf(int cardId);                   // by the current rules; the reference stays valid
kit::CardState StateOf(const Player& player, int cardId);  // what the player has of it
bool IsCardOfTheDay(int cardId, int displayLevel);         // for a player of that level

// ---- Models, for kit::Token and art::ModelOf
std::string ChestToken(int chestId, bool open = false, int prestigeTier = 0);  // the tier tells nine of them apart
Color ChestSparks(int chestId);                                                // shown when it opens
std::string ChestName(int chestId);                                            // in the player's language
std::string KingdomToken(int kingdomId);                                       // its castle
std::string KingdomName(int kingdomId);                                        // in the player's language
std::string RuneName(int runeId);                                              // for kit::RuneState
std::string EmoteToken(int emote);
std::string ChallengeToken(const std::string& challengeId);
std::string FlagToken(const std::string& countryCode);  // "SE"; empty if there is none
// The server's own picture if it sent one.
PictureRef ChestPicture(int chestId, bool open = false, int prestigeTier = 0, bool large = false);

// ---- People and clans
std::string FaceOf(const std::string& publicProfileId);  // the unit that represents a player, the same everywhere
kit::ClanEmblem ClanArt(int border, int background, int icon);
kit::ClanEmblem ClanArt(const Clan* clan);  // null: no emblem

}  // namespace SpriteManager
