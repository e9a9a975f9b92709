// Keeps the ear at its place, and turned as that is: in a battle, over the middle of what is seen, ahead.
#pragma once

#include "engine/object/place.h"
#include "engine/sound/speaker.h"

class AudioListenerPositioner final : public Prop {
  void EachFrameLate() override {
    Sounds& sounds = engine.Use<Sounds>();
    sounds.listener = place.WorldPosition(), sounds.facing = place.World().rotation;
  }
};
