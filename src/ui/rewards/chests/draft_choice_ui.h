// A choice of cards from a chest, of which the player keeps one; each shows how many copies the player has.
#pragma once

#include "ui/kit/stage.h"

// `keep` receives the index of the chosen card, and its position.
Ref<Widget> BuildDraftChoice(Site at, const std::vector<kit::Reward>& cards, std::function<void(int, Vec2)> keep);
