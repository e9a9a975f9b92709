// What townsfolk say in their clans, in English and German.
#pragma once

#include <string_view>
#include <vector>

enum class Topic { Anything, Question, Hello, Thanks, Bye, Newcomer };

Topic TopicOf(std::string_view message);  // Anything, unless it is easy to tell
const std::vector<std::string_view>& LinesOn(Topic topic, bool inGerman);
