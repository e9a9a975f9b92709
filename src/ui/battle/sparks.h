// A shower of sparks where a card leaves the hand, in the colour of its rarity.
#pragma once

#include "engine/ui/rect.h"
#include "ui/kit/cards.h"

void ShowPlaySparks(Rect& over, Vec2 screen, kit::CardGrade rarity);
