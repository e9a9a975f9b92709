/*
 * Keeps the header's numbers in step with the player's record, while leaving out gains that are
 * still on their way. AnimateRewards floats each amount, registers it with AddDiff and after a
 * short pause releases it to a flight toward the header. Experience takes its own path through
 * `xpDiffs`: FlyXp refreshes the bar without the new amount, and refreshes again when the star
 * lands. RefreshHeaderStats can be called at any time, since the pending amounts live in the purse
 * and in `xpDiffs`, not in the labels.
 */
#include "ui/menu/header_stat_animation_ui.h"

#include <algorithm>
#include <numeric>

#include "app/social_manager.h"
#include "core/texts.h"
#include "engine/object/scenes.h"
#include "engine/ui/interface.h"
#include "engine/ui/motions.h"
#include "replies/reward_payloads.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/constants.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/words.h"

using kit::Currency;

// Gains that were flying to the header of a previous menu will never arrive.
void HeaderStatAnimationUI::WhenCreated() { engine.Use<kit::Purse>().NothingComes(); }

void HeaderStatAnimationUI::RefreshHeaderStats() {
  const Player& player = Mine();
  const PlayerProgress& has = player.PlayerProgress;
  kit::Purse& purse = engine.Use<kit::Purse>();
  const Session& session = *Session::Now();
  // Gold, gems and victory points come from what the session counts as seen, while dust, runes and
  // experience come from the record itself.
  const PlayerProgress& seen = session.Seen().PlayerProgress;
  int gold = seen.Gold, gems = seen.Gems;
  if (const auto& reward = session.battle.oneTimeReward; reward && !session.battle.before)  // it is shown separately
    gold -= reward->GoldInAll(), gems -= reward->GemsInAll();
  purse.Set(Currency::Gold, gold), purse.Set(Currency::Gems, gems);
  purse.Set(Currency::Dust, has.CraftingDust);
  purse.Set(Currency::RunePoints, player.RunePoints());
  kit::SetName(*header->name, player.GetDisplayName());
  // Without a picture of the player's own, the face keeps the one it has.
  if (const PictureRef own = SocialManager::Now()->OwnPicture())
    header->face->picture = own, header->face->rect.size = {60, 60};  // within the frame's round corners
  ShowVictoryPoints(seen.VictoryPoints);
  const Experience xp = Shown();
  header->level->SetText(std::to_string(xp.level));
  // The former fill is dropped first, so that two motions don't pull the bar toward different
  // values.
  filling.Kill();
  filling = Play(FillTo(header->experience, xp.Part(), 0.4).RealTime());
}

// `diffs` mirrors what the purse was told to expect, which lets RemoveDiff ignore a gain that was
// never added.
void HeaderStatAnimationUI::AddDiff(kit::Price diff) {
  diffs.push_back(diff);
  engine.Use<kit::Purse>().Expect(diff);
}
void HeaderStatAnimationUI::RemoveDiff(kit::Price diff) {
  // Found by value, and only the first match goes: two equal gains need two removals.
  const auto found = std::ranges::find(diffs, diff);
  if (found == diffs.end()) return;
  diffs.erase(found);
  engine.Use<kit::Purse>().Arrived(diff);
}

// ---- Experience

// Pending experience may reach back into the previous level.
HeaderStatAnimationUI::Experience HeaderStatAnimationUI::Shown() const {
  const PlayerProgress& has = Mine().PlayerProgress;
  const std::vector<int>& rules = Rules().ProgressionRules;
  const auto need = [&](int level) { return size_t(level) < rules.size() ? rules[size_t(level)] : 0; };
  // Levels are stored from zero and shown from one. With Level 3, Experience 10 and 30 pending,
  // `have` is -20. If the previous level needed 60, the next line turns that into level 3 with 40
  // of 60.
  Experience xp{has.Level + 1, has.Experience - std::accumulate(xpDiffs.begin(), xpDiffs.end(), 0), need(has.Level)};
  if (xp.have < 0) xp.need = need(std::max(has.Level - 1, 0)), xp.have += xp.need, xp.level = std::max(has.Level, 1);
  // A need of 0 makes Part return 1, a full bar, and XpText say that the level is maxed out.
  if (xp.level >= SharedConstants::MaxPlayerLevel) xp.need = 0;
  return xp;
}

std::string HeaderStatAnimationUI::XpText() const {
  const Experience xp = Shown();
  if (!xp.need) return Localised("LevelDisplay", xp.level) + ": " + Localised("MaxedOut");
  return Localised("LevelProgress", xp.level, kit::Grouped(xp.have), kit::Grouped(xp.need));
}

