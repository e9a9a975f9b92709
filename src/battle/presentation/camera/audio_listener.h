// Keeps the ear at its place: in a battle, over the middle of what is seen.
#pragma once

#include "engine/object/place.h"
#include "engine/sound/speaker.h"

class AudioListenerPositioner final : public Prop {
  void EachFrameLate() override { engine.Use<Sounds>().listener = place.WorldPosition(); }
};
