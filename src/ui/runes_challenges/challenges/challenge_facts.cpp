/*
 * Answers questions about challenges by combining the rules that the session holds, the player's
 * record and the client's UTC clock. Nothing is cached, so an answer can change between two calls
 * as time passes or new rules arrive. Offered and Joined hand out shared pointers that a caller
 * can keep, while the other queries take a rule by reference. The widgets at the end draw from
 * such rules: a countdown that rewrites itself about once a second, a line of chest contents and a
 * row of losses.
 */
#include "ui/runes_challenges/challenges/challenge_facts.h"

#include <algorithm>

#include "app/sprite_manager.h"
#include "app/ui_string_utils.h"
#include "core/record.h"
#include "core/texts.h"
#include "engine/ui/canvas.h"
#include "replies/ruleset_payloads.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/words.h"

using namespace kit;

namespace Challenges {

namespace {

const Session& Now() { return *Session::Now(); }
// Shares ownership of the whole rule set but points at one rule inside it, so the rule passed in
// must be an element of currentChallenges.
Rule Keep(const ChallengeRule& rule) { return {Now().currentChallenges, &rule}; }

constexpr const char* SeenKey = "LastSeenChallenges";

// Both the start and the end of the period count as open. The callers test currentChallenges for
// null first.
std::vector<std::string> OpenTemporaryOnes() {
  std::vector<std::string> ids;
  const DateTime now = Now().ClientTimeUTC();
  for (const ChallengeRule& rule : Now().currentChallenges->Challenges)
    if (!rule.isStandard && rule.StartDate <= now && now <= rule.EndDate) ids.push_back(rule.Id);
  return ids;
}

}  // namespace

std::vector<Rule> Offered() {
  std::vector<Rule> offered;
  if (!Now().currentChallenges) return offered;
  const DateTime now = Now().ClientTimeUTC();
  // The player's own challenge is listed whatever its dates say. Others must not have ended, and
  // must have reached either their start or the date from which they are announced.
  for (const ChallengeRule& rule : Now().currentChallenges->Challenges)
    if (rule.Id == Mine().ChallengeState.id ||
        (now <= rule.EndDate && (now >= rule.StartDate || now >= rule.DisplayUpcomingStart)))
      offered.push_back(Keep(rule));
  return offered;
}

Rule Joined() {
  const std::string& id = Now().Seen().ChallengeState.id;
  const ChallengeRule* rule =
      id.empty() || !Now().currentChallenges ? nullptr : Now().currentChallenges->FindChallenge(id);
  return rule ? Keep(*rule) : nullptr;
}

bool Same(const Rule& one, const Rule& other) {
  // The first test also covers two nulls; a single null makes the result false. Comparing the JSON
  // lets a refetched but unchanged rule count as the same.
  return one == other || (one && other && WriteJson(*one) == WriteJson(*other));
}

std::string Name(const ChallengeRule& rule) { return rule.GetDisplayName(Texts::Instance().Language()); }

bool IsFree(const ChallengeRule& rule) {
  const auto& entries = Mine().ChallengeHistory.ChallengeEntryCount;
  const auto count = entries.find(rule.Id);
  // A missing entry counts as zero. With a fee of 50 and FirstEntryFree set, a count of 0 makes
  // entry free and a count of 1 does not.
  const bool first = count == entries.end() || count->second == 0;
  return rule.GemEntryFee == 0 || (rule.FirstEntryFree && first);
}

bool HasBegun(const ChallengeRule& rule) { return Now().ClientTimeUTC() >= rule.StartDate || Outlasts(rule); }
bool Outlasts(const ChallengeRule& rule) {
  return rule.Id == Mine().ChallengeState.id && Now().ClientTimeUTC() < rule.StartDate;
}

int ChestId(const ChallengeRule& rule) {
  return Rules().GetChestIDByName(rule.ChestContents.Drafts > 0 ? "ChallengeDraft" : "Challenge");
}

std::vector<std::string> Unseen() {
  if (!Now().currentChallenges || Mine().PlayerProgress.Level < Now().currentChallenges->minPlayerLevel) return {};
  std::vector<std::string> ids = OpenTemporaryOnes();
  // If the stored text can't be read as a list, nothing is removed and all the open ones count as
  // unseen.
  if (Read<std::vector<std::string>> seen{std::string_view(Now().TheStore().GetText(SeenKey, "[]"))})
    std::erase_if(ids, [&](const std::string& id) { return std::ranges::find(*seen, id) != seen->end(); });
  return ids;
}

void NoteAsSeen() {
  // Replaces the old list instead of adding to it, so the ids of ended challenges drop out and the
  // stored text doesn't keep growing.
  if (Now().currentChallenges) Now().TheStore().Set(SeenKey, WriteJson(OpenTemporaryOnes()));
}

bool IsClaimed(const ChallengeRule& rule, const Step& step, const ChallengeHistory& history) {
  // Has to match the form of the keys in the player's history: rule "abc" with 3 wins gives
  // "abc-->3".
  const std::string key = rule.Id + "-->" + std::to_string(step.WinsRequired);
  return std::ranges::find(history.ClaimedChallengeRewards, key) != history.ClaimedChallengeRewards.end();
}

// The order is cards, chests, gems, gold, dust, and callers take the first as the icon. Chest
// prizes point into the step, so the step must outlive them.
std::vector<Prize> PrizesOf(const Step& step) {
  std::vector<Prize> prizes;
  for (const auto& [card, copies] : step.CardAward)
    prizes.push_back({.token = "Cards", .name = SpriteManager::CardOf(card).name, .amount = copies, .card = card});
  for (const GenericChestAward& chest : step.ChestAwards)
    prizes.push_back({.token = SpriteManager::ChestToken(chest.ChestId),
                      .name = SpriteManager::ChestName(chest.ChestId),
                      .amount = 1,
                      .chest = &chest});
  for (const auto& [currency, amount] :
       {std::pair{Currency::Gems, step.GemAward}, {Currency::Gold, step.GoldAward}, {Currency::Dust, step.DustAward}})
    if (amount > 0) prizes.push_back({.token = TokenOf(currency), .name = NameOf(currency), .amount = amount});
  return prizes;
}

}  // namespace Challenges

