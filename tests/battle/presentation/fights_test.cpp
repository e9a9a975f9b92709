// What a player sees and hears of units that fight.
#include "app/game_ui.h"
#include "art/shots/flight.h"
#include "art/sounds/sounds.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/presentation/kingdoms/lane_map.h"
#include "battle/presentation/units/special/casters.h"
#include "battle/simulation/combat/projectile.h"
#include "battle/simulation/units/unit_movement.h"
#include "battle/spells/effects/buff_effects.h"
#include "session/session.h"
#include "tests/battle/presentation/watched_battle.h"

namespace {

using art::effects::Burst, battle::Vector2Fixed;

// Common ground for the tests below. They spawn units and ask the senses what was noticed: "now"
// is the present moment, while "lately" gathers everything since the last Forget. A test must
// therefore call Forget before the event it wants to prove.
class Fight : public WatchedBattle {
 protected:
  // The target belongs to player 1 and cannot walk, so distances and lines of fire stay as the
  // test set them.
  battle::Unit& SpawnTarget(std::string_view name, Vector2Fixed at) {
    battle::Unit& target = battle.Spawn(1, name, at, 20);
    target.unitMovement->SetImmobilized(target);
    return target;
  }
  // Kills everything but the kingdoms' buildings and the given unit. It takes three rounds, 0.1
  // seconds apart, because a death may bring forth new units.
  void Clear(const battle::Unit* except = nullptr) {
    for (int i = 0; i < 3; ++i, battle.Run(0.1))
      for (const auto& units : battle.context.unitTracker->activePlayerUnits)
        for (battle::Unit* unit : std::vector(units))
          if (unit != except && !UnitId::NameOf(unit->unitStats().unitId).starts_with("Kingdom")) battle.Kill(*unit);
  }
  // The Ref turns false when the visual is destroyed, so a test can keep it beyond the unit's
  // death.
  static Ref<UnitVisualizer> BodyOf(const battle::Unit& unit) {
    return Ref(static_cast<UnitVisualizer&>(*unit.unitVisualizer));
  }
  // Eight foes: swordsmen and archers in turn from x -4000 to 3500, with a thrasher and a
  // dragonling ahead of them.
  void SendCrowd() {
    for (int i = 0; i < 6; ++i) battle.Spawn(1, i % 2 ? "Swordsman" : "Archer", {i * 1500 - 4000, -7000}, 8);
    battle.Spawn(1, "OrcThrasher", {0, -4000}, 8), battle.Spawn(1, "Dragonling", {2000, -4000}, 8);
  }
  // Asks before every frame and once more at the end, so the condition runs at least once even
  // without time left, and twice if it holds at once. Conditions that record something have to
  // bear the repeated call.
  bool RunUntil(const std::function<bool()>& condition, double seconds) {
    for (double left = seconds; left > 0 && !condition(); left -= 1.0 / 30) battle.Frame(1.0 / 30);
    return condition();
  }
};

// Whatever a unit is: it arrives, walks, strikes or shoots, hurts, and dies, and the player sees and hears it.
TEST_F(Fight, EveryUnitIsSeenAndHeard) {
  // The words are compared as one string, so each entry must list them in the order in which the
  // test expects them.
  const std::map<std::string, std::string> exceptions{
      // what a unit lacks; ?: sometimes
      {"AntiAirBuilding", " shot"},                   // fires the gyrocopter's missiles
      {"Landmine", " fall"},                          // is hidden
      {"Corrupted", " fall puff"},                    // its zombie falls in its place
      {"FireElemental", " puff"},                     // burns out
      {"Harbinger", " attack hit clip burst shake"},  // drains the souls around it
      {"Healer", " attack hit clip burst wound"},
      {"ManaCannon", " burst"},           // has a beam
      {"ManaTroll", " burst puff"},       // its shock runs along the ground
      {"Martyr", " puff"},                // fades away
      {"MonkeyKing", " hit burst puff"},  // has a sound and an effect for each of its moves
      {"OrbOfEyes", " burst"},            // has beams
      {"Phantom", " shot?"},              // throws only from a distance
      {"RageRam", " burst"},              // its impact is larger
      {"Sapper", " burst puff"},          // explodes
      {"Trebuchet", " wound"},            // prefers towers, which can't be hurt here
      {"TitanKiller", " shot"},           // throws its axe at titans only
      {"Werewolf", " burst"}};            // against titans only
  // Skips the first name of the list. The buildings of the kingdoms are left out too, and are
  // tested in KingdomFight.
  for (const std::string_view kind : UnitId::Names().subspan(1)) {
    const std::string name(kind);
    if (name.starts_with("Kingdom")) continue;
    std::string missing;
    // Collects what is missing instead of failing at once, so that a unit's lacks can be compared
    // as a whole with its exception.
    const auto expect = [&](const char* what, bool noticed) { missing += noticed ? "" : std::string(" ") + what; };
    const Impressions& lately = senses.lately;

    // Forgets before the spawn, since the greeting may sound at once.
    senses.Forget();
    battle::Unit& unit = battle.Spawn(0, name, {0, -6000}, 3);
    const Ref<UnitVisualizer> visual = BodyOf(unit);
    battle.Frame();
    // Height is taken after the first frame and again 0.7 seconds later. A building that rises
    // from -2 to 0 gives -2 - 0 = -2, which is below zero as expected, while troops must come
    // down.
    const float high = visual->sinkTransform->position.y;
    battle.Run(0.7);
    const float fallen = high - visual->sinkTransform->position.y;  // buildings rise
    expect("arrival",
           visual->arrival == UnitVisualizer::Arrival::IsThere || (IsBuilding(unit) ? fallen < 0 : fallen > 0));
    // The sound of wings is demanded only of units that have one.
    expect("wings", art::SoundsIn(name + " flap").empty() || lately.Hears(name + " flap"));
    expect("greeting", lately.Hears(name + " spawn"));
    const Figure& body = *visual->teamRenderer;
    // A body either shines through or screens others, never both or neither, and a titan has to be
    // one that screens.
    expect("outline behind titans", body.shinesThrough != body.screens && (body.screens || !IsTitan(unit)));
    expect("thud", !IsTitan(unit) || lately.shakes);
    const Vec3 start = visual->place.position;
    const auto walks = [&] {
      const Vec3 way = visual->place.position - start;
      // It must have gone more than 1, mostly in the direction it faces, and not in its standing
      // pose, or it would seem to slide.
      return way.Length() > 1 && Dot(way, visual->place.Ahead()) > 0.5f && !senses.now.Plays(unit, "Stand");
    };
    expect("walk", unit.numbers.movementSpeed < 1 || RunUntil(walks, 8));

    senses.Forget();
    if (unit.unitStats().attackStat) {
      // Placed relative to where the unit has walked by now: a troop, a flyer and a building near
      // it, so that each kind of attacker finds something to strike.
      const std::array targets{
          &SpawnTarget("ShieldKnight", unit.Position + Vector2Fixed(-1500, 5000)),
          &SpawnTarget("Dragonling", unit.Position + Vector2Fixed(0, 5000)),
          &SpawnTarget("HarbingerObelisk", unit.Position + Vector2Fixed(1500, 5000)),
          &SpawnTarget("HarbingerObelisk", unit.Position + Vector2Fixed(0, 16000))};  // for artillery
      // A wound must show twice: as a flash on the body and as a bar that is no longer full.
      const auto isHit = [&](const battle::Unit* target) {
        return lately.Flashes(*target) && lately.BarOf(*target) < 1;
      };
      // Compares places on the ground only, since a shot may strike a body well above its foot.
      const auto reached = [&](const battle::Unit* target) {
        const auto shot = senses.now.Where(name + " shot");
        return shot && (Vec3{shot->x, 0, shot->z} - ToVector3(target->Position)).Length() < 2.5f;
      };
      const auto strikes = [&](const auto& clip) {
        return clip.second == &unit && clip.first != "Stand" && clip.first != "Walk";
      };
      const bool shoots = unit.unitStats().projectileStat;
      // A unit without projectiles counts as having landed its shot from the start.
      bool arrived = !shoots;
      const std::pair<const char*, std::function<bool()>> signs[] = {
          {"shot", [&] { return arrived = arrived || std::ranges::any_of(targets, reached); }},
          {"attack", [&] { return lately.Hears(name + " attack"); }},
          {"hit", [&] { return lately.Hears(name + " hit"); }},
          {"clip", [&] { return std::ranges::any_of(lately.clips, strikes); }},
          {"burst", [&] { return lately.Sees(NameOf(IsTitan(unit) && !shoots ? Burst::StoneHit : art::HitOf(name))); }},
          {"shake", [&] { return !IsTitan(unit) || lately.shakes; }},
          {"wound", [&] { return std::ranges::any_of(targets, isHit); }}};
      RunUntil([&] { return std::ranges::all_of(signs, [](const auto& sign) { return sign.second(); }); }, 10);
      for (const auto& [what, noticed] : signs) expect(what, noticed());
      const auto flashes = [&](const battle::Unit* target) { return senses.now.Flashes(*target); };
      // The flash must fade again within 3 seconds on every target.
      expect("calm", RunUntil([&] { return std::ranges::none_of(targets, flashes); }, 3));
    }

    // Memory is cleared only if the unit still lives. If its own strike has killed it, its cry and
    // fall are already in lately and must be kept.
    if (unit.Alive) senses.Forget(), battle.Kill(unit);  // some are gone by their first strike
    battle.Run(0.5);
    expect("cry", lately.Hears(name + " death"));
    expect("fall", lately.Plays(unit, "Fall"));
    const float lay = visual ? visual->sinkTransform->position.y : 0;
    // If the visual has gone already, its end and its shade can no longer be watched and count as
    // seen.
    bool gone = !visual, darkens = !visual, puffs = false, puffsInTime = true;
    const std::string puff = NameOf(IsTitan(unit) ? Burst::TitanDeath : Burst::Death);
    // Called every frame until the visual is destroyed, and records how it looked on the way. What
    // it stored last describes the body just before its removal.
    const auto vanishes = [&] {
      if (!visual) return true;
      const Figure& fallen = *visual->teamRenderer;
      const Vec3 foot = fallen.PointOn(Role::Trunk, {}),
                 top = fallen.PointOn(Role::Trunk, {0, fallen.model->height, 0});
      // The exchange returns the old value and stores the new one, so the branch is taken only in
      // the frame in which the puff first appears.
      if (!std::exchange(puffs, puffs || lately.Sees(puff)) && puffs)
        puffsInTime = !fallen.shown || (std::max(foot.y, top.y) > 0 && foot != top);
      const bool sinks = lay - visual->sinkTransform->position.y > 1, flies = std::abs(visual->place.position.x) > 20;
      darkens = darkens || visual->teamRenderer->material.flash.a > 0.3f;
      // Overwritten each time rather than latched: the body must be out of sight in the last frame
      // it exists, or it would vanish before the player's eyes.
      gone = sinks || flies || !visual->teamRenderer->shown || visual->teamRenderer->material.dissolve > 0.9f;
      return false;
    };
    expect("end", RunUntil(vanishes, 8) && gone);
    expect("shade", darkens);
    expect("puff", lately.Sees(puff));
    expect("puff while it is still there", puffsInTime);
    expect("crash", !IsTitan(unit) || lately.shakes);
    const auto exception = exceptions.find(name);
    const std::string expected = exception == exceptions.end() ? "" : exception->second;
    // With a question mark both outcomes pass: for " shot?" nothing may be missing, or just "
    // shot".
    EXPECT_TRUE(missing == expected || (expected.ends_with("?") && (missing.empty() || missing + "?" == expected)))
        << name << " lacks" << missing << "\n"
        << lately;
    Clear();
  }
}

// What only some units do. Each fights a mixed crowd with a wounded ally beside it, until it has shown everything; a
// moment after the fight, none of it is left.
TEST_F(Fight, SpecialMovesAreSeenAndHeardAndEnd) {
  using Names = std::vector<const char*>;
  const struct {
    const char* unit;
    Names carries, leaves, clips, sounds;  // effects on itself, and elsewhere
    Names changes = {};  // numbers that move its joints: up in the fight, and down again once it rests and is healed
    Names keeps = {};    // also in peace
    Names bursts = {};   // into these, when it dies
  } cases[] = {
      {"AntiAirBuilding", {}, {"Gyrocopter shot"}, {"Shoot", "Close"}, {"openAudio", "closeAudio"}, {}, {"openAudio"}},
      {"Armadillo", {}, {}, {"Roll", "Bump"}, {"rollClip"}},
      {"CorruptedPool", {}, {"Rises"}, {"Spawn"}, {"onWarriorSpawnAudioClips"}},
      {"FireElemental",
       {"Fireball"},
       {"FireElemental shot", "Eruption"},
       {"Lob", "Erupt"},
       {"powerUpClip"},
       {},
       {"Fireball"}},
      {"Gorgon", {}, {}, {"Slash", "Gaze"}, {"stoneSpellClip"}},
      {"Harbinger", {"SoulDrainRadius"}, {"Soul"}, {}, {"hit"}, {}, {"SoulDrainRadius"}},
      {"HarbingerObelisk",
       {"Ray", "Shine"},
       {"Soul"},
       {},
       {"rotateAudioClip", "hit"},
       {},
       {"Ray", "Shine", "Dust", "rotateAudioClip"},
       {"HarbingerObelisk broken"}},
      {"Healer", {"Beam", "Heal glow"}, {"Healed"}, {"Heal"}, {"attack", "hit"}},
      {"Huntress", {"Whirl"}, {"Huntress shot"}, {"Hurl", "Spin"}, {"spinAttackClips"}},
      {"Hydra",
       {"Frost breath", "Fire breath", "Impact"},
       {"Hydra shot"},
       {"Frost", "Spit", "Fire"},
       {},
       {"Lost0", "Lost2"},
       {"Heal glow"}},
      {"Landmine", {}, {"Explosion"}, {"Triggered"}, {"triggeredAudioClip"}},
      {"ManaCannon", {"Beam", "Sparks"}, {}, {"Beam"}, {"beamAudioClip"}},
      {"ManaTroll", {"Mana storm"}, {"Shock", "Mana wave", "Mana patch"}, {"Punch", "Storm"}, {}},
      {"Martyr", {}, {"Bell", "Spears", "Heal wave", "Blow wave"}, {"Toll"}, {"attack 2"}},
      {"MonkeyKing",
       {"Cloud", "Slash", "Whirl", "Beam"},
       {"Heal wave", "Blow wave", "Pull wave", "Pulled"},
       {"Taunt", "Heal", "Long staff", "Push", "Spin"},
       {"tauntClips", "healClip", "lineAttackClip", "pushAttackClip", "spinAttackClip"},
       {"StaffStretch"},
       {"tauntClips"}},
      {"Mortar", {}, {"Mortar shot"}, {"Set up", "Shoot", "Pack up"}, {"setUpClip", "packUpClip"}},
      {"OrbOfEyes",
       {"Beam", "Eye pops"},
       {},
       {"Beam", "Eye pops"},
       {"beamAudioClip", "eyePopAudioClip"},
       {"LostLeft", "LostRight"}},
      {"OrcBerserker", {"Hand", "Berserk"}, {}, {"Leap", "Rage hew"}, {"berserkClip"}, {"AnimMode"}, {"berserkClip"}},
      {"Phantom", {}, {"Phantom shot", "Blow wave"}, {"Hurl", "Swing"}, {}},
      {"PhantomGrave", {"Countdown", "Streak"}, {}, {"Spawn"}, {}},
      {"RageRam", {"Dust"}, {"Impact"}, {"Scrape", "Charge"}, {}},
      {"Sapper",
       {"Fuse", "Rocket"},
       {"Explosion"},
       {"Light"},
       {"fuseAudioClip", "launchAudioClips", "explosionAudioClips"}},
      {"Sniper", {"Beam"}, {"Sniper shot"}, {"Aim"}, {}},
      {"Tentacle", {}, {"Broken ground", "Cracks", "Blow wave"}, {"Rise", "Lash"}, {}},
      {"TitanKiller", {}, {"TitanKiller shot"}, {"Hurl", "Forge"}, {}, {"Unarmed"}},
      {"Trebuchet", {}, {"Trebuchet shot"}, {"Hurl"}, {"retractClip"}, {}, {"Hurl"}},  // reaches the towers
      {"Valkyrie", {"ValkyrieBuff"}, {"Blow wave"}, {"Land", "TakeOff", "Swoop"}, {}, {"AnimMode"}},
      {"Warlock", {}, {"FireElemental shot", "Eruption", "Spirit wave"}, {"Call", "Push"}, {"summonLaunchAudioClips"}},
      {"WindElemental", {"Whirl"}, {"Pull wave"}, {"Pull in", "Whirl"}, {}, {}, {}, {"Debris"}},
  };
  for (const auto& c : cases) {
    const std::string name = c.unit;
    const auto spawn = [&] {
      battle::Unit& unit = battle.Spawn(0, name, {0, -13000}, 3);
      // Lets the unit outlast the crowd until it has shown everything. Those that end themselves
      // are replaced further down.
      unit.unitLife->SetDeathImmune();
      return &unit;
    };
    // The lambdas below refer to this variable, so they follow it when a new unit takes the old
    // one's place.
    battle::Unit* unit = spawn();
    battle::Unit& ally = battle.Spawn(0, "ShieldKnight", {2500, -14000}, 20);
    SpawnTarget("ManaTower", {0, 5000});  // for artillery
    senses.Forget();
    battle.Run(1);
    // Gathers what the unit shows in its first second without foes. These sights may remain after
    // the fight, except those listed as carried, which count as permanent only if keeps names
    // them.
    std::set<std::string> always;
    for (const auto& [sight, at] : senses.lately.sights)
      if (sight.second == unit) always.insert(sight.first);
    for (const char* effect : c.carries) always.erase(effect);
    always.insert(c.keeps.begin(), c.keeps.end());
    // A sound of the fight must not be heard in peace, unless it is listed in keeps.
    for (const char* sound : c.sounds)
      EXPECT_TRUE(!senses.lately.Hears(name + " " + sound) || always.contains(sound))
          << name << ", in peace: " << sound;
    // The resting height, against which both the Sapper's flight and the return after the fight
    // are measured.
    const float high = BodyOf(*unit)->sinkTransform->position.y;
    // Half its life is taken, so that healers have something to do.
    ally.unitLife->TakeDamage(ally, ally.unitLife->currentLife() / 2);

    float highest = high;
    std::set<std::string> changed;
    const Impressions& lately = senses.lately;
    std::string missing;
    // Compares kinds rather than pointers, as the sight may belong to an earlier unit that has
    // since been replaced.
    const auto isOfKind = [&](const battle::Unit* one) { return one && lately.kinds.at(one) == name; };
    const auto note = [&](const Names& all, const auto& noticed) {
      for (const char* one : all) missing += noticed(one) ? "" : std::string(" ") + one;
    };
    // Asked every frame. It also keeps the fight going, by replacing a unit that died and by
    // sending a new crowd when fewer than 6 foes are active.
    const auto shownAll = [&] {
      if (!unit->Alive) unit = spawn();
      if (battle.context.unitTracker->activePlayerUnitCount[1] < 6) SendCrowd();
      highest = std::max(highest, BodyOf(*unit)->sinkTransform->position.y);
      // Starts the list anew each time. The Sapper must also have been at least 1.5 above its
      // resting height at some moment.
      missing = name == "Sapper" && highest < high + 1.5f ? " flight" : "";
      const auto sees = [&](const std::string& effect, bool onItself) {
        return std::ranges::any_of(lately.sights, [&](const auto& sight) {
          const auto& [what, on] = sight.first;
          // From a hand, a muzzle or a mouth.
          const bool fromHand = (what != "Beam" && !what.ends_with(" breath")) || sight.second.y > 0.7f;
          // Shots may be far away by now, but other effects have to be within 12 of the unit.
          const bool near = what.ends_with(" shot") || (sight.second - BodyOf(*unit)->place.position).Length() < 12;
          return what == effect && isOfKind(on) == onItself && fromHand && near;
        });
      };
      note(c.carries, [&](const char* effect) { return sees(effect, true); });
      note(c.leaves, [&](const char* effect) { return sees(effect, false); });
      note(c.clips, [&](const std::string& clip) {
        return std::ranges::any_of(lately.clips,
                                   [&](const auto& played) { return played.first == clip && isOfKind(played.second); });
      });
      note(c.sounds, [&](const char* sound) { return lately.Hears(name + " " + sound); });
      note(c.changes, [&](const char* number) {
        // Remembered once reached, because these numbers may rise and fall at different times of
        // the fight.
        if (BodyOf(*unit)->modelAnimator->Number(number) > 0.85f) changed.insert(number);
        return changed.contains(number);
      });
      return missing.empty();
    };
    RunUntil(shownAll, 90);
    EXPECT_EQ(missing, "") << name << "\n" << lately;

    // Counted while the unit is still there and before the field is cleared.
    const size_t balls = BodyOf(*unit)->object.FindAllBelow<FireElementalFireballVisualizer>().size();
    EXPECT_TRUE(balls > 1 || name != "FireElemental") << "one more with every eruption";

    // Removes the foes and the ally but leaves the unit itself, to see whether it comes to rest.
    Clear(unit);
    std::string left;
    const auto rests = [&] {
      left.clear();
      if (!unit->Alive) return true;
      // Heals at every call, so numbers that stand for lost life, such as those of the Hydra, can
      // go down again.
      unit->unitLife->HealDamagePercent(*unit, 1000, 1 << 30);
      const UnitVisualizer& body = *BodyOf(*unit);
      for (const char* number : c.changes)
        if (body.modelAnimator->Number(number) > 0.05f) left += std::string(" ") + number;
      // Allows 0.2 for movement at rest. Anything more means it is still in the air or in the
      // ground.
      if (std::abs(body.sinkTransform->position.y - high) > 0.2f) left += " its height";
      const std::string& clip = body.modelAnimator->State();
      if (clip != "Stand" && clip != "Walk" && !always.contains(clip)) left += " the clip " + clip;
      // Any sight still on this unit that was not there in peace is reported as left over.
      for (const auto& [sight, at] : senses.now.sights)
        if (sight.second == unit && !always.contains(sight.first)) left += " " + sight.first;
      return left.empty();
    };
    EXPECT_TRUE(RunUntil(rests, 10)) << name << " keeps" << left;
    // Forgets first, so the pieces asked for below can only come from the unit's death.
    senses.Forget();
    Clear();
    battle.Run(c.bursts.empty() ? 0 : 2);
    for (const char* piece : c.bursts) EXPECT_TRUE(senses.lately.Sees(piece)) << name << "\n" << senses.lately;
  }
  battle.Run(15);
  // After all cases and another 15 seconds the lane must hold no effect at all, which also finds
  // those that belong to no unit.
  EXPECT_FALSE(view->lane->FindBelow<art::effects::Effect>()) << senses.now;
}

// Also in a fast replay, with several steps to a frame.
TEST_F(Fight, BuildingsFlashWhenStruckNotAsTheyCrumble) {
  for (const char* name : {"AttackTower", "WallSegment"}) {
    battle::Unit& building = battle.Spawn(0, name, {0, 0});
    // Two extra steps come before each frame, so a change of life between two frames is made up of
    // several steps.
    const auto run = [&] {
      senses.Forget();
      for (int i = 0; i < 60; ++i, battle.Frame()) battle.Step(), battle.Step();
    };
    run();
    // Nobody has struck the building, yet its bar is below full: it loses life by itself, and that
    // loss must not flash.
    EXPECT_LT(*senses.now.BarOf(building), 1) << name;
    EXPECT_FALSE(senses.lately.Flashes(building)) << name;
    // A single point of damage must be enough to tell a blow from the loss over time.
    building.unitLife->TakeDamage(building, 1);
    run();
    EXPECT_TRUE(senses.lately.Flashes(building)) << name;
  }
}

TEST_F(Fight, ArmourHasABarOfItsOwn) {
  battle::Unit& knight = battle.Spawn(0, "ShieldKnight", {0, 0});
  battle.Run(1);
  // Counts the bars drawn for the first view. Others may be on the field, so only the difference
  // matters.
  const auto bars = [] { return CameraHealthBars::Now()->views[0].gauges->bars.size(); };
  const size_t before = bars();
  knight.unitLife->AddArmor(knight.unitLife->currentLife());
  battle.Run(0.1);
  EXPECT_EQ(bars(), before + 1);
}

TEST_F(Fight, ShotsFlyTheWayOfTheirKind) {
  // A limit of zero is a demand as well: the shot must then stay close to the straight line, or
  // stop at its target.
  const struct {
    const char* unit;
    float rises, sways, goesOn;  // above the straight line, beside it, and past the target
    bool explodes = false;       // which scorches the ground
    bool shakes = false;
  } cases[] = {{"Phantom", 0, 0.6f, 0},
               {"Archer", 1, 0, 0},
               {"Sniper", 0, 0, 0},
               {"Ballista", 0, 0, 2},
               {"TitanKiller", 0, 0, 0, false, true},
               {"Bombard", 2, 0, 0, true}};
  for (const auto& c : cases) {
    battle::Unit& shooter = battle.Spawn(0, c.unit, {0, -6000});
    battle::Unit& target = SpawnTarget("ShieldKnight", {0, 6000});
    shooter.unitMovement->SetImmobilized(shooter);
    battle.Run(2);
    // Forgotten after the shooter's arrival, so that neither a scorch nor a shake from before is
    // blamed on the shot.
    senses.Forget();
    battle.context.projectileFactory->SpawnProjectile(0, shooter, target, 15000, shooter.Position);
    std::vector<Vec3> way;
    // Notes the shot's place in each frame and is true once a shot that was seen has disappeared.
    const auto lands = [&] {
      const auto at = senses.now.Where(std::string(c.unit) + " shot");
      if (at) way.push_back(*at);
      return !at && !way.empty();
    };
    EXPECT_TRUE(RunUntil(lands, 5)) << c.unit;
    // Counts the places equal to the last one. Five such frames would show as a shot that stands
    // still before it goes.
    EXPECT_LT(std::ranges::count(way, way.back()), 5) << "a shot of the " << c.unit << " hangs in the air";
    float rose = 0, swayed = 0, wentOn = 0;
    for (const Vec3 at : way) {
      // Takes the point of the straight line at the same z. A shot from z -6 to 6 that is now at 0
      // is compared with the middle of the line.
      const Vec3 off = at - Mix(way.front(), way.back(), (at.z - way.front().z) / (way.back().z - way.front().z));
      // The target at 6000 stands at z 6, so anything beyond that is how far the shot went on.
      rose = std::max(rose, off.y), swayed = std::max(swayed, std::abs(off.x)), wentOn = std::max(wentOn, at.z - 6);
    }
    // Swaying may lift a shot too: the Phantom's may rise up to 0.5 + 0.6 = 1.1 without failing.
    EXPECT_TRUE(c.rises > 0 ? rose > c.rises : rose < 0.5f + c.sways) << c.unit << " rose by " << rose;
    // A sway is accepted in either direction, upwards or sideways, as long as the larger of the
    // two exceeds the limit.
    EXPECT_TRUE(c.sways > 0 ? std::max(rose, swayed) > c.sways : swayed < 0.1f) << c.unit << " swayed by " << swayed;
    EXPECT_TRUE(c.goesOn > 0 ? wentOn > c.goesOn : wentOn < 0.5f) << c.unit << " went on by " << wentOn;
    EXPECT_EQ(senses.lately.Sees("Scorch"), c.explodes) << c.unit;
    EXPECT_EQ(senses.lately.shakes, c.shakes) << c.unit;
    Clear();
  }
}

TEST_F(Fight, ARamRaisesDustUntilItsImpact) {
  const battle::Unit& ram = battle.Spawn(0, "RageRam", {0, -12000});
  SpawnTarget("HarbingerObelisk", {0, 8000});
  std::map<std::string, int> dusty;  // frames of each part of its move
  // An effect that has ended may still be there for a while, but raises nothing any more.
  const auto raises = [](const Ref<art::effects::Effect>& one) { return one->object.name == "Dust" && !one->Ended(); };
  // Counts for each part of the move the frames with live dust, and ends the run when the impact
  // appears.
  const auto strikes = [&] {
    for (const char* clip : {"Scrape", "Charge"})
      if (senses.now.Plays(ram, clip))
        dusty[clip] += std::ranges::any_of(BodyOf(ram)->object.FindAllBelow<art::effects::Effect>(), raises);
    return senses.now.Sees("Impact");
  };
  EXPECT_TRUE(RunUntil(strikes, 20));
  // More than 8 frames each, so that a short puff at the start of a part does not pass for a
  // trail.
  EXPECT_GT(dusty["Scrape"], 8);
  EXPECT_GT(dusty["Charge"], 8);
}

TEST_F(Fight, NothingIsLeftOfWhatExplodes) {
  for (const char* name : {"Sapper", "Landmine"}) {
    // A Ref, because the visual may be destroyed with the explosion.
    const Ref<UnitVisualizer> visual = BodyOf(battle.Spawn(0, name, {0, 0}));
    battle.Run(1);
    // The foe comes a second later, when the arrival of the exploding unit no longer matters.
    battle.Spawn(1, "ShieldKnight", {0, 4000});
    EXPECT_TRUE(RunUntil([&] { return senses.now.Sees("Explosion"); }, 15)) << name;
    battle.Run(0.1);
    // Shortly after the blast the body has to be gone or at least hidden, as nothing should fall
    // over or lie there.
    EXPECT_FALSE(visual && visual->teamRenderer->shown) << name;
    Clear();
    // Lets the explosion end, so that the next unit's is not confused with it.
    battle.Run(2);
    senses.Forget();
  }
}

// The bow or arm is heard as the shot leaves, and the impact only where it lands.
TEST_F(Fight, AShotLeavesOnceAndLandsOnce) {
  const struct {
    std::string unit;
    bool showsShot;  // lying on its bow or arm
  } shooters[] = {{"Archer", false},     {"AttackTower", true}, {"Ballista", true},  {"Bombard", false},
                  {"Gyrocopter", false}, {"Mortar", false},     {"Trebuchet", true}, {"WindElemental", false}};
  for (const auto& [name, showsShot] : shooters) {
    SCOPED_TRACE(name);
    battle::Unit& unit = battle.Spawn(0, name, {0, -6000}, 20);
    // The target has to outlast three shots, some of them from heavy weapons.
    SpawnTarget("HarbingerObelisk", {0, 5000}).unitLife->SetDamageImmune();
    const Figure& body = *BodyOf(unit)->teamRenderer;
    // The loose piece is drawn only if it has a length. When it is scaled to nothing, both of its
    // points fall together.
    const auto isLoaded = [&] { return body.PointOn(Role::Loose, {0, 1, 0}) != body.PointOn(Role::Loose, {}); };
    // Two shots at normal speed show that the weapon is loaded again, and the third changes speed
    // while it is being drawn.
    for (const bool hastens : {false, false, true}) {
      senses.Forget();
      EXPECT_TRUE(RunUntil([&] { return unit.unitAttack->PhaseOf(0) == battle::AttackPhase::StartingAttack; }, 12));
      // The attack has only started, so the sound of the release would be too early.
      EXPECT_FALSE(senses.lately.Hears(name + " attack"));
      EXPECT_TRUE(isLoaded());
      senses.Forget();
      // Runs for half the time until the damage, which is in milliseconds: 800 gives 800 / 2000 =
      // 0.4 seconds. Only then does the speed change, so sound and shot must keep together in the
      // middle of an attack.
      if (hastens) battle.Run(unit.numbers.attack.untilDamage / 2000.0), battle::ChangeAttackSpeed(unit, 600);
      EXPECT_TRUE(RunUntil([&] { return senses.lately.Hears(name + " attack"); }, 3));
      // The shot must be visible in the very frame in which its sound is first noticed, and no
      // impact may have been heard yet.
      EXPECT_TRUE(senses.now.Sees(name + " shot"));
      EXPECT_FALSE(senses.lately.Hears(name + " hit"));
      battle.Run(0.05);
      // A bow or arm that shows its shot must be empty now. For the others the piece is no shot
      // and has to stay.
      EXPECT_EQ(isLoaded(), !showsShot);
      EXPECT_TRUE(RunUntil([&] { return senses.lately.Hears(name + " hit"); }, 3));
    }
    Clear();
  }
}

TEST_F(Fight, ATroopShootsWithOneVoice) {
  Preferences store("");
  Session session(stage.engine, store, "");  // knows how many belong to a troop
  // The battle owns the ruleset, so the shared pointer gets a deleter that does nothing. Otherwise
  // it would be destroyed twice.
  session.battleRuleset = std::shared_ptr<const BattleRuleset>(battle.context.ruleset, [](const BattleRuleset*) {});
  for (const CardRule& card : battle.context.ruleset->Cards)
    if (card.Stats.Or("spawnCount", 0, 1) > 1) {
      // The way back from a unit to its card must find the card that spawns the whole troop, as
      // the number of its members is read from there.
      EXPECT_EQ(AudioManager::GetCardIdFromUnitId(card.SpawnsUnit), card.CardId) << "or each of them sounds";
    }
  SpawnTarget("ShieldKnight", {0, 3000});
  // Takes the size of the troop from the ruleset, so the test follows when the card changes.
  const int archers = battle.context.ruleset->GetCardRule(AudioManager::GetCardIdFromUnitId(UnitId::Archer))
                          ->Stats.Or("spawnCount", 0, 1);
  for (int i = 0; i < archers; ++i) battle.Spawn(0, "Archer", {i * 1000 - 1500, -3000});
  int shots = 0, voices = 0;
  // Counts sounds as they begin, since lately only tells that a name was heard, not how often.
  const Subscription hearing = stage.engine.Use<Sounds>().began.Subscribe(
      [&](const Sounds::Heard& sound) { voices += sound.name.starts_with("Archer attack"); });
  battle.Run(6);
  // Each pair of clip and unit appears once, so this counts the archers that have shot and not
  // their arrows.
  for (const auto& clip : senses.lately.clips) shots += clip.first == "Shoot";
  EXPECT_EQ(shots, archers);
  // Between 3 and 6 sounds in 6 seconds fit several volleys, but not one sound per archer and
  // arrow.
  EXPECT_GT(voices, 2);
  EXPECT_LT(voices, 7) << "one for each volley";
}

TEST_F(Fight, SoulsFlyToTheirObelisk) {
  const battle::Unit& obelisk = battle.Spawn(0, "HarbingerObelisk", {0, 0});
  battle::Unit& victim = SpawnTarget("ShieldKnight", {0, 6000});
  battle.Run(1);
  battle.Kill(victim);
  std::vector<float> way;
  // Ends when a soul that was seen is gone. It belongs to no unit, hence the null pointer in the
  // key.
  const auto flies = [&] {
    const auto soul = senses.now.sights.find({"Soul", nullptr});
    if (soul == senses.now.sights.end()) return !way.empty();
    way.push_back((soul->second - ToVector3(obelisk.Position)).Length());
    return false;
  };
  ASSERT_TRUE(RunUntil(flies, 10)) << senses.lately;
  // The soul must start near its victim, which stood about 6 away, and be close to the obelisk
  // when last seen.
  EXPECT_GT(way.front(), 5);
  EXPECT_LT(way.back(), 4);  // at its stone
}

// From the first hit until the target is out of reach.
TEST_F(Fight, BeamsHoldTheirTarget) {
  const struct {
    std::string unit;
    int far;           // where it is still the target
    const char* clip;  // lasts as long as the beam
  } cases[] = {{"OrbOfEyes", 18000, nullptr}, {"ManaCannon", 10000, "Beam"}};
  for (const auto& [name, far, clip] : cases) {
    SCOPED_TRACE(name);
    const battle::Unit& unit = battle.Spawn(0, name, {0, -4000});
    battle::Unit& target = SpawnTarget("ShieldKnight", {0, 1000});
    // The beam, its sound and, where there is one, its clip must be there together at the same
    // moment.
    const auto holds = [&] {
      return senses.now.Sees("Beam", &unit) && senses.now.Hears(name + " beamAudioClip") &&
             (!clip || senses.now.Plays(unit, clip));
    };
    // Counting starts before the first hit, so the single beginning expected later includes it. A
    // loop started again with every hit would count more.
    int begins = 0;
    const Subscription hearing = stage.engine.Use<Sounds>().began.Subscribe(
        [&](const Sounds::Heard& sound) { begins += sound.name == name + " beamAudioClip"; });
    // A full life is 1000 here, so anything less means the beam has struck.
    EXPECT_TRUE(RunUntil([&] { return target.unitLife->currentLifeFraction() < 1000; }, 10));
    for (int i = 0; i < 90; ++i, battle.Frame()) ASSERT_TRUE(holds()) << i << "\n" << senses.now;
    EXPECT_EQ(begins, 1);
    // Moves the target at once, without a walk. It is out of reach but alive, so the beam must end
    // because of the distance.
    target.Position.Y = far;
    battle.Run(1);
    EXPECT_FALSE(senses.now.Sees("Beam", &unit) || senses.now.Hears(name + " beamAudioClip")) << senses.now;
    Clear();
  }
}

TEST_F(Fight, AHealerKeepsItsPoseFromOneHealingToTheNextAndThenWaits) {
  const battle::Unit& healer = battle.Spawn(0, "Healer", {0, -34000});
  battle::Unit& ally = battle.Spawn(0, "ShieldKnight", {0, -21000}, 20);
  ally.unitMovement->SetImmobilized(ally);
  battle.Run(1);
  // Three quarters of its life are lost, so that one healing is not enough and the pose between
  // several can be watched.
  ally.unitLife->TakeDamage(ally, ally.unitLife->currentLife() * 3 / 4);
  ASSERT_TRUE(RunUntil([&] { return senses.now.Sees("Beam", &healer); }, 10));
  // Every one of 300 frames is checked, because a single frame without pose or beam would show as
  // a flicker.
  for (int i = 0; i < 300; ++i, battle.Frame())
    ASSERT_TRUE(senses.now.Plays(healer, "Heal") && senses.now.Sees("Beam", &healer)) << i << senses.now;
  ally.unitLife->HealToMaxHealth(ally);
  battle.Run(3);
  // Also checked frame by frame: with nobody to heal, it must not start the healing pose again.
  for (int i = 0; i < 60; ++i, battle.Frame()) ASSERT_TRUE(senses.now.Plays(healer, "Stand")) << i << senses.now;
}

// Both players' lands around the lane.
class KingdomFight : public Fight {
 protected:
  // Does nothing itself, but holds the trackers of both lands, through which the buildings find
  // their kingdoms.
  struct Coordinator final : IGameCoordinator {
    void StartBattle() override {}
    void KingdomsLoaded() override {}
    void LeaveBattle() override {}
  } lands;
  // Counts the warnings that a castle is being damaged.
  struct Screen final : Component, IGameplayUI {
    int alarms = 0;
    void CastleDamaged(int) override { ++alarms; }
  };

