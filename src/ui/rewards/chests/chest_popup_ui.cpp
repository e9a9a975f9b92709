/*
 * Runs the reveal of rewards from their arrival to the sending of choices. A reward comes either
 * from the session's two chest events, which open a shut chest and then fill it, or from the
 * queue, which ShowNextQueuedReward works off while no popup is held. CloseUI keeps finished
 * choices as drafts, moves on to the next reward and, if none opens, sends the drafts. Remember
 * stores what is still unseen along the way, so that BringBack can queue it again.
 */
#include "ui/rewards/chests/chest_popup_ui.h"

#include <algorithm>
#include <array>
#include <map>

#include "app/parts/animated.h"
#include "app/parts/scroll_locks.h"
#include "app/sound/audio_manager.h"
#include "app/sprite_manager.h"
#include "core/record.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/popup.h"
#include "ui/rewards/chests/chest_ui.h"
#include "ui/rewards/chests/draft_choice_ui.h"
#include "ui/rewards/chests/unseen_rewards.h"
#include "webapi/card_requests.h"
#include "webapi/report_requests.h"

using kit::Currency;

namespace {

// What the player had before a reward, and has after each part of it. The player's record already includes all rewards,
// even those that are shown later, except chests with a choice that has not been sent yet.
class Owned {
 public:
  // Takes out whatever the same gain will show later. With 30 copies in the record, 10 of them
  // from a later chest and 5 from the one being shown, RewardsOf arrives at 15 before the reveal.
  Owned(const Player& player, const Gain& later) : player(player) {
    for (const CardRewardObject& card : later.cards) copies[card.CardId] -= card.Quantity;
    for (const OpenedChest& chest : later.chests) Without(chest.reward);
  }
  void Without(const ChestReward& chest) {
    if (chest.CardRewardChoices.empty()) Count(chest, -1);
  }
  void Count(const ChestReward& chest, int times) {
    sums[0] += times * chest.Gold, sums[1] += times * chest.Gems, sums[2] += times * chest.Dust;
    for (const CardRewardObject& card : chest.CardRewards) copies[card.CardId] += times * card.Quantity;
  }

  void Add(std::vector<kit::Reward>& rewards, Currency currency, int has, int amount) const {
    // Count fills `sums` by position (gold, gems, dust) and this reads it by the value of
    // Currency, so the two orders have to agree. With 500 gold in the record and 120 from this
    // chest, `owned` is 380.
    if (amount > 0) rewards.push_back({.currency = currency, .amount = amount, .owned = has + sums[size_t(currency)]});
  }
  kit::Reward With(const CardRewardObject& won) const {
    kit::Reward reward{.card = &SpriteManager::CardOf(won.CardId), .amount = won.Quantity};
    reward.before = SpriteManager::StateOf(player, won.CardId);
    const auto change = copies.find(won.CardId);
    reward.before.copies = std::max(reward.before.copies + (change == copies.end() ? 0 : change->second), 0);
    reward.before.isNew = won.NewCard;
    return reward;
  }
  void Take(std::vector<kit::Reward>& rewards, const CardRewardObject& won) {
    rewards.push_back(With(won));
    // Counted at once, so that a second entry for the same card starts from the higher number.
    copies[won.CardId] += won.Quantity;
  }

