// Simulated people who are always there, with names, decks, clans and points. Battles against them are fought by a bot.
#pragma once

#include "servers/web_server.h"

// Each day they come a little closer to the points that are theirs by nature, whatever happened to them.
void Populate(WebServer& web);
void LiveADay(WebServer& web);
void SetPoints(const WebServer& web, Player& player, int points);

// One of the townsfolk of about the same strength who is free, or null.
WebServer::Account* FindOpponent(WebServer& web, const WebServer::Account& player);
