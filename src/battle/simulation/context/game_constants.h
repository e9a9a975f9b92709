// The fixed numbers of a battle; all others come from the rulesets. Lengths are in thousandths of a world unit, times
// in milliseconds. The field extends along y, from player 0's (red) castle at the negative end to player 1's (blue).
#pragma once

#include <array>
#include <span>

#include "battle/simulation/names.h"
#include "lockstep/math/vectors.h"

namespace battle {

// The team and layers that an object belongs to, or that a search includes. Team1 is player 0.
struct ObjectFlags {
  enum : int { None = 0, Team1 = 1, Team2 = 2, TeamMask = 3, OnGround = 4, InAir = 8, WispPhase = 16, LayerMask = 28 };
  static constexpr int Team(int playerIndex) { return playerIndex == 0 ? Team1 : playerIndex == 1 ? Team2 : None; }
  static constexpr int Enemy(int playerIndex) { return playerIndex == 0 ? Team2 : playerIndex == 1 ? Team1 : None; }
};

struct GameConstants {
  static constexpr int playerCount = 2;
  static constexpr int player0Index = 0;
  static constexpr int player1Index = 1;
  static constexpr int unitsInDeck = 4;
  static constexpr int cardsInHand = 3;
  static constexpr int towerCount = 2;
  static constexpr int maximumMilliMana = 10000;
  static constexpr int autoStatMultiplier = 1100;  // rune values are multiplied by this for each level of the player
  static constexpr int targetSearchesPerFrame = 40;
  static constexpr int optionalTargetSearchesPerFrame = 10;

  static constexpr int GameFrameTurnLength = 50;
  static constexpr int GameFramesPerSecond = 20;
  static constexpr int RelayGameFramesPerLockstepTurn = 8;
  static constexpr int GameFramesPerLockstepTurn = 4;  // this and the next two are for two players on one device
  static constexpr int LockstepTurnLength = 200;
  static constexpr int LockstepsPerSecond = 5;

  static constexpr int xCoordinateOffset = 10000;
  static constexpr int yCoordinateOffset = 80000;
  static constexpr int boxDimension = 2000;
  static constexpr int boxesPerRow = 10;
  static constexpr int boxesPerColumn = 80;
  static constexpr int maximumSmallObjectRadius = 1000;
  static constexpr int minimumHugeObjectRadius = 4000;
  static constexpr bool doDistanceCheckForNeighbors = true;

  static constexpr int enableAvoidanceY = 58000;  // beyond this line, near the castles, units walk without avoidance
  static constexpr int rotationMillidegreeSlop = 500;
  static constexpr int baseAccelerationRate = 1500;
  static constexpr int baseDecelerationRate = 2000;
  static constexpr int baseDecelDist = 3000;
  static constexpr int baseMinMoveSpeed = 300;
  static constexpr int titanMinMoveSpeed = 600;

  static constexpr Vector2Fixed unitBounds{10000, 80000};  // half the size of the field
  static constexpr Vector2Fixed redCastlePosition{0, -70000};
  static constexpr Vector2Fixed redFrontTowerPosition{9000, -20000};
  static constexpr Vector2Fixed redBackTowerPosition{-9000, -41000};
  static constexpr Vector2Fixed blueCastlePosition{0, 70000};
  static constexpr Vector2Fixed blueFrontTowerPosition{-9000, 20000};
  static constexpr Vector2Fixed blueBackTowerPosition{9000, 41000};

  struct NavigationBlockerDetail {
    Vector2Fixed position;
    int64_t radius;
  };
  static const std::array<NavigationBlockerDetail, 12> navigationBlockerDetails;

  // Formations, indexed by spawn pattern. Units take the points in turn. For player 1 they are rotated by 180 degrees.
  static const std::array<std::span<const Vector2Fixed>, 9> spawnPointOffsets;

  // An object matches if it shares both a team and a layer with the search flags.
  static constexpr bool DoesTargetObjectMatchTeamSearchFlags(int objectFlags, int searchFlags) {
    return (objectFlags & searchFlags & ObjectFlags::TeamMask) != 0;
  }
  static constexpr bool DoesTargetObjectMatchPhysicalSearchFlags(int objectFlags, int searchFlags) {
    return (objectFlags & searchFlags & ~ObjectFlags::TeamMask) != 0;
  }
  static constexpr bool DoesTargetObjectMatchSearchFlags(int objectFlags, int searchFlags) {
    return DoesTargetObjectMatchPhysicalSearchFlags(objectFlags, searchFlags) &&
           DoesTargetObjectMatchTeamSearchFlags(objectFlags, searchFlags);
  }
};

// DoesTargetObjectMatchSearchFlags as a function object for queries of the spatial grid. The result for each
// combination of flags is precomputed as one bit.
class FlagCheck {
 public:
  constexpr FlagCheck() = default;
  constexpr FlagCheck(int searchFlags, bool acceptsAll = false) {
    for (int flags = 0; flags <= (ObjectFlags::TeamMask | ObjectFlags::LayerMask); ++flags)
      if (acceptsAll || GameConstants::DoesTargetObjectMatchSearchFlags(flags, searchFlags)) passing |= 1u << flags;
  }
  constexpr bool operator()(int objectFlags) const { return passing >> objectFlags & 1; }

 private:
  uint32_t passing = 0;
};

}  // namespace battle
