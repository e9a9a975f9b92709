// A player's progress in the current challenge, and the results of earlier ones.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/field.h"
#include "core/or_null.h"

struct ChallengeState {
  OrNull<std::string> id;
  int Wins = 0;
  int Losses = 0;
  bool Complete = false;

  static constexpr auto Fields =
      FieldList(Field("id", &ChallengeState::id), Field("Wins", &ChallengeState::Wins),
                Field("Losses", &ChallengeState::Losses), Field("Complete", &ChallengeState::Complete));
};

struct ChallengeHistory {
  // For example "CHALLENGE_1-->3" for the reward of three wins.
  OrNull<std::vector<std::string>> ClaimedChallengeRewards;
  OrNull<std::map<std::string, int>> ChallengeEntryCount;  // challenge -> number of entries

  static constexpr auto Fields = FieldList(Field("ClaimedChallengeRewards", &ChallengeHistory::ClaimedChallengeRewards),
                                           Field("ChallengeEntryCount", &ChallengeHistory::ChallengeEntryCount));
};
