// The bonus that a player's kingdom gives in the first phase of a battle, and again if a rune renews it: a disc with
// the remaining time. Tapping it opens a one-line description.
#pragma once

#include "app/parts/expanding_menu_ui.h"
#include "engine/ui/label.h"

struct BattleRuleset;

class KingdomBenefitUI final : public Widget {
 public:
  // Throws if this client does not know the kingdom.
  void Initialize(int kingdomId, const BattleRuleset& rules, bool blue, bool over);
  void ToggleDisplay();
  // Call this once per frame. The disc blinks shortly before the end, then leaves until there is time left again.
  void ShowTimeLeft(int milliseconds, int wholeLength);
  void Hide();  // until the next Initialize

  // Set by the layout.
  bool isOpponentsUI = false;
  Ref<Image> benefitIcon, ring, plate;
  Ref<Fade> blink;
  Ref<Label> kingdomName, benefitDescription;
  Ref<ExpandingMenuUI> description;

 private:
  void Leave();
  void Return();
  Tween timeoutFade, scaling;
  bool isHidden = false, isOver = false;
};

Ref<KingdomBenefitUI> BuildKingdomBenefit(Site screen, bool isOpponents);

// A panel that opens to the right of a disc, with room for two lines.
Built<ExpandingMenuUI> AddUnfolding(Site at, const Placement& placement, PictureRef plate);
