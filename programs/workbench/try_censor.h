// Tries out the list of words to be hidden (core/censor.h).
#pragma once

#include <span>

int TryCensor(std::span<char*> texts);
