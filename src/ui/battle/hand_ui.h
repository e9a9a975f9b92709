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
  Event<int> tooDear;   // a card was aimed that the mana does not pay; with its cost
  Event<> laneTouched;  // anything open over the tray may close
  Event<> chosen, played;
  int DisplayedCardIndex = -1;  // the chosen card; -1: none
  Ref<FieldMarks> marks;        // on the lane, once there were any

  void Bind(const Seat& seat);
  void Unbind();
  void UpdateCardUI();                          // all cards as the battle has dealt them
  void CardEnteredHand(int cardId, int index);  // these two when the battle has played one
  void CardPlayed(int index);
  void UpdateMana();  // once a frame: what can be paid
  void TowerFell() { ShowZone(); }

  // ---- For the cards
  bool CanPlay() const;  // a battle runs, and the player does not only watch
  void DisplayCard(int cardIndex);
  void CancelActivationUI();
  void ShowHint(bool shown);
  void BeginDrag(bool mayPutBack);
  void Aim(Vec2 screen, bool overTray);
  void EndDrag();
  void PlayfieldClicked(Vec2 screen);

  // Made by the layout.
  std::array<Ref<CardUI>, GameConstants::cardsInHand> cards;
  Ref<Tray> tray;
  Ref<Fade> hint;                              // while a card is chosen by a tap: where to tap next
  Ref<kit::PushButton> cardCancelationButton;  // beside it: puts the card back
  Ref<Image> cancelDragSprite;                 // under the finger that would put its card back
  Ref<Rect> aimLabel;                          // above what is aimed
  Ref<Label> aimName, aimCost;
  Ref<PreviewCardUI> previewCardUI;  // where one was played

 private:
  void SetCardStaging(int cardIndex);
  void SetCardUnstaging();
  void ShowZone();
  void HideZone();
  void PlayCard(const CardUI& card, Vec3 place);
  void ComeBackIfRefused();
  bool IsOutside(const ::CardRule& rule, Vec3 place) const;
  float Border() const;  // of the player's own side, along z
  std::optional<Vec3> OnGround(Vec2 screen) const;
  CardDragReticle::Reach ReachOf(const CardFace& face) const;
  const ::CardRule& RuleOf(const CardUI& card) const;
  FieldMarks& Marks();

  Seat seat;
  std::array<int64_t, GameConstants::cardsInHand> sentInFrame{};
  enum class Zone { None, OwnSide, WholeReady, WholeTooDear } zone = Zone::None;
  Tween hintFade;
};
