// Loads the ground of a battle: the land in the middle and each player's kingdom, each in a scene of its own. It
// belongs to the battle's scene; the coordinator calls it once the players are known.
#pragma once

#include "app/battles.h"
#include "engine/object/scenes.h"
#include "engine/time/routine.h"

class KingdomLoader final : public Component {
 public:
  // The loading screen follows the progress; at the end IGameCoordinator::KingdomsLoaded is called.
  void LoadKingdoms(int firstKingdom, int secondKingdom);
  Routine UnloadKingdoms();
  double loadingTime = 0;  // seconds it took; 0 until it is finished

 private:
  Routine Load(int firstKingdom, int secondKingdom);
  bool loadingKingdoms = false;
  std::vector<Ref<Object>> scenes;
};