 private:
  const Player& player;
  std::map<int, int> copies;  // compared with the record
  std::array<int, 3> sums{};
};

size_t Picks(const std::vector<std::vector<CardRewardObject>>& columns) {
  size_t picks = 0;
  for (const auto& column : columns) picks = std::max(picks, column.size());
  return picks;
}

std::vector<kit::Reward> RewardsOf(const ChestReward& chest, const Player& player, const Gain& later,
                                   const std::vector<ChestPopupUI::Draft>& drafts) {
  std::vector<kit::Reward> rewards;
  Owned owned(player, later);
  owned.Without(chest);
  // Drafts are not in the record yet, so their contents are added.
  for (const ChestPopupUI::Draft& earlier : drafts) owned.Count(earlier.contents, 1);
  const PlayerProgress& has = player.PlayerProgress;
  owned.Add(rewards, Currency::Gold, has.Gold, chest.Gold);
  owned.Add(rewards, Currency::Gems, has.Gems, chest.Gems);
  owned.Add(rewards, Currency::Dust, has.CraftingDust, chest.Dust);
  for (const CardRewardObject& card : chest.CardRewards) owned.Take(rewards, card);
  // Each pick becomes a reward that offers one card from every column long enough. Columns of 3
  // and 2 cards give three picks, the last with a single card. It uses With, not Take, because
  // nothing is won until the player picks; Offer corrects the counts then.
  for (size_t pick = 0; pick < Picks(chest.CardRewardChoices); ++pick) {
    rewards.emplace_back();
    for (const auto& column : chest.CardRewardChoices)
      if (pick < column.size()) rewards.back().choices.push_back(owned.With(column[pick]));
  }
  return rewards;
}

kit::ClosedAndOpen PicturesOf(int chest, int tier) {
  using namespace SpriteManager;
  return {ChestPicture(chest, false, tier, true), ChestPicture(chest, true, tier, true), chest, ChestSparks(chest)};
}

}  // namespace

void ChestPopupUI::WhenCreated() {
  Session& session = *Session::Now();
  Listen(session.opensChest, &ChestPopupUI::Initialize);
  Listen(session.chestOpened, &ChestPopupUI::ReceiveChestReward);
}
void ChestPopupUI::WhenDestroyed() { engine.Use<ScrollLocks>().Set(false, ScrollLock::ChestReveal); }

void ChestPopupUI::Open(kit::ClosedAndOpen chest, std::vector<kit::Reward> rewards) {
  if (reveal) reveal->object.Destroy();
  engine.Use<ScrollLocks>().Set(true, ScrollLock::ChestReveal);
  reveal = kit::OpenPopup(engine, kit::BuildReveal, chest, std::move(rewards));
  Tell(&AudioManager::PlayNewMusic, "chestOpenAmbienceSfx");
  Listen(reveal->finished, [this] { CloseUI(); });
  const Ref<kit::BackKey> back = reveal->object.AddComponent<kit::BackKey>();
  back->onceSeen = true;
  for (Event<>* leaves : {&reveal->left, &back->pressed}) Listen(*leaves, &ChestPopupUI::CloseIfNotDrafting);
  Listen(reveal->chooses, [this](const kit::Reward& reward) { Offer(reward.choices); });
  reveal->hint->object.AddComponent<UIFadeInOut>();
  if (!chest.closed) return;
  const Ref<UISealBreaker> seal = reveal->stage->thing->rect.Make(AddSeal, Vec2{46, -36}, 104.0f);
  seal->Listen(reveal->opening, [seal = seal.Get()] { seal->BreakSeal(); });
}

void ChestPopupUI::Initialize(int chestId) {
  Open(PicturesOf(chestId, 0), {});
  // Has to follow Open, which replaces `reveal`. Clearing `shown` keeps the choices of an earlier
  // chest from counting as open.
  reveal->waits = true, shown = {}, ++awaited;
}

void ChestPopupUI::ReceiveChestReward(const OpenedChest* chest) {
  awaited = std::max(awaited - 1, 0);  // offline, chests stay shut without having been shown
  // Replies are matched by number, not by chest. If one chest is closed early and another opened,
  // `awaited` is 2: the first reply lowers it to 1 and is dropped here, the second reaches 0 and
  // fills the chest on show.
  if (awaited > 0 || !reveal || !reveal->waits) return;
  if (!chest) return CloseUI();
  const ChestReward& reward = chest->reward;
  if (reward.CardRewards.empty() && reward.CardRewardChoices.empty())
    WebTraceMessage::Send("Client: Chest Reward Missing",
                          "Client tried to open a chest, but there were no reward cards");
  Bring(*chest, chest->player ? *chest->player : Mine(), {});
}

void ChestPopupUI::Bring(const OpenedChest& chest, const Player& player, const Gain& later) {
  shown = chest.reward, turned = 0, picks.clear();
  reveal->Bring(RewardsOf(shown, player, later, drafts));
  Remember();
}

// ---- Cards to choose from

bool ChestPopupUI::Drafting() const { return picks.size() < Picks(shown.CardRewardChoices); }

