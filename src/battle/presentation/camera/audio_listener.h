// Keeps the listener at its place, facing the same way: in a battle, above the middle of the visible field.
#pragma once

#include "engine/object/place.h"
#include "engine/sound/speaker.h"

class AudioListenerPositioner final : public Prop {
  void EachFrameLate() override {
    Sounds& sounds = engine.Use<Sounds>();
    sounds.listener = place.WorldPosition(), sounds.facing = place.World().rotation;
  }
};
