// Cards from a chest of which the player keeps one: each with what he has of it already.
#pragma once

#include "ui/kit/stage.h"

// `keep` is told which one, and where on the table it lay.
Ref<Widget> BuildDraftChoice(Site at, const std::vector<kit::Reward>& cards, std::function<void(int, Vec2)> keep);
