// The player's kingdom on the workshop table, with people in front of its gate. Kingdoms that have not been won yet
// stand further back, unpainted. It is the background of the home page.
#pragma once

#include <vector>

#include "engine/object/object.h"
#include "engine/time/routine.h"

class HomeTable final : public Component {
 public:
  // `awarded`: the ids of the player's kingdoms.
  void Show(int kingdom, const std::vector<int>& awarded);

 private:
  void WhenActivated() override;
  struct Other {
    int kingdom;
    bool grey;
  };
  Routine BringOthers(bool oneByOne);
  int shown = -1;
  size_t won = 0;
  Ref<Object> kingdomPlace, others;
  std::vector<Other> missing;  // those not loaded yet
  RoutineHandle bringing;
};

Ref<HomeTable> BuildHomeTable(Site scene);
