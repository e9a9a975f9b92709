// Continuous sounds in the lane: loops that change, and the noise of battle.
#pragma once

#include "app/sound/audio_manager.h"

// Crossfades between loops.
class AudioCleanUp final : public Component {
 public:
  void Crossfade(const SoundRef& loop);  // null: to silence

 private:
  Ref<Speaker> loops[2];
  int current = 0;
};

// Divides the lane into territories. Each second, the one with the fiercest fight among its neighbours gets loud; the
// others play the sounds of the land.
class SoundSetup final : public Component {
 public:
  float startZ = 0, endZ = 0, Y = 0;
  int numberOfSoundTerritory = 5;
  double refreshRateInSeconds = 1;
  float soundTerritoryOverlap = 3;
  std::string ambience;  // a loop of art/sounds

 private:
  struct Territory {
    float zStart, zEnd;
    Ref<AudioCleanUp> audio;
    double silentUntil;  // staggered, so that the loops don't play in step
    int unitsAttacking = 0;
    std::string playing;
  };
  void WhenCreated() override;
  void Refresh();
  void ChooseSound(Territory& territory, bool fiercest);
  Routine Watch();
  std::vector<Territory> territories;
};
