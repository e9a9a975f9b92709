/*
 * Builds two sheets: one explains a challenge and lets the player join or give up, the other shows
 * the prizes for a number of wins. The first is laid out from top to bottom with a running offset,
 * and its height is worked out beforehand from the same parts. It then watches its own terms: when
 * they change it closes, and a fresh sheet may replace it. Joining refetches the rules before it
 * sends the request, and joining and leaving both finish by closing the sheet and asking
 * ChallengesUI to show progress.
 */
#include "ui/runes_challenges/challenges/challenge_popups.h"

#include <algorithm>

#include "app/parts/asks.h"
#include "app/parts/subject.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "replies/ruleset_payloads.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/notices.h"
#include "ui/kit/small_cards.h"
#include "ui/kit/words.h"
#include "ui/runes_challenges/challenges/challenges_ui.h"
#include "webapi/challenge_requests.h"
#include "webapi/ruleset_requests.h"

using namespace kit;

namespace {

void AddChestReward(Site board, float x, float y, const std::string& title, int gold, int cards, bool best) {
  auto panel = AddPanel(board, FromTop({x, y}, {286, 124}),
                        best ? Framed(Rgb(0xFFD468), Rgb(0xB86A24), {20, 5}, 5) : Well(Rgb(0x4E3229), 20));
  AddText(panel, FromTop({0, 32}, {250, 34}), title, Title(23, best ? tint::Cream : tint::Muted));
  AddGoldAndCards(panel, FromBottom({0, 42}, {256, 48}), gold, cards, 0.5f);
}

void AddAllowed(Site board, float x, float y, const char* token, const char* yes, const char* no, bool allowed) {
  auto well = AddWell(board, FromTop({x, y}, {286, 78}), Rgb(0x4E3229));
  AddPicture(well, FromLeft({12, 0}, {58, 58}), Token(token))->material = allowed ? "" : "grey";
  AddPicture(well, FromLeft({46, -16}, {34, 34}), Token(allowed ? "Sign Tick" : "Sign Cross"));
  AddText(well, All({88, 10, 0, 0}), Localised(allowed ? yes : no),
          Left(Words(21, allowed ? tint::Cream : tint::Muted)));
}

void AddPrize(Site at, const Placement& placement, const Challenges::Prize& prize) {
  // A card number other than 0 marks a card prize, which shows that card's picture in place of the
  // general token.
  if (prize.card)
    AddPicture(at, placement, CardPicture(prize.card));
  else
    AddPicture(at, placement, Token(prize.token));
}

// The deck that a challenge gives to both players.
void AddLentDeck(Site board, float y, const Deck& deck) {
  constexpr float Step = 49;
  std::vector<int> cards = deck.TroopCards;
  cards.insert(cards.end(), deck.SpellCards.begin(), deck.SpellCards.end());
  for (size_t i = 0; i < cards.size(); ++i) {
    // Centres the row on the board: with 9 cards the offsets run from -196 to 196 in steps of 49.
    // Each card is 4 narrower than its step, which leaves the gap.
    auto card = AddSmallCard(board, FromTop({(float(i) - float(cards.size() - 1) / 2) * Step, y}, {Step - 4, 53}));
    card->Show(&SpriteManager::CardOf(cards[i]));
    // The id is copied into the handler because the list of cards is gone once this function
    // returns.
    MakeTappable(card, [id = cards[i]] { InfoPanelUI::Open(id); });
  }
}

std::string Times(int64_t amount) { return amount > 1 ? "x" + Grouped(amount) : ""; }

std::function<void()> ClosesAndShowsProgress(const Built<Popup>& board) {
  // Runs when a request has been answered, by which time the sheet may be gone, so the reference
  // is tested before use. Progress is shown in either case.
  return [popup = Ref<Popup>(*board)] {
    if (popup) popup->Close();
    Tell(&ChallengesUI::ShowProgress);
  };
}

// What a sheet promises.
struct Terms {
  Challenges::Rule rule;  // null: no longer open to the player
  bool begun = false, free = false;
  std::string joined;

