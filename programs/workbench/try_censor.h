// Tests entries of the word filter (core/censor.h).
#pragma once

#include <span>

int TryCensor(std::span<char*> texts);
