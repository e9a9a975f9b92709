// Sounds that have begun, by name.
#pragma once

#include <map>
#include <string>

#include "engine/sound/speaker.h"

struct SoundsHeard : std::map<std::string, Sounds::Heard> {
  // A single one, or any of a list: "Archer attack".
  const Sounds::Heard* Find(std::string_view sound) const {
    for (const auto& [name, heard] : *this) {
      const std::string_view rest = name.starts_with(sound) ? std::string_view(name).substr(sound.size()) : "?";
      if (rest.empty() || (rest[0] == ' ' && rest.find_first_not_of("0123456789", 1) == rest.npos)) return &heard;
    }
    return nullptr;
  }
};