void HeaderStatAnimationUI::FlyXp(int amount, Vec2 from) {
  // Pushed before the refresh, because the record already includes the amount. The bar would
  // otherwise be full before the star flies.
  xpDiffs.push_back(amount);
  RefreshHeaderStats();
  LiftMedal();
  kit::FlyTo(engine, from, header->level->rect, "Star", 1, WhileAlive([this](int) {
               // Drops the oldest entry, which fits stars that land in the order they were sent.
               if (!xpDiffs.empty()) xpDiffs.erase(xpDiffs.begin());
               RefreshHeaderStats();
               Play(PunchScale(*header->level->rect.ParentRect(), 0.3f, 0.4, 2, 0.25f).RealTime());
               StartXpFillflashSequence();
             }));
}

// Experience comes from a card's popup, which covers the header, so the level is lifted above it while it counts.
void HeaderStatAnimationUI::LiftMedal() {
  static constexpr int OverPopups = 110;
  constexpr float Large = 1.6f;
  Rect& medal = *header->medal;
  // A second gain may come while the medal is still lifted. Saving its parent again would then
  // record the shelf as its home.
  if (!shelf) {
    shelf = engine.scenes.Active().Make([](Site at) { return kit::AddCanvas(at, "Medal", OverPopups); });
    home = Ref<Rect>(*medal.ParentRect()), homePosition = medal.position;
    medal.SetParent(shelf->rect);
  }
  // Starting over extends the two seconds, so the medal stays up through gains in quick
  // succession.
  lifting.Kill();
  lifting = Play(ScaleTo(medal, Large, 0.25)
                     .Eased(Ease::OutBack)
                     .Pause(2)
                     .Then(ScaleTo(medal, 1, 0.2).Eased(Ease::InQuad))
                     .RealTime()
                     .WhenDone([this] {
                       // Placement and scale are set outright, so the medal is back exactly as
                       // before even if LowerMedal cuts the motion short.
                       header->medal->SetParent(*home, Object::Keep::LocalPlacement);
                       header->medal->position = homePosition, header->medal->scale = {1, 1};
                       shelf->object.Destroy();
                     }));
}

void HeaderStatAnimationUI::StartXpFillflashSequence() {
  constexpr Color xpFlashColor{1.6f, 1.1f, 0.6f, 1};
  const Ref<Image>& xpFill = header->experience;
  // The previous flash is brought to its end first, so the fill starts the new one from white.
  xpFillflashSequence.Finish();
  // Two glows that join end to end: lit at 0.12 s, white from 0.8 to 0.97, lit again at 1.07,
  // white for good at 1.27.
  xpFillflashSequence = Play(ColorTo(xpFill, xpFlashColor, 0.12)
                                 .At(0.8, ColorTo(xpFill, Colors::White, 0.17))
                                 .At(0.97, ColorTo(xpFill, xpFlashColor, 0.1))
                                 .At(1.07, ColorTo(xpFill, Colors::White, 0.2))
                                 .RealTime());
}

// ---- Incoming gains

void HeaderStatAnimationUI::AnimateRewards(const Gain& added, std::function<void()> ended) {
  constexpr double FloatFirst = 0.2;  // the player reads the amount before it flies
  const struct {
    Currency currency;
    int amount;
    Vec2 middle;  // start, as a fraction of the screen
    Color color;
    const char* sound;
  } flights[] = {{Currency::Gold, added.gold, {0.5f, 0.5f}, kit::tint::Gold, "gold"},
                 {Currency::Gems, added.gems, {0.7f, 0.44f}, kit::Rgb(0x7CF0D0), "gem"},
                 {Currency::Dust, added.dust, {0.7f, 0.56f}, kit::tint::Sky, "dust"},
                 {Currency::RunePoints, added.runes, {0.3f, 0.5f}, kit::tint::Sky, "rune"}};
  // With a given source all gains leave from that one point. Otherwise each has its own spot: on a
  // screen 720 wide, gems start at x = 504.
  const auto start = [&](Vec2 middle) {
    return added.from ? added.from->ScreenPosition() : engine.interface.screen.size * middle;
  };
  double longest = 0;
  int line = 0;       // amounts from the same place are stacked
  std::string sound;  // of the first gain only
  for (const auto& flight : flights) {
    if (flight.amount <= 0) continue;
    if (sound.empty()) sound = flight.sound;
    const Vec2 from = start(flight.middle);
    ShowPurse(flight.currency);
    Float(from, kit::Gained(flight.amount), flight.color, line++);
    const kit::Price gain{flight.currency, flight.amount};
    // Registered before the pause, so a refresh during those 0.2 s doesn't count the gain early.
    AddDiff(gain);
    Play(Motion().Pause(FloatFirst).RealTime().WhenDone([this, from, gain] {
      RemoveDiff(gain);
      kit::FlyToHeader(engine, from, gain);
    }));
    // Dust and runes don't delay `ended`.
    if (flight.currency == Currency::Gold || flight.currency == Currency::Gems)
      longest = std::max(longest, FloatFirst + kit::SecondsToHeader(gain));
  }
  if (added.xp > 0) {
    if (sound.empty()) sound = "xp";
    const Vec2 from = start({0.5f, 0.5f});
    Float(from, kit::Gained(added.xp), kit::tint::Gain, line);
    FlyXp(added.xp, from);
    // No FloatFirst here, since the star leaves at once. An amount of 1 matches the single star
    // that FlyXp sends.
    longest = std::max(longest, kit::SecondsToHeader({.amount = 1}));
  }
  if (!sound.empty()) {
    kit::PlaySound(engine, sound + "RewardSpawnSound");
    Play(Motion().Pause(FloatFirst).RealTime().WhenDone([this, sound] {
      kit::PlaySound(engine, sound + "RewardMoveSound");
    }));
  }
  if (!ended) return;
  // Nothing to wait for, as with a gain of dust alone, so the caller continues immediately.
  if (longest == 0) return ended();
  Play(Motion().Pause(longest).RealTime().WhenDone(std::move(ended)));
}

