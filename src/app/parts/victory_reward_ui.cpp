/*
 * Runs in two stages that share shieldsWon, landsInMenu and the open screen. AnimateEndGame moves
 * shields and chest from the end screen onto a darkened canvas and then leaves the battle;
 * AnimateRewards later flies them to their places on a menu page. As pieces land, the record from
 * before the battle is brought up to the present one and `changed` is raised, so that the page
 * counts up step by step. The scroll lock is held from ShowUI to HideUI, across both stages.
 */
#include "app/parts/victory_reward_ui.h"

#include <algorithm>

#include "app/parts/scroll_locks.h"
#include "app/sprite_manager.h"
#include "core/format.h"
#include "core/log.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/page.h"
#include "ui/kit/panels.h"

using namespace kit;

namespace {

constexpr double GlideSeconds = 0.5, FlightSeconds = 0.6;

// A single piece is centred; two are closer together than three.
float Spread(int count) { return count == 1 ? 0 : count == 2 ? 0.5f : 1; }

// The record shown while rewards are flying.
Player& Seen() { return *Session::Now()->battle.before; }

// The three values belong together: the points are measured against a threshold that depends on
// the rarity bump.
void ShowChampionChestAsItIs() {
  Seen().ChampionChestPoints = Mine().ChampionChestPoints;
  Seen().ChampionChestCount = Mine().ChampionChestCount;
  Seen().ChampionChestRarityBump = Mine().ChampionChestRarityBump;
}

// Sparks are drawn on the page's canvas, since this screen's own is hidden as soon as everything has landed.
Canvas& PageOf(const Ref<Rect>& place) { return *place->FindAbove<Canvas>(); }

void MarkLanding(Tween& punch, const Ref<Rect>& place, float size, Color color, float sparks) {
  if (!place) return;
  punch.Finish();
  ShowSparks(PageOf(place).rect, place->ScreenPosition(), color, sparks);
  punch = PageOf(place).Play(PunchScale(place, size, 0.25).RealTime());
}

}  // namespace

void VictoryRewardUI::ShowUI() {
  object.SetActive(true);
  engine.Use<ScrollLocks>().Set(true, ScrollLock::VictoryReward);
}
void VictoryRewardUI::HideUI() {
  object.SetActive(false);
  flying->DestroyChildren();
  engine.Use<ScrollLocks>().Set(false, ScrollLock::VictoryReward);
}
void VictoryRewardUI::WhenDestroyed() { engine.Use<ScrollLocks>().Set(false, ScrollLock::VictoryReward); }

// ---- Leaving the battle

void VictoryRewardUI::AnimateEndGame(const Won& won, std::function<void()> leave) {
  leaveBattle = std::move(leave);
  ShowUI();
  // When Guard returns false, no motion will call Leave, so the screen is hidden and the battle
  // left at once, without the animation.
  const bool gathers = Guard("the end of a battle", [&] {
    Play(Gather(won).Pause(0.1).RealTime().WhenDone([this] {
      // When the menu comes next, the screen stays dark and the pages locked until AnimateRewards
      // ends it.
      if (!landsInMenu) HideUI();
      Leave();
    }));
  });
  if (gathers) return;
  HideUI();
  Leave();
}

void VictoryRewardUI::Leave() {
  LogInfo(Format("**Calling Exit Battle: {0}", Time().Real()));
  // The callback is taken out before it is called, so a second Leave does nothing and the callback
  // may set a new one.
  if (const auto leave = std::exchange(leaveBattle, {})) leave();
}

