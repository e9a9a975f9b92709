// The challenges page: the available challenges and their rewards, or the player's progress in the current one.
#pragma once

#include "app/parts/victory_reward_ui.h"
#include "core/only_one.h"
#include "ui/kit/flow.h"
#include "ui/kit/popup.h"
#include "ui/runes_challenges/challenges/challenge_facts.h"

class ChallengeProgressUI;

class ChallengesUI final : public Widget, public OnlyOne<ChallengesUI> {
 public:
  // The popups that it opens belong to other rooms.
  Event<const Ref<Rect>& /*from*/, bool /*withRune*/> fights;
  Event<int /*chest*/, int /*tier*/> previewsChest;

  void ShowList();                           // even during a challenge
  void ShowProgress();                       // in the player's current one
  VictoryRewardUI::Landing Landing() const;  // where the rewards of a battle fly to
  // Offers a battle's one-time reward in a popup, once all other changes have been shown here.
  void OfferReward();
  static void LookInto(const Challenges::Prize& prize);

  Ref<Rect> listPage, progressPage;
  Ref<kit::Flow> list;
  Ref<ChallengeProgressUI> progress;  // of the player's current challenge

 private:
  // What one row shows.
  struct Offer {
    Challenges::Rule rule;
    bool begun = false, free = false, joined = false, closed = false;  // closed: the player is in another one
    bool isNew = false;
    int wins = 0, losses = 0;
    friend bool operator==(const Offer&, const Offer&) = default;
  };
  struct Offers {
    int opensAtLevel = 0;  // 0: the player has reached it
    std::string language;
    std::vector<Offer> all;
    friend bool operator==(const Offers&, const Offers&) = default;
  };

  void WhenCreated() override;
  void EachFrame() override;
  void Refresh();
  void ShowOffers(const Offers& offers);
  void AddOffer(Site at, const Offer& offer);
  void Open(const Offer& offer);
  void SlideRowsIn();

  std::optional<Offers> shown;
  std::vector<std::string> unseen;  // before this visit
  Ref<Rect> notice;                 // instead of the list
  Ref<kit::Popup> reward;
  bool prefersList = false, listIsSeen = false;
  double nextSecond = 0;
};

Ref<ChallengesUI> BuildChallenges(Site page);
