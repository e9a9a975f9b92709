// The cards in hand: which one is selected, where on the lane it is aimed, and playing it there. The screen responds at
// once; the battle plays the card some frames later, and only then is the next one dealt.
#pragma once

#include <array>
#include <optional>

#include "ui/battle/card_ui.h"
#include "ui/battle/field_marks.h"
#include "ui/battle/tray.h"
#include "ui/kit/buttons.h"

class HandUI final : public Widget {
 public:
  Event<int> tooExpensive;  // the player tried to play a card without enough mana; passes the cost
  Event<> laneTouched;      // asks anything that is open over the tray to close
  Event<> chosen, played;
  int DisplayedCardIndex = -1;  // index of the selected card; -1 if there is none
  Ref<FieldMarks> marks;        // created in the lane when first needed

  void Bind(const Seat& seat);
  void Unbind();
  void UpdateCardUI();                          // shows all cards as dealt by the battle
  void CardEnteredHand(int cardId, int index);  // the next two are called when the battle has played a card
  void CardPlayed(int index);
  void UpdateMana();  // call once per frame; updates which cards are affordable
  void TowerFell() { ShowZone(); }
  CardDragReticle::Reach ReachOf(const CardFace& face) const;  // what the card will cover on the lane

  // ---- For the cards
  bool CanPlay() const;  // false outside a battle and in replays
  void DisplayCard(int cardIndex);
  void CancelActivationUI();
  void ShowHint(bool shown);
  void BeginDrag(bool mayPutBack);
  void Aim(Vec2 screen, bool overTray);
  void EndDrag();
  void PlayfieldClicked(Vec2 screen);

  // Set by the layout.
  std::array<Ref<CardUI>, GameConstants::cardsInHand> cards;
  Ref<Tray> tray;
  Ref<Fade> hint;                              // tells the player to tap the lane, after a card was selected by a tap
  Ref<kit::PushButton> cardCancelationButton;  // next to the hint; puts the card back
  Ref<Image> cancelDragSprite;                 // under the finger, when releasing it would put the card back
  Ref<Rect> aimLabel;                          // above the place that is aimed at
  Ref<Label> aimName, aimCost;
  Ref<PreviewCardUI> previewCardUI;  // shows the card just played at its target

 private:
  void SetCardStaging(int cardIndex);
  void SetCardUnstaging();
  void ShowZone();
  void HideZone();
  void PlayCard(const CardUI& card, Vec3 place);
  void ComeBackIfRefused();
  bool IsOutside(const ::CardRule& rule, Vec3 place) const;
  float Border() const;  // z position up to which the player may place cards
  std::optional<Vec3> OnGround(Vec2 screen) const;
  const ::CardRule& RuleOf(const CardUI& card) const;
  FieldMarks& Marks();

  Seat seat;
  std::array<int64_t, GameConstants::cardsInHand> sentInFrame{};
  enum class Zone { None, OwnSide, WholeReady, WholeTooDear } zone = Zone::None;
  Tween hintFade;
};
