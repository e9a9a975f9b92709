// Connects the web server's matches to the relay.
#pragma once

class BattleRelayServer;
class WebServer;

void Introduce(WebServer& web, BattleRelayServer& relay);  // both must live as long as either is in use
