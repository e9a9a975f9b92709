// Plates in team colours: blue and round for the player who sits here (see Seat::IsBlue), red with cut corners for the
// opponent.
#pragma once

#include "art/skin/skin.h"

inline PictureRef TeamPlate(bool blue, float corner, float drop = 4, float rim = 4) {
  const skin::Cut cut{corner, rim, !blue, drop};
  return blue ? skin::Framed(skin::Rgb(0x5AA8E4), skin::Rgb(0x24508E), cut, rim)
              : skin::Framed(skin::tint::Red, skin::tint::RedDeep, cut, rim);
}

// Colour of the ring that shows the remaining time.
inline Color TeamRing(bool blue) { return skin::Rgb(blue ? 0x8CCBF4 : 0xFF9A86); }
