// Why a call fails. Everything that players can ask of the realm raises one of these instead of changing half of it.
#pragma once

#include <stdexcept>
#include <string>

struct Refused : std::runtime_error {
  Refused(int status, const std::string& why) : std::runtime_error(why), status(status) {}
  int status;
};

// For what happens to players who did nothing wrong: a good reply that says no, with the key of a text that says why.
struct Declined : Refused {
  explicit Declined(const char* why = "") : Refused(200, why) {}
};
