// The details of one challenge, from where it can be joined; and the rewards for certain numbers of wins.
#pragma once

#include "ui/kit/popup.h"
#include "ui/runes_challenges/challenges/challenge_facts.h"

Ref<kit::Popup> BuildChallengeInfo(Site at, const Challenges::Rule& rule);
// To look at; or, with `collect`, for the player to take.
Ref<kit::Popup> BuildChallengeStep(Site at, const Challenges::Step& step, std::function<void()> collect);