std::vector<CardRewardObject> ChestPopupUI::Chosen() const {
  std::vector<CardRewardObject> cards;
  // Each pick takes the next row of its column, and `cards.size()` is that row. Picks {1, 0} give
  // column 1 row 0, then column 0 row 1.
  for (const int column : picks) cards.push_back(shown.CardRewardChoices[size_t(column)][cards.size()]);
  return cards;
}

void ChestPopupUI::Offer(std::vector<kit::Reward> cards) {
  // The choices were prepared before anything was picked, so cards already chosen from this chest
  // are added now. One chosen twice counts twice.
  for (const CardRewardObject& has : Chosen())
    for (kit::Reward& card : cards)
      if (card.card->id == has.CardId)
        card.before.copies += has.Quantity, card.before.isNew = false, card.before.found = kit::Found::Owned;
  reveal->table->ParentRect()->Make(BuildDraftChoice, cards, WhileAlive([this, cards](int chosen, Vec2 place) {
                                      // The server expects an index into all columns, including those that have run out
                                      // of cards.
                                      const auto& columns = shown.CardRewardChoices;
                                      // `chosen` counts just the columns on offer. With columns of
                                      // 2, 3 and 3 cards and two picks made, `open` is {1, 2}, so
                                      // choice 0 means column 1. This has to be worked out before
                                      // `picks` grows.
                                      std::vector<int> open;
                                      for (size_t i = 0; i < columns.size(); ++i)
                                        if (picks.size() < columns[i].size()) open.push_back(int(i));
                                      picks.push_back(open[size_t(chosen)]);
                                      reveal->Take(cards[size_t(chosen)], place);
                                    }));
}

std::vector<const std::vector<int>*> ChestPopupUI::PicksOfPending() const {
  std::vector<const std::vector<int>*> all;
  for (const ChestReward& pending : Mine().PendingDraftRewards) {
    // Chests are recognised by their choices, written as JSON. A draft already matched is passed
    // over, so two pending chests with equal choices need a draft each. The pointers lead into
    // `drafts` and hold until it changes.
    const auto made = std::ranges::find_if(drafts, [&](const Draft& draft) {
      return WriteJson(draft.contents.CardRewardChoices) == WriteJson(pending.CardRewardChoices) &&
             !std::ranges::count(all, &draft.picks);
    });
    all.push_back(made == drafts.end() ? nullptr : &made->picks);
  }
  return all;
}

void ChestPopupUI::OfferDrafts() {
  // BringBack queues pending chests too, so with a filled queue the same chest could be offered
  // twice.
  if (reveal || !queue.empty() || sending) return;
  Gain open;
  const auto made = PicksOfPending();
  for (size_t i = 0; i < made.size(); ++i)
    if (const ChestReward& chest = Mine().PendingDraftRewards[i]; !made[i] && Picks(chest.CardRewardChoices) > 0)
      open.chests.push_back({chest});
  if (open.Reveals()) QueueRewards(open);
}

// Sends all choices together, because the server applies them in order to the chests pending in the record. If one is
// missing, the others wait for it.
void ChestPopupUI::SendChoices() {
  std::vector<std::vector<int>> made;
  for (const std::vector<int>* columns : PicksOfPending()) {
    if (!columns) return;
    made.push_back(*columns);
  }
  // The test for emptiness comes first, so that `sending` is not set without a request whose
  // answer clears it.
  if (made.empty() || std::exchange(sending, true)) return;
  ApplyDraftChoices::Send(made, {.answered = WhileAlive([this](bool granted) {
                                   sending = false;
                                   // Drafts that still match a pending chest stay, the others
                                   // count as taken. `left` is filled before `drafts` changes,
                                   // because `pending` points into it. Without `someTaken`, a
                                   // granted request that left the record as it was would be sent
                                   // again and again.
                                   const auto pending = PicksOfPending();
                                   std::vector<Draft> left;
                                   for (const Draft& draft : drafts)
                                     if (std::ranges::count(pending, &draft.picks)) left.push_back(draft);
                                   const bool someTaken = left.size() < drafts.size();
                                   drafts = std::move(left);
                                   if (granted && someTaken) SendChoices();  // those made meanwhile
                                 })});
}