  void SetUp() override {
    Fight::SetUp();
    for (int player = 0; player < 2; ++player) {
      Object& land = stage.engine.scenes.Open("Land");
      land.Make([](Site at) { BuildKingdom(at, art::Necropolis); });
      lands.kingdomAssetTrackers[size_t(player)] = land.FindBelow<IKingdomAssetTracker>();
      lands.kingdomAssetTrackers[size_t(player)]->Initialize(player);
      // These buildings were in the battle before their lands existed, so each gets its visual
      // here. They also lose their immunity, or the test could not hurt them.
      for (battle::Unit* building : battle.context.unitTracker->activePlayerUnits[player]) {
        building->unitVisualizer = view->unitVisualizerFactory->CreateVisualizer(0, *building, player);
        building->unitLife->RemoveDamageImmune();
      }
    }
  }
};

TEST_F(KingdomFight, BuildingsFightAndFall) {
  Screen& screen = *stage.scene.AddComponent<Screen>();
  for (const int player : {0, 1}) {
    // A copy, since buildings leave the active list when they fall, while the castle still has to
    // be found after the tower.
    const std::vector<battle::Unit*> buildings = battle.context.unitTracker->activePlayerUnits[player];
    // The tower comes first, because the fall of the castle takes the rest of the kingdom with it.
    for (const char* name : {"KingdomTower", "KingdomCastle"}) {
      const bool castle = name == std::string("KingdomCastle");
      SCOPED_TRACE(std::string(name) + " of player " + std::to_string(player));
      battle::Unit& building = **std::ranges::find_if(
          buildings, [&](const battle::Unit* one) { return one->unitStats().lifeStat->isCastle == castle; });
      // The foe stands 9000 in front, towards the middle of the lane: added for player 0 and
      // subtracted for player 1.
      battle::Unit& foe =
          battle.Spawn(1 - player, "ShieldKnight", building.Position + Vector2Fixed(0, player ? -9000 : 9000), 20);
      foe.unitMovement->SetImmobilized(foe);
      senses.Forget();
      // True while the shot is within 2 of the foe, with height left aside.
      const auto shot = [&] {
        const auto at = senses.now.Where(name + std::string(" shot"));
        return at && (Vec3{at->x, 0, at->z} - ToVector3(foe.Position)).Length() < 2;
      };
      EXPECT_TRUE(RunUntil([&] { return senses.lately.Hears(name + std::string(" attack")); }, 10)) << senses.lately;
      ASSERT_TRUE(senses.now.Sees(name + std::string(" shot"))) << "is heard as the shot leaves\n" << senses.lately;
      EXPECT_GT(senses.now.Where(name + std::string(" shot"))->y, 2) << "starts on the wall";
      EXPECT_TRUE(RunUntil(shot, 5)) << senses.lately;
      EXPECT_TRUE(!castle || senses.lately.Plays(building, "Shoot")) << senses.lately;
      battle.Run(0.5);
      EXPECT_TRUE(senses.lately.Hears(name + std::string(" hit"))) << senses.lately;
      battle.Kill(foe);

      const int alarms = screen.alarms;
      const float full = *senses.now.BarOf(building);
      // Two thirds are taken, so a third remains: the bar must be below 0.4 of its former length,
      // and the map show about 0.33.
      building.unitLife->TakeDamage(building, building.unitLife->currentLife() * 2 / 3);
      battle.Run(0.2);
      EXPECT_LT(*senses.now.BarOf(building), full * 0.4f);
      // Only damage to the castle may raise the alarm. For a tower the count has to stay as it
      // was.
      EXPECT_EQ(screen.alarms > alarms, castle);
      const auto& dots = KingdomMinimapVisualizer::Of(player)->healthFractions;
      // Dot 0 is the castle and the other two are the towers. The lower of these is taken, so it
      // does not matter which tower was hurt.
      const auto onMap = [&] { return castle ? dots[0]->fill : std::min(dots[1]->fill, dots[2]->fill); };
      EXPECT_NEAR(onMap(), 0.33f, 0.02f);
      EXPECT_TRUE(std::ranges::any_of(senses.now.sights, [&](const auto& sight) {
        return sight.first.second == &building && sight.first.first.ends_with(" damaged");
      })) << senses.now;

      senses.Forget();
      battle.Kill(building);
      battle.Run(0.2);
      // The field is seen by player 0, so only that player's castle falls as "Own castle".
      EXPECT_TRUE(senses.lately.Sees(castle ? player ? "Castle falls" : "Own castle falls" : "Tower falls"))
          << senses.lately;
      EXPECT_TRUE(senses.lately.Sees("Brick"));
      EXPECT_TRUE(senses.lately.Hears(name + std::string(" break")) && senses.lately.shakes) << senses.lately;
      // A fallen building has no bar at all, rather than an empty one.
      EXPECT_FALSE(senses.now.BarOf(building));
      EXPECT_EQ(onMap(), 0);
    }
    battle.Run(4);
    const KingdomAssetTracker& land = *KingdomAssetTracker::Of(player);  // the second tower falls with the castle
    for (const Ref<KingdomTowerVisualizer>& tower : {land.frontTower, land.backTower})
      EXPECT_EQ(tower->body->model->name, "Necropolis tower fallen");
  }
}

}  // namespace
