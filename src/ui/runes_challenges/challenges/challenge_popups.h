// One challenge in all detail, from where it is joined; and what is given once for a number of wins.
#pragma once

#include "ui/kit/popup.h"
#include "ui/runes_challenges/challenges/challenge_facts.h"

Ref<kit::Popup> BuildChallengeInfo(Site at, const Challenges::Rule& rule);
// To look at; or, with `collect`, for the player to take.
Ref<kit::Popup> BuildChallengeStep(Site at, const Challenges::Step& step, std::function<void()> collect);
