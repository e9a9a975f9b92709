// Everything needed to run a battle again: both players, the rules, the seed, and the actions of each turn. Servers
// store these logs and send them as JSON.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "battle/simulation/context/game_action.h"
#include "lockstep/simulation/lockstep_simulation.h"
#include "shared_data/player/profile.h"

namespace battle {

struct BattleHeader {
  static constexpr int CurrentHeaderVersion = 0;

  int headerVersion = CurrentHeaderVersion;
  DateTime matchTime;
  OrNull<std::string> matchBracket;  // such as "friendly" or "trainer"
  OrNull<std::string> matchGUID;
  int boostedCard = 0;
  OrNull<std::array<PlayerProfile, 2>> players;
  BattleCompletedReason completionReason = {};
  WinningPlayer winningPlayer = {};
  OrNull<std::array<int, 2>> playerDestructionPoints;
  OrNull<std::array<bool, 2>> playerUsedRune;
  OrNull<std::array<int, 2>> playerVictoryPointDelta;

  std::string ToString() const;

  static constexpr auto Fields = FieldList(
      Field("headerVersion", &BattleHeader::headerVersion), Field("matchTime", &BattleHeader::matchTime),
      Field("matchBracket", &BattleHeader::matchBracket), Field("matchGUID", &BattleHeader::matchGUID),
      Field("boostedCard", &BattleHeader::boostedCard), Field("players", &BattleHeader::players),
      Field("completionReason", &BattleHeader::completionReason), Field("winningPlayer", &BattleHeader::winningPlayer),
      Field("playerDestructionPoints", &BattleHeader::playerDestructionPoints),
      Field("playerUsedRune", &BattleHeader::playerUsedRune),
      Field("playerVictoryPointDelta", &BattleHeader::playerVictoryPointDelta));
};

struct BattleLog {
  static constexpr int CurrentLogVersion = 1;

  struct LockstepFrameActions {
    int lockstepFrameNumber = 0;  // the turn, counted from 0
    std::vector<GameAction> frameActions;

    static constexpr auto Fields = FieldList(Field("lockstepFrameNumber", &LockstepFrameActions::lockstepFrameNumber),
                                             Field("frameActions", &LockstepFrameActions::frameActions));
  };
  struct PlayerConnectionEvent {
    int lockstepFrameNumber = 0;
    int playerIndex = 0;
    bool disconnect = false;  // false: reconnected

    static constexpr auto Fields = FieldList(Field("lockstepFrameNumber", &PlayerConnectionEvent::lockstepFrameNumber),
                                             Field("playerIndex", &PlayerConnectionEvent::playerIndex),
                                             Field("disconnect", &PlayerConnectionEvent::disconnect));
  };
  struct PlayerEmoteEvent {
    int lockstepFrameNumber = 0;
    int playerIndex = 0;
    int emoteIndex = 0;

    static constexpr auto Fields = FieldList(Field("lockstepFrameNumber", &PlayerEmoteEvent::lockstepFrameNumber),
                                             Field("playerIndex", &PlayerEmoteEvent::playerIndex),
                                             Field("emoteIndex", &PlayerEmoteEvent::emoteIndex));
  };

  int logVersion = CurrentLogVersion;
  BattleHeader header;
  OrNull<std::string> rulesetId;
  uint32_t gameSeed = 0;
  std::vector<LockstepFrameActions> lockstepFrameActions;  // only turns with actions; the lists below are sparse, too
  int64_t lastSimulationFrame = 0;
  OrNull<std::vector<PlayerConnectionEvent>> playerConnectionEvents;
  OrNull<std::vector<PlayerEmoteEvent>> playerEmoteEvents;

  bool IsPlayable() const;  // true if both players have cards to deal; logs from outside may lack them
  // Call it for one turn after the other, with `next` starting at 0. Entries that are out of order run in the next
  // turn.
  std::vector<GameAction> ActionsOf(int turn, size_t& next) const;
  void AddActions(int turn, const std::vector<GameAction>& actions);     // does nothing if there are none
  void Complete(int64_t simulationFrame, const CompletionInfo& result);  // call it when the battle is over
  std::string ToString() const;

  static constexpr auto Fields =
      FieldList(Field("logVersion", &BattleLog::logVersion), Field("header", &BattleLog::header),
                Field("rulesetId", &BattleLog::rulesetId), Field("gameSeed", &BattleLog::gameSeed),
                Field("lockstepFrameActions", &BattleLog::lockstepFrameActions),
                Field("lastSimulationFrame", &BattleLog::lastSimulationFrame),
                Field("playerConnectionEvents", &BattleLog::playerConnectionEvents),
                Field("playerEmoteEvents", &BattleLog::playerEmoteEvents));
};

// Added to the state hash once, before the first frame, so that two matches never have the same hashes.
class MatchIdentity final : public IHashContributor {
 public:
  explicit MatchIdentity(const BattleHeader& header) : text(header.matchBracket) { text += header.matchGUID; }
  uint64_t ContributeToHash(uint64_t hashValue) override;

 private:
  std::string text;
};

}  // namespace battle
