// A choice of cards from a chest, of which the player keeps one; each shows how many copies the player has.
#pragma once

#include "ui/kit/stage.h"

// `keep` is told which one, and where on the table it lay.
Ref<Widget> BuildDraftChoice(Site at, const std::vector<kit::Reward>& cards, std::function<void(int, Vec2)> keep);