  // Takes a snapshot for one challenge id. Below the minimum level the rule stays null unless the
  // player is already in this challenge; with a null rule, begun and free stay false.
  explicit Terms(const std::string& id) : joined(Mine().ChallengeState.id) {
    const bool locked = Mine().PlayerProgress.Level < Session::Now()->currentChallenges->minPlayerLevel;
    for (const Challenges::Rule& offered : Challenges::Offered())
      if (offered->Id == id && (!locked || joined == id)) rule = offered;
    if (rule) begun = Challenges::HasBegun(*rule), free = Challenges::IsFree(*rule);
  }
  // Since begun is part of the comparison, an announced challenge that reaches its start counts as
  // changed. The new sheet can then offer the join button that the old one lacked.
  bool operator==(const Terms& other) const {
    return begun == other.begun && free == other.free && joined == other.joined && Challenges::Same(rule, other.rule);
  }
};

// A sheet closes when the player joins or leaves a challenge. If its terms change, a new one takes its place.
void FollowTerms(Popup& sheet, const std::string& id) {
  const Terms shown(id);
  // Takes a new snapshot at each check and compares it with the one from when the sheet was built,
  // which holds its own share of the old rule.
  CloseWhen(sheet, [id, shown] { return Terms(id) != shown; });
  sheet.Listen(sheet.closed, [&engine = sheet.engine, id, shown] {
    const Terms now(id);
    // Nothing follows if the terms are unchanged, which means the sheet was closed for another
    // reason, if the player joined or left a challenge, or if another popup is already open.
    if (now == shown || now.joined != shown.joined || TopPopup(engine)) return;
    // The new sheet is built from the new rule and calls FollowTerms itself, so later changes are
    // followed as well.
    if (now.rule) OpenPopup(engine, BuildChallengeInfo, now.rule);
    Say(engine, Localised(now.rule ? "ChallengeChanged" : "ChallengeEnded"));
  });
}

void AddJoin(const Built<Popup>& popup, const Challenges::Rule& rule) {
  const bool free = Challenges::IsFree(*rule);
  const Placement place = FromBottom({0, free ? 98.0f : 124}, {580, 112});
  auto join = free ? AddButton(popup, place, Localised("ChallengeJoinFree"), Press::Call)
                   : AddPrice(popup, place, Localised("Join"), {Currency::Gems, rule->GemEntryFee}, Press::Call);
  if (!free)
    AddText(popup, FromBottom({0, 48}, {400, 30}), Localised("YouHave", Grouped(Mine().PlayerProgress.Gems)),
            Words(21, tint::Muted));
  // The second half of joining, run after the rules have been fetched. A sheet that is gone or
  // closing, for instance because its terms changed, sends no request, so the player doesn't join
  // on terms the sheet didn't show.
  const auto enter = [sheet = Ref<Popup>(*popup), join = Ref<PushButton>(*join), rule,
                      showProgress = ClosesAndShowsProgress(popup)] {
    if (sheet && !sheet->Closing()) JoinChallengeWebRequest::Send(rule->Id, Asks(*join, showProgress));
  };
  // The request names no fee, and the server's may have changed since the last ping. So the rules are fetched first.
  const auto ask = [join = Ref<PushButton>(*join), enter] {
    CurrentChallengeRulesWebRequest::Send(nullptr, Asks(*join, enter));
  };
  join->Does(ask);
  if (Mine().StoreContents.RezoroRad) join->whenUnaffordable = ask;  // the server decides
}

void AddGiveUp(const Built<Popup>& popup, const ChallengeRule& rule) {
  AddButton(popup, FromBottom({0, 84}, {340, 84}), Localised("ChallengeGiveUp"), Press::Quiet)
      ->Does([name = Challenges::Name(rule), sheet = Ref<Popup>(*popup),
              showProgress = ClosesAndShowsProgress(popup)](PushButton& button) {
        // Read when the button is pressed, not when the sheet is built, so the question fits the
        // wins at that moment.
        const bool wins = Mine().ChallengeState.Wins > 0;
        const Ref<Popup> question =
            OpenPopup(button.engine, BuildQuestion,
                      Question{.title = name,
                               .text = Localised(wins ? "ChallengeGiveUpWithChest" : "ChallengeGiveUpEmpty"),
                               .yes = Localised("ChallengeGoOn"),
                               .no = Localised("ChallengeGiveUp")},
                      [showProgress, button = Ref<PushButton>(button)](bool continues) {
                        // "Yes" means going on with the challenge, so the request to leave is sent
                        // on the negative answer.
                        if (!continues && button) LeaveChallengeWebRequest::Send(Asks(*button, showProgress));
                      });
        // Ties the question to the sheet, so that it doesn't stay behind when the sheet closes.
        CloseWith(*question, sheet);
      });
}

}  // namespace

