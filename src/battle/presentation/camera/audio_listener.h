// Sounds are heard from this object's position and direction: in a battle, from above the middle of the visible field.
#pragma once

#include "engine/object/place.h"
#include "engine/sound/speaker.h"

class AudioListenerPositioner final : public Prop {
  void EachFrameLate() override {
    Sounds& sounds = engine.Use<Sounds>();
    sounds.listener = place.WorldPosition(), sounds.facing = place.World().rotation;
  }
};
