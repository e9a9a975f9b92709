// The details of one challenge, from where it can be joined; and the rewards for certain numbers of wins.
#pragma once

#include "ui/kit/popup.h"
#include "ui/runes_challenges/challenges/challenge_facts.h"

Ref<kit::Popup> BuildChallengeInfo(Site at, const Challenges::Rule& rule);
// `collect` is called when the popup closes; without it, the rewards are only shown.
Ref<kit::Popup> BuildChallengeStep(Site at, const Challenges::Step& step, std::function<void()> collect);
