// The road of tiers, from the highest to the first: what each unlocks, and where the end of the season leads. After a
// promotion or demotion it scrolls there while the player watches.
#pragma once

#include "engine/time/routine.h"
#include "ui/collection/cards/deck_building_card_ui.h"

struct TierEntryUI {
  int tier = 0;
  Ref<Rect> entry, shield;
  std::vector<Ref<DeckBuildingCardUI>> cards;
  std::vector<Ref<Image>> pictures;  // grey until the tier is reached
  Ref<Image> lock;                   // shown until then; the player's own tier has none
};
struct SeasonResetMarkerUI {
  Ref<Rect> marker;
  int victoryPointReset = 0;
};

class TierUI final : public Widget {
 public:
  int playerTier = 0;
  std::optional<int> formerTier;  // the tier that the player has just left

  // Made by the layout.
  Ref<ScrollView> scroll;
  Ref<Fade> fade;                                       // hides the page until it has been scrolled into place
  std::vector<TierEntryUI> tierEntries;                 // top down
  std::vector<SeasonResetMarkerUI> seasonResetMarkers;  // top down
  Ref<Rect> seasonResetFooter;                          // stands in for the next marker below while none is visible
  Ref<Label> footerPoints;

  void Close();

 private:
  void WhenCreated() override;
  void WhenDestroyed() override;
  void EachFrame() override;
  void ShowNextReset();
  void UpdateComingSoon();
  void Colour(const TierEntryUI& entry, bool reached, bool withCards);
  static void Colour(DeckBuildingCardUI& card, bool reached);
  const TierEntryUI& EntryOf(int tier) const;
  float GetTierScrollPos(int tier) const;
  Routine StandAt(int tier);
  void Rise();
  Routine StartTierUpAnimation();
  Routine StartTierDownAnimation();
  Tween ScrollTo(int tier, double seconds);
  int lock = 0;
  double nextComingSoonUpdate = 0;
};

// `formerTier`: shows the change from this tier to the current one.
Ref<TierUI> BuildTierRoad(Site at, std::optional<int> formerTier);
