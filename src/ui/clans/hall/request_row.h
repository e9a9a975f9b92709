// A member's request for cards. Others donate them one by one: with a tap each, or by holding the button.
#pragma once

#include "shared_data/rules/clan_message.h"
#include "ui/kit/panels.h"
#include "ui/kit/values.h"

class RequestRow final : public Widget {
 public:
  Ref<Image> card;
  Ref<Label> who, age, have;
  Ref<kit::Meter> received;
  Ref<kit::PushButton> give, tick;  // `tick` replaces `give` once the request is over

  void Show(const ClanMessage& message);
  void Give();
  void PutAway();
  void TellGoldLeftToday();  // that the player can still earn by donating

 private:
  enum class Donation { Possible, Over, Newcomer, DayIsFull, NoCards };
  void WhenCreated() override;
  void EachFrame() override;
  Donation Now() const;
  void TellWhyNot();

  ClanMessage request;
  double heldSince = 0;  // 0: not held
};
Ref<RequestRow> BuildRequestRow(Site list);