Motion VictoryRewardUI::Gather(const Won& won) {
  const Session& session = *Session::Now();
  const BattleKind kind = session.battle.kind;
  const bool counts = (kind == BattleKind::Relay || kind == BattleKind::Challenge) &&
                      !session.player->ChampionChestRests(session.ClientTimeUTC());
  // At most three, the number of pictures. A battle that does not count for the champion's chest
  // shows no shields, and BringHome then lets rune points fly without them.
  shieldsWon = counts ? std::min(won.shields, int(shields.size())) : 0;
  landsInMenu = won.landsInMenu;

  dimmer->color = Rgb(0x2B1C1E, 0);
  Motion all = FadeTo(dimmer, 1, 0.5);
  for (size_t i = 0; i < shields.size(); ++i) {
    const Ref<Rect> shield(shields[i]->rect);
    shield->SetActive(int(i) < shieldsWon);
    if (!shield->Active()) continue;
    shield->SetScreenPosition(won.shieldPlaces[i]->ScreenMiddle());
    shield->scale = {0.6f, 0.6f};
    // The shields start after 0.03, 0.06 and 0.09 seconds. One alone comes to rest at x = 0, two
    // at -95 and 95, three at -190, 190 and 0.
    all.At(0.03 * double(i + 1),
           MoveTo(shield, {shieldPlaces[i].x * Spread(shieldsWon), shieldPlaces[i].y}, GlideSeconds)
               .Eased(Ease::InOutCubic)
               .With(ScaleTo(shield, 1, GlideSeconds)));
  }
  chest->SetActive(won.chestId != 0);
  if (!won.chestId) return all;
  chest->DestroyChildren();
  const Ref<Rays> rays = chest->Make([&](Site at) -> Ref<Rays> {
    auto behind = AddRays(at, {}, 620);
    AddPicture(at, All(), SpriteManager::ChestPicture(won.chestId));
    return behind;
  });
  rays->rect.scale = {};
  all.At(0.5, ScaleTo(rays->rect, 1, GlideSeconds).Eased(Ease::OutCubic));
  chest->SetScreenPosition(won.chestPlace->ScreenMiddle());
  chest->scale = {0.8f, 0.8f};
  // Starts together with the third shield, or after the half second of darkening if there are no
  // shields.
  all.At(shieldsWon > 0 ? 0.09 : 0.5,
         MoveTo(chest, chestPlace, GlideSeconds).Eased(Ease::InOutCubic).With(ScaleTo(chest, 1, GlideSeconds)));
  return all;
}

// ---- Landing in the menu

void VictoryRewardUI::AnimateRewards(const Landing& page) {
  LogInfo(Format("**Animating Rewards: {0}", Time().Real()));
  const auto end = [this] {
    HideUI();
    Session::Now()->BattleIsSeen();
  };
  // Without a record from before the battle there is nothing to count up, so `end` runs at once.
  // It does so too when Guard returns false, since the screen would otherwise stay dark and the
  // pages locked.
  const bool flies = Session::Now()->battle.before &&
                     Guard("the rewards of a battle", [&] { Play(BringHome(page).RealTime().WhenDone(end)); });
  if (!flies) end();
}

Motion VictoryRewardUI::BringHome(const Landing& page) {
  Session& session = *Session::Now();
  Motion all = FadeTo(dimmer, 0, 0.5);
  if (const Ref<Rays> rays = chest->FindBelow<Rays>()) all.With(ScaleTo(rays->rect, 0, 0.5));
  // Without shields nothing lands that could raise the champion's chest, so it takes its present
  // state at once; otherwise ShieldLands counts it up.
  if (shieldsWon < 1) ShowChampionChestAsItIs();
  session.changed.Raise();

  // Each piece carries an equal share of the rune points; the last one also carries the remainder.
  const int gain = std::max(Mine().RunePoints() - Seen().RunePoints(), 0);
  // The number of pieces follows the shields, or else the gain, up to three. A gain of 32 without
  // shields gives shares of 10, 10 and 12; a gain of 2 gives two pieces of 1.
  const int pieces = shieldsWon > 0 ? shieldsWon : std::min(gain, 3);
  const int share = pieces > 0 ? gain / pieces : 0;
  for (int i = 0; i < pieces; ++i) {
    const double start = 0.5 + 0.25 * i;
    const Vec2 place{shieldPlaces[size_t(i)].x * Spread(pieces), shieldPlaces[size_t(i)].y};
    if (gain > 0)
      FlyRunePoint(all, start, place, i == pieces - 1 ? gain - share * (pieces - 1) : share, page.runePoints);
    if (shieldsWon < 1) continue;
    const Ref<Rect> shield(shields[size_t(i)]->rect);
    all.At(start, FlyTo(shield, page.shields, 0.3f).WhenDone([this, shield, place = page.shields] {
      shield->SetActive(false);
      ShieldLands(place);
    }));
  }
  if (chest->Active())
    all.Then(FlyTo(chest, page.chest, 0.5f).WhenDone([this] {
      chest->SetActive(false);
      Seen().PlayerProgress.CurrentChests = Mine().PlayerProgress.CurrentChests;
      Session::Now()->changed.Raise();
    }));
  all.Call([] {
    Seen().PlayerProgress.VictoryPoints = Mine().PlayerProgress.VictoryPoints;
    Session::Now()->changed.Raise();
  });

  const auto& once = session.battle.oneTimeReward;
  const int later = session.battle.goldOfGoals + (once ? once->GoldInAll() : 0);
  // Gold from goals and from the one-time reward is left out here: if the player has 500 more than
  // before and 200 of it comes from these, 300 is shown as gained now.
  const int gold = Mine().PlayerProgress.Gold - Seen().PlayerProgress.Gold - later;
  if (gold < 1) return all;
  all.Pause(0.5).Call([gold, from = page.gold] {
    Seen().PlayerProgress.Gold += gold;
    Session::Now()->gained.Raise({.gold = gold, .from = from});
    Session::Now()->changed.Raise();
  });
  return all.Pause(SecondsToHeader({Currency::Gold, gold}));
}

