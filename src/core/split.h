// The parts of a text between marks, empty ones too: there is always one more than there are marks.
#pragma once

#include <string_view>
#include <vector>

#include "core/names.h"

namespace core {

std::vector<std::string_view> Split(std::string_view text, char mark);

}  // namespace core
