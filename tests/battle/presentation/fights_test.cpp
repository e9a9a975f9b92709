// What a player sees and hears of units that fight.
#include "art/shots/flight.h"
#include "battle/presentation/battle_view.h"
#include "battle/simulation/units/unit_movement.h"
#include "tests/battle/presentation/senses.h"
#include "tests/battle/presentation/unit_stage.h"
#include "tests/engine/stage.h"

namespace {

using art::effects::Burst;

class Fight : public testing::Test {
 protected:
  Stage stage;
  const bool hears = stage.engine.Use<Sounds>().OpenMuted();
  const Ref<AudioManager> audio = stage.scene.AddComponent<AudioManager>();
  const Ref<BattleView> view = stage.scene.Make(BuildBattleView);
  UnitStage battle{stage.engine};
  Senses& senses = stage.engine.Use<Senses>();
  void SetUp() override { view->Attach(battle.context), view->LookFrom(0); }
  void TearDown() override { EXPECT_EQ(stage.errors, std::vector<std::string>()); }

  battle::Unit& SpawnTarget(std::string_view name, battle::Vector2Fixed at) {
    battle::Unit& target = battle.Spawn(1, name, at, 20);
    target.unitMovement->SetImmobilized(target);
    return target;
  }
  void Clear(const battle::Unit* except = nullptr) {
    for (int i = 0; i < 3; ++i, battle.Run(0.1))
      for (const auto& units : battle.context.unitTracker->activePlayerUnits)
        for (battle::Unit* unit : std::vector(units))
          if (unit != except && !UnitId::NameOf(unit->unitStats().unitId).starts_with("Kingdom")) battle.Kill(*unit);
  }
  static Ref<UnitVisualizer> BodyOf(const battle::Unit& unit) {
    return Ref(static_cast<UnitVisualizer&>(*unit.unitVisualizer));
  }
  static battle::Vector2Fixed Ahead(int right, int ahead) { return {right, ahead}; }
  void SendCrowd() {
    for (int i = 0; i < 6; ++i) battle.Spawn(1, i % 2 ? "Swordsman" : "Archer", {i * 1500 - 4000, 3000}, 8);
    battle.Spawn(1, "OrcThrasher", {0, 6000}, 8), battle.Spawn(1, "Dragonling", {2000, 6000}, 8);
  }
  bool RunUntil(const std::function<bool()>& condition, double seconds) {
    for (double left = seconds; left > 0 && !condition(); left -= 1.0 / 30) battle.Frame(1.0 / 30);
    return condition();
  }
};

// Whatever a unit is: it arrives, walks, strikes or shoots, hurts, and dies, and the player sees and hears it.
TEST_F(Fight, EveryUnitIsSeenAndHeard) {
  const std::string none;
  const std::map<std::string, std::string> exceptions{
      {"AntiAirBuilding", "attack shot"},            // fires the gyrocopter's missiles, and is only heard as they leave
      {"Bramble", "fall"},                           // withers
      {"Corrupted", "end"},                          // rises again
      {"Harbinger", "attack hit clip burst shake"},  // drains the souls around it
      {"Healer", "attack hit clip wound burst"},
      {"ManaCannon", "burst"},      // has a beam
      {"ManaTroll", "burst"},       // its shock runs along the ground
      {"MonkeyKing", "hit burst"},  // has a sound and an effect for each of its moves
      {"OrbOfEyes", "burst"},       // has beams
      {"Phantom", "shot burst"},    // throws only from a distance
      {"RageRam", "burst"},         // its impact is larger
      {"Sapper", "burst"},          // explodes
      {"Trebuchet", "wound"},       // prefers towers, which can't be hurt here
      {"TitanKiller", "shot"},      // throws its axe at titans only
      {"Werewolf", "burst"}};       // against titans only
  for (const std::string_view kind : UnitId::Names().subspan(1)) {
    const std::string name(kind);
    if (name.starts_with("Kingdom")) continue;
    std::string missing;
    const std::string& exception = exceptions.contains(name) ? exceptions.at(name) : none;
    const auto expect = [&](const char* what, bool noticed) {
      if (!noticed && exception.find(what) == exception.npos) missing += std::string(" ") + what;
    };
    const Impressions& lately = senses.lately;

    senses.Forget();
    battle::Unit& unit = battle.Spawn(0, name, {0, -6000}, 3);
    const Ref<UnitVisualizer> visual = BodyOf(unit);
    battle.Frame();
    const float high = visual->sinkTransform->position.y;
    battle.Run(0.7);
    const float fallen = high - visual->sinkTransform->position.y;  // buildings rise
    expect("arrival",
           visual->arrival == UnitVisualizer::Arrival::IsThere || (IsBuilding(unit) ? fallen < 0 : fallen > 0));
    expect("greeting", lately.Hears(name + " spawn"));
    expect("thud", !IsTitan(unit) || lately.shakes);
    const Vec3 start = visual->place.position;
    const auto walks = [&] {
      const Vec3 way = visual->place.position - start;
      return way.Length() > 1 && Dot(way, visual->place.Ahead()) > 0.5f && !senses.now.Plays(unit, "Stand");
    };
    expect("walk", unit.numbers.movementSpeed < 1 || RunUntil(walks, 8));

    senses.Forget();
    if (unit.unitStats().attackStat) {
      const std::array targets{&SpawnTarget("ShieldKnight", unit.Position + Ahead(-1500, 5000)),
                               &SpawnTarget("Dragonling", unit.Position + Ahead(0, 5000)),
                               &SpawnTarget("HarbingerObelisk", unit.Position + Ahead(1500, 5000)),
                               &SpawnTarget("HarbingerObelisk", unit.Position + Ahead(0, 16000))};  // for artillery
      const auto isHit = [&](const battle::Unit* target) {
        return lately.Flashes(*target) && lately.BarOf(*target) < 1;
      };
      const auto reached = [&](const battle::Unit* target) {
        const auto shot = senses.now.Where(name + " shot");
        return shot && (Vec3{shot->x, 0, shot->z} - ToVector3(target->Position)).Length() < 2.5f;
      };
      const auto strikes = [&](const auto& clip) {
        return clip.second == &unit && clip.first != "Stand" && clip.first != "Walk";
      };
      const bool shoots = unit.unitStats().projectileStat;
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
      expect("calm", RunUntil([&] { return std::ranges::none_of(targets, flashes); }, 3));
    }

    if (unit.Alive) senses.Forget(), battle.Kill(unit);  // some are gone by their first strike
    battle.Run(0.5);
    expect("cry", lately.Hears(name + " death"));
    expect("fall", std::ranges::any_of(lately.clips, [](const auto& clip) { return clip.first == "Fall"; }));
    const float lay = visual ? visual->sinkTransform->position.y : 0;
    bool gone = !visual;
    const auto vanishes = [&] {
      if (!visual) return true;
      const bool sinks = lay - visual->sinkTransform->position.y > 1, flies = std::abs(visual->place.position.x) > 20;
      gone = sinks || flies || !visual->teamRenderer->shown || visual->teamRenderer->material.dissolve > 0.9f;
      return false;
    };
    expect("end", RunUntil(vanishes, 8) && gone);
    expect("crash", !IsTitan(unit) || lately.shakes);
    EXPECT_EQ(missing, "") << name << "\n" << lately;
    Clear();
  }
}

// What only some units do. Each fights a mixed crowd with a wounded ally beside it, until it has shown everything; a
// moment after the fight, none of it is left.
TEST_F(Fight, SpecialMovesAreSeenAndHeardAndEnd) {
  using Names = std::vector<const char*>;
  const struct {
    const char* unit;
    Names carries, leaves, clips, sounds;
    Names keeps = {};  // after the fight
  } cases[] = {
      {"AntiAirBuilding", {}, {"Gyrocopter shot"}, {"Shoot", "Close"}, {"openAudio", "closeAudio"}},
      {"Armadillo", {}, {}, {"Roll", "Bump"}, {"rollClip"}},
      {"CorruptedPool", {}, {"Rises"}, {"Spawn"}, {"onWarriorSpawnAudioClips"}},
      {"FireElemental", {"Fireball"}, {"FireElemental shot", "Eruption"}, {"Lob", "Erupt"}, {"powerUpClip"}},
      {"Gorgon", {}, {}, {"Slash", "Gaze"}, {"stoneSpellClip"}},
      {"Harbinger", {"SoulDrainRadius"}, {"Soul"}, {}, {"hit"}, {}},
      {"HarbingerObelisk", {"Ray", "Shine"}, {"Soul"}, {}, {"rotateAudioClip", "hit"}, {"Shine", "Dust"}},
      {"Healer", {"Beam", "Heal glow"}, {"Healed"}, {"Heal"}, {"attack", "hit"}},
      {"Huntress", {"Whirl"}, {"Huntress shot"}, {"Hurl", "Spin"}, {"spinAttackClips"}},
      {"Hydra", {"Frost breath", "Fire breath", "Impact"}, {"Hydra shot"}, {"Frost", "Spit", "Fire"}, {}},
      {"Landmine", {}, {"Explosion"}, {"Triggered"}, {"triggeredAudioClip"}},
      {"ManaCannon", {"Beam", "Sparks"}, {}, {"Beam"}, {"beamAudioClip"}},
      {"ManaTroll", {"Mana storm"}, {"Shock", "Mana wave", "Mana patch"}, {"Punch", "Storm"}, {}},
      {"Martyr", {}, {"Bell", "Spears", "Heal wave", "Blow wave"}, {"Toll"}, {"attack"}},
      {"MonkeyKing",
       {"Cloud", "Slash", "Whirl", "Beam"},
       {"Heal wave", "Blow wave", "Pull wave"},
       {"Taunt", "Heal", "Long staff", "Push", "Spin"},
       {"tauntClips", "healClip", "lineAttackClip", "pushAttackClip", "spinAttackClip"}},
      {"Mortar", {}, {"Mortar shot"}, {"Set up", "Shoot"}, {}},
      {"OrbOfEyes", {"Beam", "Eye pops"}, {}, {"Beam", "Eye pops"}, {"beamAudioClip", "eyePopAudioClip"}},
      {"OrcBerserker", {"Hand", "Berserk"}, {}, {"Leap", "Rage hew"}, {"berserkClip"}},
      {"Phantom", {}, {"Phantom shot", "Blow wave"}, {"Hurl", "Swing"}, {}},
      {"RageRam", {"Dust"}, {"Impact"}, {"Scrape", "Charge"}, {}},
      {"Sapper",
       {"Fuse", "Rocket", "Wild rocket"},
       {"Explosion"},
       {"Light"},
       {"fuseAudioClip", "launchAudioClips", "wildLaunchAudioClips", "explosionAudioClips"}},
      {"Sniper", {"Beam"}, {"Sniper shot"}, {"Aim"}, {}},
      {"Tentacle", {}, {"Broken ground", "Cracks", "Blow wave"}, {"Rise", "Lash"}, {}},
      {"TitanKiller", {}, {"TitanKiller shot"}, {"Hurl", "Forge"}, {}},
      {"Trebuchet", {}, {"Trebuchet shot"}, {"Hurl"}, {"retractClip"}},
      {"Valkyrie", {"ValkyrieBuff"}, {"Blow wave"}, {"Land", "TakeOff", "Swoop"}, {}},
      {"Warlock", {}, {"FireElemental shot", "Eruption", "Spirit wave"}, {"Call", "Push"}, {"summonLaunchAudioClips"}},
      {"WindElemental", {"Whirl"}, {"Pull wave"}, {"Pull in", "Whirl"}, {}},
  };
  for (const auto& c : cases) {
    const std::string name = c.unit;
    const auto spawn = [&] {
      battle::Unit& unit = battle.Spawn(0, name, {0, -3000}, 3);
      unit.unitLife->SetDeathImmune();
      return &unit;
    };
    battle::Unit* unit = spawn();
    battle::Unit& ally = battle.Spawn(0, "ShieldKnight", {2500, -4000}, 20);
    senses.Forget();
    battle.Run(1);
    std::set<std::string> always(c.keeps.begin(), c.keeps.end());
    for (const auto& [sight, at] : senses.lately.sights)
      if (sight.second == unit) always.insert(sight.first);
    ally.unitLife->TakeDamage(ally, ally.unitLife->currentLife() / 2);

    const Impressions& lately = senses.lately;
    std::string missing;
    const auto isOfKind = [&](const battle::Unit* one) {
      return one && UnitId::NameOf(one->unitStats().unitId) == name;
    };
    const auto note = [&](const Names& all, const auto& noticed) {
      for (const char* one : all) missing += noticed(one) ? "" : std::string(" ") + one;
    };
    const auto shownAll = [&] {
      if (!unit->Alive) unit = spawn();
      if (battle.context.unitTracker->activePlayerUnitCount[1] < 6) SendCrowd();
      missing.clear();
      note(c.carries, [&](const std::string& effect) {
        return std::ranges::any_of(lately.sights, [&](const auto& sight) {
          return sight.first.first == effect && isOfKind(sight.first.second);
        });
      });
      note(c.leaves, [&](const char* effect) { return lately.sights.contains({effect, nullptr}); });
      note(c.clips, [&](const std::string& clip) {
        return std::ranges::any_of(lately.clips,
                                   [&](const auto& played) { return played.first == clip && isOfKind(played.second); });
      });
      note(c.sounds, [&](const char* sound) { return lately.Hears(name + " " + sound); });
      return missing.empty();
    };
    RunUntil(shownAll, 90);
    EXPECT_EQ(missing, "") << name << "\n" << lately;

    Clear(unit);
    std::string left;
    const auto rests = [&] {
      left.clear();
      for (const auto& [sight, at] : senses.now.sights)
        if (sight.second == unit && !always.contains(sight.first)) left += " " + sight.first;
      return left.empty();
    };
    EXPECT_TRUE(RunUntil(rests, 10)) << name << " keeps" << left;
    Clear();
  }
}

TEST_F(Fight, BeamsLetGoOfWhatIsOutOfReach) {
  const std::pair<std::string, int> cases[] = {{"OrbOfEyes", 18000}, {"ManaCannon", 10000}};  // still their target
  for (const auto& [name, far] : cases) {
    SCOPED_TRACE(name);
    const battle::Unit& unit = battle.Spawn(0, name, {0, -4000});
    battle::Unit& target = SpawnTarget("ShieldKnight", {0, 1000});
    const auto holds = [&] { return senses.now.Sees("Beam", &unit) && senses.now.Hears(name + " beamAudioClip"); };
    EXPECT_TRUE(RunUntil(holds, 10));
    battle.Run(1);
    EXPECT_TRUE(holds());
    target.Position.Y = far;
    battle.Run(1);
    EXPECT_FALSE(senses.now.Sees("Beam", &unit) || senses.now.Hears(name + " beamAudioClip")) << senses.now;
    Clear();
  }
}

}  // namespace