Motion VictoryRewardUI::FlyTo(const Ref<Rect>& what, const Ref<Rect>& target, float scale) {
  // The caller's WhenDone is attached to this motion as well, so a piece with nowhere to land is
  // still counted.
  if (!target) return ScaleTo(what, 0, FlightSeconds).Eased(Ease::InBack);
  return MoveToScreen(what, target->ScreenMiddle(), FlightSeconds)
      .Eased(Ease::InOutCubic)
      .With(ScaleTo(what, scale, FlightSeconds));
}

void VictoryRewardUI::FlyRunePoint(Motion& all, double at, Vec2 from, int share, const Ref<Rect>& target) {
  const Ref<Image> point = flying->Make([from](Site on) -> Ref<Image> {
    return AddPicture(on, Middle(from, {76, 76}), Token("Rune point"));
  });
  point->color.a = 0;
  // The points fade in together at 0.5 seconds; each then waits for its own `at` before it flies.
  all.At(0.5, FadeTo(point, 1, 0.4));
  all.At(at, FlyTo(point->rect, target, 0.5f).WhenDone([this, point, share, target] {
    point->object.Destroy();
    Seen().Season.RunePoints += share;
    Session::Now()->changed.Raise();
    PlaySound(engine, "Rune point");
    MarkLanding(runePunch, target, 0.2f, tint::Sky, 0.5f);
  }));
}

// Enough shields upgrade the champion's chest, and counting starts again from zero.
void VictoryRewardUI::ShieldLands(const Ref<Rect>& place) {
  Player& seen = Seen();
  const auto& rules = Rules().ChestRewardRuleset;
  // Read before this shield is counted. Example: 10 points are needed, 8 are seen, and the present
  // record has 1 point at the next rarity. The first shield shows 9, the second reaches 10 and
  // switches to the present record, and the third would make 2 but is capped at 1.
  const bool hasGrown = seen.ChampionChestRarityBump == Mine().ChampionChestRarityBump,
             grows =
                 ++seen.ChampionChestPoints >= rules.ChampionPointsNeeded(seen.ChampionChestRarityBump) && !hasGrown;
  if (grows) ShowChampionChestAsItIs();
  if (hasGrown) seen.ChampionChestPoints = std::min(seen.ChampionChestPoints, Mine().ChampionChestPoints);
  Session::Now()->changed.Raise();
  PlaySound(engine, grows ? "championChestUpgradeSound" : "championChestPointSound");
  MarkLanding(shieldPunch, place, grows ? 0.2f : 0.15f, grows ? tint::Gold : tint::Sky, grows ? 1 : 0.5f);
}

// ---- Layout

Ref<VictoryRewardUI> BuildVictoryReward(Site scene) {
  auto canvas = AddCanvas(scene, "Rewards", VictoryRewardUI::Order, false);
  const Ref<VictoryRewardUI> rewards = canvas.AddComponent<VictoryRewardUI>();
  rewards->dimmer = AddPlate(canvas, All(-200), nullptr, true);
  rewards->flying = canvas.Add("Rune points", All());
  // The same index picks the picture, its resting place here and its starting place in
  // Won::shieldPlaces, so the castle comes last in each of them.
  const Vec2 places[] = {{-190, 140}, {190, 140}, {0, 190}};
  for (size_t i = 0; i < rewards->shields.size(); ++i)
    rewards->shields[i] =
        AddPicture(canvas, Middle(places[i], {150, 150}), Token(i == 2 ? "Castle shield" : "Tower shield"));
  const Vec2 chestPlace{0, -120};
  rewards->chest = canvas.Add("Chest", Middle(chestPlace, {300, 300}));
  rewards->shieldPlaces = {places[0], places[1], places[2]}, rewards->chestPlace = chestPlace;
  return rewards;
}
