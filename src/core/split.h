// Splits a text at a separator. Empty parts are kept, so there is always one more part than there are separators.
#pragma once

#include <string_view>
#include <vector>

#include "core/names.h"

namespace core {

std::vector<std::string_view> Split(std::string_view text, char mark);

}  // namespace core
