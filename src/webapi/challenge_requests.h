// Challenges. Their chest: webapi/chest_requests.h.
#pragma once

#include <string>

struct CheckChallengesWebRequest {
  static void Send();
};

struct JoinChallengeWebRequest {
  static void Send(const std::string& challengeId);
};

struct LeaveChallengeWebRequest {
  static void Send();
};
