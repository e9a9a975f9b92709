// Until when the player has read letters and news, in whole minutes.
#pragma once

#include "session/session.h"

inline int SeenStamp(DateTime date) { return int((date - DateTime(2001, 1, 1)).TotalMinutes()); }
inline bool IsNewerThan(const char* key, DateTime date) {
  return SeenStamp(date) > Session::Now()->TheStore().GetInt(key);
}
inline void MarkAsSeen(const char* key, DateTime newest) { Session::Now()->TheStore().Set(key, SeenStamp(newest)); }