// ---- The clock

void ChallengeClock::EachFrame() {
  // Unscaled time keeps the countdown going at its normal pace when game time is slowed or
  // stopped.
  if (Time().unscaled < nextSecond) return;
  nextSecond = Time().unscaled + 1;
  Write();
}

void ChallengeClock::Write() {
  const DateTime now = Session::Now()->ClientTimeUTC();
  board->SetActive(now <= end);
  // At the exact start the target switches from start to end. With 90 seconds to go before the
  // start, the text is made from those 90 seconds.
  const bool begun = now >= start;
  const std::string left = UIStringUtils::TimeStringForSeconds((begun ? end : start) - now, true, true);
  label->SetText(inWords ? Localised(begun ? "EndsIn" : "StartsIn", left) : left);
}

Built<ChallengeClock> AddChallengeClock(Site at, const Placement& placement, const ChallengeRule& rule, bool inWords) {
  const float high = placement.size.y;
  auto clock = at.Add<ChallengeClock>("Time", placement);
  auto board = clock.Add("Board", All());
  clock->board = board;
  board.AddComponent<Image>(Well(Rgb(0x3E2822), high / 2))->touchable = false;
  auto line = AddInline(board, All({high * 0.3f, high * 0.4f, 0, 2}), 0.5f, high * 0.14f);
  AddPicture(line, Middle({}, {high * 0.98f, high * 0.98f}), Token("Hourglass"));
  clock->label = AddText(line, {}, "", Title(high * 0.52f, tint::Gold));
  // While the player is still in an earlier run, the rule's EndDate belongs to the next one, so
  // the clock gets an empty end instead.
  clock->start = rule.StartDate, clock->end = Challenges::Outlasts(rule) ? DateTime() : rule.EndDate;
  clock->inWords = inWords;
  return clock;
}

// ---- The chest and the losses

void AddGoldAndCards(Site at, const Placement& placement, int gold, int cards, float align) {
  auto line = AddInline(at, placement, align);
  AddPicture(line, Middle({}, {38, 38}), Token("Coin"));
  AddText(line, {}, Grouped(gold) + "  ", Title(28));
  AddPicture(line, Middle({}, {40, 40}), Token("Cards"));
  AddText(line, {}, Grouped(cards), Title(28));
}

std::vector<Ref<Rect>> AddLosses(Site at, const Placement& right, float size, int losses, int most) {
  std::vector<Ref<Rect>> marks;
  auto line = at.Add("Losses", right);
  // Offsets count from the right, so index 0 is leftmost and losses fill up from the left. Three
  // places of size 48 lie 108, 54 and 0 from the right edge.
  for (int i = 0; i < most; ++i) {
    auto place = AddPlate(line, FromRight({float(most - 1 - i) * (size + 6), 0}, {size, size}),
                          Well(Rgb(0x3E2822), size * 0.24f));
    auto mark = AddPlate(place, All(), Framed(tint::Red, tint::RedDeep, {size * 0.24f, 3, true}, 3));
    AddPicture(mark, All({size * 0.1f}), Token("Sign Cross"));
    mark->object.SetActive(i < losses);
    marks.push_back(mark->rect);
  }
  return marks;
}
