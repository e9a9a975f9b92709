// Lets the web server's matches be fought through the relay.
#pragma once

class BattleRelayServer;
class WebServer;

void Introduce(WebServer& web, BattleRelayServer& relay);  // both must live as long as either is asked anything
