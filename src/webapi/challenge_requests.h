// Challenges. For their chest see webapi/chest_requests.h.
#pragma once

#include <string>

#include "session/gains.h"

struct CheckChallengesWebRequest {
  static void Send();
};

struct JoinChallengeWebRequest {
  static void Send(const std::string& challengeId, Asker asker);
};

// Joining names the challenge; leaving takes no id, so the caller hands over only the asker.
struct LeaveChallengeWebRequest {
  static void Send(Asker asker);
};
