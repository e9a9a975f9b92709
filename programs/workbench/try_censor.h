// For those who write the list of words that are hidden (core/censor.h).
#pragma once

#include <span>

int TryCensor(std::span<char*> texts);
