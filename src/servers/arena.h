// Lets the best of the townsfolk fight each other now and then, so that there are battles to watch and learn from.
#pragma once

#include <memory>

#include "battle/session/witness.h"

class WebServer;

class Arena {
 public:
  explicit Arena(WebServer& web) : web(web) {}
  void Process();  // one turn of the battle that goes on

 private:
  bool Due() const;
  void Begin();
  void End();

  WebServer& web;
  std::unique_ptr<battle::Witness> fight;
  std::vector<GameAction> acts;  // of the next turn
  double restsUntil = 0;         // since the last one could not begin
};