Ref<Popup> BuildChallengeInfo(Site at, const Challenges::Rule& rule) {
  constexpr size_t MostSteps = 4;
  const std::string& language = Texts::Instance().Language();
  const std::string subtitle = rule->GetSubtitle(language), text = rule->GetDescription(language);
  const auto& steps = rule->OneTimeRewards;
  const Challenges::Rule joined = Challenges::Joined();
  // The two exclude each other: joinable needs no current challenge, runs needs this one to be
  // current. If neither holds, the sheet only informs.
  const bool joinable = !joined && Challenges::HasBegun(*rule), runs = joined && joined->Id == rule->Id;
  const float stepsHigh = steps.empty() ? 0 : 222;
  constexpr float DeckHigh = 70;
  const float decksHigh = DeckHigh * float(rule->overrideDecks.size());
  // Space kept at the bottom for the buttons. The paid version needs more than the free one
  // because it also states how many gems the player has.
  float low = 36;
  if (joinable) low = Challenges::IsFree(*rule) ? 168 : 194;
  if (runs) low = 140;
  // A temporary, free, joinable challenge with one lent deck and some steps gives 474 + 70 + 222 +
  // 56 + 168 = 990. A section added below must be added here too.
  auto popup = AddPopup(at, {.title = Challenges::Name(*rule),
                             .size = {660, 474 + decksHigh + stepsHigh + (rule->isStandard ? 0 : 56) + low}});

  AddText(popup, FromTop({0, 84}, {560, 36}), subtitle, Title(26, tint::Gold));
  AddText(popup, FromTop({0, 148}, {560, 84}), text, Lines(Words(23)));
  const ChestContentsRarityRule& chest = rule->ChestContents;
  AddChestReward(popup, -150, 262, Localised("AtWins", 0), chest.GoldMinBase, chest.CardCountBase, false);
  AddChestReward(popup, 150, 262, Localised("AtWins", rule->MaxWins), rule->MaxGoldAward(), rule->MaxCardsAward(),
                 true);

  // The top edge of the next optional section. One lent deck moves it from 342 to 412, and the
  // steps move it on to 634.
  float down = 342;
  for (const ChallengeDeck& lent : rule->overrideDecks) {
    AddLentDeck(popup, down + DeckHigh / 2, lent.Deck);
    down += DeckHigh;
  }
  if (!steps.empty()) {
    AddText(popup, FromTop({0, down + 20}, {580, 34}), Localised("ChallengeOnce"), Left(Title(24, tint::Gold)));
    // With 6 steps, first is 2 and the steps at indexes 2 to 5 are shown.
    const size_t count = std::min(steps.size(), MostSteps), first = steps.size() - count;  // the best ones come last
    for (size_t i = 0; i < count; ++i) {
      const Challenges::Step& step = steps[first + i];
      const std::vector<Challenges::Prize> prizes = Challenges::PrizesOf(step);
      auto cell = popup.Add("Step", FromTop({(float(i) - float(count - 1) / 2) * 148, down + 122}, {140, 152}));
      cell.AddComponent<Image>(Well(Rgb(0x4E3229), 18));
      // The handler uses only the step, but it also holds the rule: the step lives inside it and
      // would dangle if the rules were replaced and freed.
      MakeTappable(cell, [&engine = at->engine, rule, &step] { OpenPopup(engine, BuildChallengeStep, step, nullptr); });
      if (!prizes.empty()) {
        AddPrize(cell, Middle({0, 18}, {96, 96}), prizes[0]);
        // A plus sign says that there is more than the pictured prize. A lone prize shows its
        // amount, or nothing when the amount is 1.
        AddText(cell, Middle({14, -22}, {100, 32}), prizes.size() > 1 ? "+" : Times(prizes[0].amount),
                Right(Title(24)));
      }
      if (Challenges::IsClaimed(*rule, step, Mine().ChallengeHistory))
        AddPicture(cell, Middle({-40, 48}, {48, 48}), Token("Sign Tick"));
      AddText(cell, FromBottom({0, 20}, {130, 28}), Localised("AtWins", step.WinsRequired), Title(19, tint::Gold));
    }
    down += stepsHigh;
  }
  AddAllowed(popup, -150, down + 54, "Rune point", "RunesAllowed", "RunesForbidden", rule->allowRune);
  AddAllowed(popup, 150, down + 54, "Cards", "CardOfTheDayAllowed", "CardOfTheDayForbidden", rule->allowCardOfTheDay);
  if (!rule->isStandard) AddChallengeClock(popup, FromTop({0, down + 126}, {250, 40}), *rule, true);
  if (joinable) AddJoin(popup, rule);
  if (runs) AddGiveUp(popup, *rule);
  FollowTerms(*popup, rule->Id);
  return popup;
}

