// Connects the realm's matches to the relay.
#pragma once

class BattleRelayServer;
struct RealmState;

void Introduce(RealmState& realm, BattleRelayServer& relay);  // both must live as long as either is in use
