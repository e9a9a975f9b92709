// A choice of cards from a chest, of which the player keeps one; each shows how many copies the player has.
#pragma once

#include "ui/kit/stage.h"

// `keep` receives the chosen card, and its place on the table.
Ref<Widget> BuildDraftChoice(Site at, const std::vector<kit::Reward>& cards, std::function<void(int, Vec2)> keep);