// Dust and rune points have no place in the header, so their counters slide out from under it for a while.
void HeaderStatAnimationUI::ShowPurse(Currency currency) {
  if (currency != Currency::Dust && currency != Currency::RunePoints) return;
  // Bound by reference, so the counter built below is kept in the member and reused for later
  // gains.
  auto& [purse, stay] = currency == Currency::Dust ? dust : runes;
  constexpr float Hidden = 40, Down = -116;
  if (!purse) {
    const float x = currency == Currency::Dust ? -282.0f : -92.0f;
    Rect& menu = *header->rect.ParentRect();
    purse = menu.Make([&](Site at) {
      return kit::AddPurse(
          at, {.anchor = Anchor::TopRight, .size = {160, 44}, .position = {x, Hidden}, .pivot = Pivot::Center},
          currency, false);
    });
    purse->object.SetOrder(header->object.Order());
  }
  stay.Kill();  // something else may have arrived just before
  stay = Play(MoveYTo(purse->rect, Down, 0.2)
                  .Eased(Ease::OutBack)
                  .Pause(2.4)
                  .Then(MoveYTo(purse->rect, Hidden, 0.2).Eased(Ease::InQuad))
                  .RealTime());
}

void HeaderStatAnimationUI::Float(Vec2 from, const std::string& text, Color color, int line) {
  static constexpr int Order = 310;  // above the coins
  const Ref<Canvas> canvas = engine.scenes.Active().Make([](Site at) { return kit::AddCanvas(at, "Gain", Order); });
  floating = canvas;
  const Ref<Label> label = canvas->rect.Make([&](Site at) {
    return kit::AddText(at, kit::Middle({}, {260, 60}), text, kit::Title(38, color));
  });
  label->rect.SetScreenPosition(from);
  // Keeps the whole label on the canvas: it is 260 wide, so half is 130, and on a canvas 720 wide
  // its middle stays within 230 of the centre.
  const float side = canvas->rect.Width() / 2 - 130;
  label->rect.position.x = Clamp(label->rect.position.x, -side, side);
  label->rect.position.y -= 44 * float(line);
  label->rect.scale = {0.4f, 0.4f};
  // The number rises for 0.9 s and fades from 0.7 to 1.0 s, after which its canvas is destroyed
  // with it.
  canvas->Play(ScaleTo(label->rect, 1, 0.2)
                   .Eased(Ease::OutBack)
                   .With(MoveBy(label->rect, {0, 84}, 0.9).Eased(Ease::OutCubic))
                   .At(0.7, FadeTo(label, 0, 0.3))
                   .RealTime()
                   .WhenDone([canvas] { canvas->object.Destroy(); }));
}

void HeaderStatAnimationUI::ShowVictoryPoints(int points) {
  // The new value is written before the check, so a header that isn't active takes it over
  // silently. Going from 120 to 150 gives a change of 30; a repeated refresh gives 0 and shows
  // nothing.
  const int change = points - int(std::exchange(header->points->value, points));
  if (!change || !Active()) return;
  constexpr Vec2 BelowClan{30, -180};
  Float(header->points->rect.ToScreen() * BelowClan, kit::Gained(change),
        change > 0 ? kit::tint::Gain : kit::tint::Short);
  if (change > 0)
    kit::ShowSparks(*header->rect.ParentRect(), header->points->rect.ScreenPosition(), kit::tint::Gold, 0.6f);
  Play((change > 0 ? PunchScale(header->points->rect, 0.25f, 0.4, 2, 0.25f)
                   : ShakePosition(header->points->rect, {5, 0}, 0.5, 20))
           .RealTime());
}
