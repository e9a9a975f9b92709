// What sounds in the lane besides single shots: loops that change, voices that outlive their body, the noise of battle.
#pragma once

#include "app/sound/audio_manager.h"

// On whatever sounds in a battle. Its speakers follow the replay's pause and speed, it fades from one loop to another,
// and lets a last sound ring out after its body is gone.
class AudioCleanUp final : public Component {
 public:
  bool shouldIgnoreDestruction = false;  // the body that carries it waits until its death has been heard
  double crossfadeLength = 1;
  float pauseBeforeDestruction = 0.65f;

  Ref<Speaker> audioSource;    // that of the same object; added if there is none
  Ref<Speaker> loopingSource;  // for a hum beside it; see AddLoopingSource
  Ref<Speaker> AddLoopingSource();

  void Crossfade(const SoundRef& loop);  // null: to silence
  // Leaves its body, falls silent after a while, and goes.
  void Detach();

 private:
  void WhenCreated() override;
  void EachFrame() override;
  Ref<Speaker> AddSpeaker();
  Ref<Speaker> loops[2];
  int heard = 0;
  bool hasPaused = false;
  float currentSpeed = 1;
};

// Cuts the lane into territories. Each second, the one with the fiercest fight among its neighbours roars; the others
// keep to the land's own voice.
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
    double silentUntil;  // they begin one after the other, or all birds would sing at once
    int unitsAttacking = 0;
    std::string playing;
  };
  void WhenCreated() override;
  void Refresh();
  void ChooseSound(Territory& territory, bool fiercest);
  Routine Watch();
  std::vector<Territory> territories;
};