// ---- The queue

void ChestPopupUI::QueueRewards(const Gain& gain) {
  queue.push_back(gain);
  if (!reveal) ShowNextQueuedReward();
  Remember();
}

void ChestPopupUI::EachFrame() {
  // Tried again each frame, because a held popup may have kept the queue back.
  if (!reveal) return ShowNextQueuedReward();
  reveal->cross->SetActive(!Drafting());
  if (reveal->Shown() != turned) turned = reveal->Shown(), Remember();
}

void ChestPopupUI::Remember() const {
  std::vector<ChestReward> unseen;
  const auto add = [&](ChestReward reward) {
    const bool empty = reward.Gold + reward.Gems + reward.Dust == 0 && reward.CardRewards.empty();
    // Chests with choices are left out, because BringBack finds them in the record's pending
    // drafts.
    if (!empty && reward.CardRewardChoices.empty()) unseen.push_back(std::move(reward));
  };
  if (reveal) add(UnseenRewards::Remaining(shown, turned));
  for (const Gain& gain : queue) {
    add({.CardRewards = gain.cards});
    for (const OpenedChest& chest : gain.chests) add(chest.reward);
  }
  UnseenRewards::Store(unseen);
}

void ChestPopupUI::BringBack() {
  Gain waiting{.player = Session::Now()->player};
  // ChestId 0 stands for cards without a chest. These are gathered into one reveal, while chests
  // keep one each.
  for (const ChestReward& reward : UnseenRewards::Stored())
    if (reward.ChestId == 0)
      waiting.cards.insert(waiting.cards.end(), reward.CardRewards.begin(), reward.CardRewards.end());
    else
      waiting.chests.push_back({reward});
  for (const ChestReward& reward : Mine().PendingDraftRewards)
    if (!reward.CardRewardChoices.empty()) waiting.chests.push_back({reward});
  if (waiting.Reveals()) QueueRewards(waiting);
}

void ChestPopupUI::ShowNextQueuedReward() {
  while (!queue.empty() && !kit::HeldPopups(engine)) {
    Gain& gain = queue.front();
    const Player& player = gain.player ? *gain.player : Mine();
    if (!gain.cards.empty()) {
      // The cards leave the gain first, so that RewardsOf treats just the rest of it as later. The
      // gain stays at the front of the queue for several reveals: its cards, then its chests one
      // by one.
      shown = {.CardRewards = std::exchange(gain.cards, {})}, turned = 0;
      Open({}, RewardsOf(shown, player, gain, drafts));
      return Remember();
    }
    if (!gain.chests.empty()) {
      const OpenedChest chest = gain.chests.front();
      gain.chests.erase(gain.chests.begin());
      Open(PicturesOf(chest.reward.ChestId, chest.reward.ChestTier), {});
      return Bring(chest, player, gain);
    }
    // The callback is moved out and the gain removed before it runs, since it may queue more
    // rewards, and `gain` is invalid after the pop.
    const auto shown = std::move(gain.shown);
    queue.pop_front();
    if (shown) shown();
  }
}

void ChestPopupUI::CloseIfNotDrafting() {
  if (!Drafting()) CloseUI();
}

void ChestPopupUI::CloseUI() {
  if (!reveal) return;
  std::exchange(reveal, {})->object.Destroy();
  engine.Use<ScrollLocks>().Set(false, ScrollLock::ChestReveal);
  // A chest left with a choice open gives no draft. Otherwise the chosen cards join CardRewards,
  // where Owned counts them, and this happens before the next reveal so that its numbers include
  // them.
  if (!Drafting() && !shown.CardRewardChoices.empty()) {
    const std::vector<CardRewardObject> chosen = Chosen();
    shown.CardRewards.insert(shown.CardRewards.end(), chosen.begin(), chosen.end());
    drafts.push_back({shown, picks});
  }
  shown = {};
  ShowNextQueuedReward();
  // Sending and the menu music wait until no further reveal opens.
  if (reveal) return;
  Remember(), SendChoices();
  if (Active()) Tell(&AudioManager::PlayNewMusic, "mainMenuMusic");
}
