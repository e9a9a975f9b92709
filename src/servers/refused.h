// Why a call fails. Functions that carry out a player's request throw this before they change anything.
#pragma once

#include <stdexcept>
#include <string>

struct Refused : std::runtime_error {
  Refused(int status, const std::string& why) : std::runtime_error(why), status(status) {}
  int status;
};

// For refusals that an honest player can meet: the call succeeds, and its reply says no, with the key of a text that
// says why. The client shows that text, whatever the call, and fetches its records again.
struct Declined : Refused {
  explicit Declined(const char* reasonKey = "") : Refused(200, reasonKey) {}
};
