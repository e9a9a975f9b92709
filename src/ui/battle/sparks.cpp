/*
 * Picks the spark colour by rarity; a grade past the last colour uses that one.
 */
#include "ui/battle/sparks.h"

using namespace kit;

void ShowPlaySparks(Rect& over, Vec2 screen, kit::CardGrade rarity) {
  static const Color colors[] = {Rgb(0xFFE9C4), Rgb(0xFFB27A), Rgb(0xBFDCFF), Rgb(0xFFCE52), Rgb(0xD3A6FF)};
  ShowSparks(over, screen, colors[std::min(size_t(rarity), std::size(colors) - 1)]);
}