Ref<Popup> BuildChallengeStep(Site at, const Challenges::Step& step, std::function<void()> collect) {
  const std::vector<Challenges::Prize> prizes = Challenges::PrizesOf(step);
  constexpr float Cell = 184;
  // Widens with the number of prizes but not below 520: two need 448 and get 520, three get 632.
  // The extra height with `collect` is for the button.
  auto popup = AddPopup(at, {.title = Localised("WinsReward", step.WinsRequired),
                             .size = {std::max(520.0f, 80 + float(prizes.size()) * Cell), collect ? 500.0f : 360}});
  for (size_t i = 0; i < prizes.size(); ++i) {
    const Challenges::Prize& prize = prizes[i];
    auto cell = popup.Add("Prize", FromTop({(float(i) - float(prizes.size() - 1) / 2) * Cell, 196}, {Cell - 12, 236}));
    cell.AddComponent<Image>(Well(Rgb(0x4E3229), 20));
    AddPrize(cell, Middle({0, 28}, {136, 136}), prize);
    AddText(cell, Middle({0, -54}, {160, 36}), Times(prize.amount), Title(30));
    AddName(cell, FromBottom({0, 26}, {160, 30}), prize.name, Words(20, tint::Muted));
    // Prizes can be looked into only when the sheet is for viewing, and only cards and chests have
    // something to show.
    if (collect || !(prize.card || prize.chest)) continue;
    // Copied because the prize points into the step, which the caller owns and which may be gone
    // by the time of the tap.
    const auto chest = prize.chest ? std::make_shared<GenericChestAward>(*prize.chest) : nullptr;
    MakeTappable(cell, [card = prize.card, chest] { ChallengesUI::LookInto({.card = card, .chest = chest.get()}); });
  }
  if (!collect) return popup;
  popup->lasts = true;
  popup->Listen(popup->closed, std::move(collect));  // no matter how it is closed
  // The button only closes the popup. Calling `collect` here as well would run it twice, because
  // closing already triggers it.
  AddButton(popup, FromBottom({0, 92}, {400, 108}), Localised("Collect"), Press::Call)
      ->Does([popup = Ref<Popup>(*popup)] { popup->Close(); });
  return popup;
}
