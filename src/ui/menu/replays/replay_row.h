// A battle in a list: who fought, with which cards, and the result. For other people's battles, the result is hidden
// until the player has watched them.
#pragma once

#include "battle/session/battle_log.h"
#include "ui/kit/small_cards.h"

class ReplayRow final : public Widget {
 public:
  static constexpr float Height = 424;
  const battle::BattleHeader* header = nullptr;  // of the list that shows it
  void Show(const battle::BattleHeader& header);

  Event<const ReplayRow&> watched, shared;
  static bool IsMine(const battle::BattleHeader& header);
  int Viewpoint() const;  // the player's own, or otherwise the second player's

  Ref<Image> bar, tier;
  // `timeOfOthers` replaces the points in other people's battles.
  Ref<Label> result, score, points, time, timeOfOthers;
  Ref<Rect> cup;
  struct Side {
    Ref<Rect> all;
    Ref<Image> face, emblem, kingdom, flag;
    Ref<Label> name, clan, points, land;
    std::array<Ref<kit::SmallCard>, 12> cards;
  };
  std::array<Side, 2> sides;  // blue and red, as the replay shows them
  size_t PlayerOf(size_t side) const { return side == size_t(Viewpoint()) ? 0 : 1; }
  Ref<kit::PushButton> watch, share;
};

Ref<ReplayRow> BuildReplayRow(Site list);
