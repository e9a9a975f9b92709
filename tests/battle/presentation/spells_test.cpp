// Spells, states and runes as a player sees and hears them.
#include "art/effects/spells.h"

#include "app/sound/audio_manager.h"
#include "art/sounds/sounds.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/context/extensions.h"
#include "battle/simulation/units/unit_movement.h"
#include "battle/spells/runes.h"
#include "catalogue/cards.h"
#include "catalogue/runes.h"
#include "tests/battle/presentation/watched_battle.h"

namespace {

using art::effects::Spell;

// A watched battle without towers, seen from player 0's seat. Tests cast cards or spawn units, let
// time pass with Run, and then ask senses what is perceived now or has been perceived lately, that
// is, since the last Forget. Clear empties the field between the cases of a loop.
class SeenSpells : public WatchedBattle {
 protected:
  static constexpr float Step = 0.05f;  // one of the simulation for each frame

  void SetUp() override {
    battle.teamMaterialIndex = {1, 0};  // player 0 sits here
    WatchedBattle::SetUp();
    // Units returns a copy, so unsummoning may change the tracker's lists while this loop runs.
    for (battle::Unit* unit : Units())
      if (unit->unitStats().lifeStat->isTower) unit->HandleUnsummon();  // it would join in
  }

  void Run(double seconds) {
    // Run(0.35) gives seven frames. The tolerance keeps a tiny remainder from the subtraction from
    // adding another one.
    for (double left = seconds; left > 1e-6; left -= Step) battle.Frame(Step);
  }
  void Cast(const CardRule& card, int player) {
    // The card is aimed at the middle of the field, which is why the tests place their units
    // around {0, 0}.
    battle.context.cardFactory->AddCard(player, card, 0).Play(battle.context, {0, 0});
  }
  std::vector<battle::Unit*> Units() const {
    std::vector<battle::Unit*> all;
    for (const auto& units : battle.context.unitTracker->activePlayerUnits)
      all.insert(all.end(), units.begin(), units.end());
    return all;
  }
  // Castles stay, because the battle goes on. The pause lets the pictures of the unsummoned units
  // fade, and Forget comes last so that this fading is not taken for a part of the next case.
  void Clear() {
    for (battle::Unit* unit : Units())
      if (!unit->unitStats().lifeStat->isCastle) unit->HandleUnsummon();
    Run(1.5);
    senses.Forget();
  }

  // How far the camera is displaced at this moment. It has to be sampled after each frame to find
  // the peak of a shake.
  float Shaking() const { return TolvarkCameraControl::Seeing()->theCamera->jolt.Length(); }

  // Whether the unit shows a state, or that a spell has just reached it.
  static bool IsMarked(const battle::Unit& unit, const Impressions& seen) {
    // Built once and shared by later calls. State 0 is left out. A spell counts as a mark under
    // its own name, because it shows a sight of that name on the units it reaches.
    static const std::set<std::string_view> marks = [] {
      std::set<std::string_view> names;
      for (int state = 1; state < int(UnitEffectId::Count); ++state) names.insert(NameOf(UnitEffectId(state)));
      for (const Spell spell : art::effects::AllSpells()) names.insert(CardId::NameOf(spell));
      return names;
    }();
    // The key of a sight is a pair of its name and its unit, so a spell's picture on the ground
    // does not mark anybody.
    return std::ranges::any_of(
        seen.sights, [&](const auto& one) { return one.first.second == &unit && marks.contains(one.first.first); });
  }
};

constexpr Spell Heavy[] = {Spell::Fireball, Spell::FireStorm, Spell::Boulder, Spell::Gorgonzola};  // shake the ground
// What belongs to a spell besides its area and its marks.
constexpr struct {
  Spell spell;
  const char* sight;
} Details[] = {{Spell::ChainLightning, "Lightning"},    {Spell::FireStorm, "Embers"}, {Spell::Boulder, "Boulder burst"},
               {Spell::HoldTheLine, "HoldTheLine end"}, {Spell::Grow, "Grow end"},    {Spell::Blizzard, "Frost"}};

// A spell is seen and heard from the moment it is cast, on the area that it was aimed at. It strikes when the picture
// says so, marks the units that it reaches and no others, and leaves nothing behind.
TEST_F(SeenSpells, SpellsBeginStrikeAndEndInSightAndSound) {
  // Seconds after which the loop below gives up on a spell whose picture or sound does not end.
  constexpr float Longest = 15;
  for (const Spell spell : art::effects::AllSpells()) {
    if (spell == Spell::Reinforce) continue;  // has a building instead of an area
    const CardRule& card = *battle.context.ruleset->GetCardRule(spell);
    // The rules count in thousandths: a radius of 2500 becomes 2.5, which can be compared with
    // sizes in the scene.
    const auto value = [&](const char* key) { return float(card.Stats.Or(key, 0, 0)) / 1000; };
    const std::string name(CardId::NameOf(spell));
    SCOPED_TRACE(name);
    // The caster alternates with the number of the spell, so both players are covered. The targets
    // are the caster's foes if the spell can hit enemies, otherwise its own units. An odd spell
    // against enemies is cast by player 1 at units of player 0.
    const int owner = spell % 2, side = value("canTargetEnemies") > 0 ? 1 - owner : owner;
    // Such spells bring units instead of striking, so none of the three targets may show a mark.
    const bool summons = card.SpawnsUnit || spell == Spell::Portal;
    // These strike some of the units in their area. A target that they could reach may therefore
    // stay unmarked, but one that they cannot reach must still show nothing.
    const bool picks = spell == Spell::ChainLightning || spell == Spell::Boulder || spell == Spell::FireStorm;
    // One troop, one building and one titan, since the rules permit each of these kinds
    // separately.
    const struct {
      battle::Unit* unit;
      bool reached;
    } targets[] = {
        {&battle.Spawn(side, "ShieldKnight", {-1500, 0}), !summons && value("canTargetTroops") > 0},
        {&battle.Spawn(side, "AttackTower", {1000, 0}), !summons && value("canTargetBuildings") > 0},
        {&battle.Spawn(side, "TolvarkGolem", {1500, 1000}), !summons && value("canTargetTitans") > 0},
    };
    Run(0.5);
    for (const auto& target : targets) {
      // Takes a third of the life, so that a healing spell finds something to restore, and roots
      // the unit, so that it does not walk out of the area before the strike.
      target.unit->unitLife->TakeUnresistableDamage(*target.unit, target.unit->unitLife->currentLife() / 3);
      target.unit->unitMovement->SetImmobilized(*target.unit);
    }
    Run(0.3);
    // The arrival and the wounds of the targets have left impressions too. They must be gone
    // before the cast, or they would pass for its effects.
    senses.Forget();

    Cast(card, owner);
    battle.Frame(Step);
    EXPECT_TRUE(senses.now.Sees(name)) << senses.now;
    EXPECT_TRUE(senses.now.Hears(name)) << senses.now;
    // One frame has already passed since the cast, so age starts at Step. That also leaves 0 free
    // to mean "has not struck yet" in struck.
    float widest = 0, narrowest = 100, strike = 0, struck = 0, age = Step, shaking = 0, travelled = 0;
    // The first sound began before the subscription below, so it is counted in advance. Three
    // waves thus need two more sounds of the same name.
    int volleys = 1;
    const Subscription hearing =
        stage.engine.Use<Sounds>().began.Subscribe([&](const Sounds::Heard& heard) { volleys += heard.name == name; });
    // Counted after the first frame of the cast. Any increase from here on is taken as the moment
    // at which a summoning spell strikes.
    const size_t before = Units().size();
    // A target counts as reached if it bears a mark, has died or has flashed. A deadly blow may
    // leave no unit to carry a mark.
    const auto shows = [&](const auto& target) {
      return IsMarked(*target.unit, senses.lately) || !target.unit->Alive || senses.lately.Flashes(*target.unit);
    };
    // The sounds of all four stages, as far as they exist. They serve twice: the spell is over
    // once all are silent, and by then each must have been heard.
    std::vector<std::string> sounds;
    for (const char* part : {"", " hit", " loop", " end"})
      for (std::string& sound : art::SoundsIn(name + part)) sounds.push_back(std::move(sound));
    const auto isQuiet = [&] {
      return !senses.now.Sees(name) &&
             std::ranges::none_of(sounds, [&](const std::string& sound) { return senses.now.Hears(sound); });
    };
    // Samples every frame until the spell can be neither seen nor heard. The extremes gathered
    // here are compared with the rules afterwards, when the picture itself is gone.
    for (; age < Longest && !isQuiet(); age += Step, battle.Frame(Step)) {
      for (const auto& effect : view->lane->FindAllBelow<art::effects::Effect>())
        if (!effect->body && effect->object.name == name) {
          // The scale animates the area, so the visible radius is the product: 3 at a scale of 0.5
          // covers 1.5. Effects attached to a body are skipped above, as they are marks and not
          // the area.
          const float radius = effect->radius * effect->place.scale.x;
          widest = std::max(widest, radius), narrowest = std::min(narrowest, radius), strike = effect->strike;
          travelled = std::max(travelled, effect->place.position.Length());
          EXPECT_EQ(effect->side, owner);
        }
      shaking = std::max(shaking, Shaking());
      // Keeps the first moment only; later frames find struck above 0.
      if (struck == 0 && (std::ranges::any_of(targets, shows) || Units().size() > before)) struck = age;
    }
    // Reaching the limit means that something was left behind, and the output names it.
    EXPECT_LT(age, Longest) << senses.now;
    // The moment that the picture announces and the one at which a unit shows the effect may
    // differ by four steps of 0.05 s.
    if (spell != Spell::FireStorm && spell != Spell::Portal) {
      EXPECT_NEAR(struck, strike, 0.2f);
    }
    // A rectangle is measured by half its width, so a rectWidth of 6000 is compared as 3. Other
    // spells use their radius.
    const float aimed = value("rectWidth") > 0 ? value("rectWidth") / 2 : value("spellRadius");
    if (spell != Spell::Wall) {  // always reaches from bank to bank
      EXPECT_NEAR(widest, aimed, 0.1f);
    }
    // An area with a minimum radius has to be seen shrinking or starting at that size, not just at
    // its widest.
    if (value("minRadius") > 0) {
      EXPECT_NEAR(narrowest, value("minRadius"), 0.1f);
    }
    if (spell == Spell::Blizzard) {  // wanders
      EXPECT_GT(travelled, 1);
    }
    // Holds in both directions: a heavy spell must shake the camera, and any other must leave it
    // at rest.
    EXPECT_EQ(shaking > 0, std::ranges::count(Heavy, spell) > 0);
    // A spell without waves in its rules counts as one volley.
    EXPECT_EQ(volleys, std::max(card.Stats.Or("numberOfWaves", 0, 0), 1));
    // Runs through the whole table for every spell, so that a detail is missed where it belongs
    // and noticed where it does not.
    for (const auto& detail : Details)
      EXPECT_EQ(senses.lately.Sees(detail.sight), detail.spell == spell) << detail.sight;
    // Where the spell picks its victims, only the targets that it must spare are checked.
    for (const auto& target : targets)
      if (!picks || !target.reached) {
        EXPECT_EQ(shows(target), target.reached) << UnitId::NameOf(target.unit->unitStats().unitId) << senses.lately;
      }
    for (const std::string& sound : sounds) EXPECT_TRUE(senses.lately.Hears(sound)) << sound;
    Clear();
  }
}

// The card is played at the middle of the field, but its picture has to appear at the tower.
TEST_F(SeenSpells, ReinforceBuildsAroundTheBuildingThatItStrengthens) {
  const battle::Unit& tower = battle.Spawn(0, "AttackTower", {2000, 1000});
  Run(1);
  Cast(*battle.context.ruleset->GetCardRule(Spell::Reinforce), 0);
  Run(0.5);
  // Empty if the sight is not there, so it is asserted before it is dereferenced.
  const std::optional<Vec3> at = senses.now.Where("Reinforce");
  ASSERT_TRUE(at) << senses.now;
  EXPECT_LT((*at - ToVector3(tower.Position)).Length(), 2.5f);
  EXPECT_TRUE(senses.lately.Hears("Reinforce"));
  Run(3);
  EXPECT_FALSE(senses.now.Sees("Reinforce"));
}

// Each state is seen and heard on its unit when it begins. Soon after it has ended, the unit looks as before.
TEST_F(SeenSpells, StatesAreShownWhileTheyLast) {
  for (int id = 1; id < int(UnitEffectId::Count); ++id) {
    const auto state = UnitEffectId(id);
    const std::string name(NameOf(state));
    SCOPED_TRACE(name);
    battle::Unit& unit = battle.Spawn(id % 2, "ShieldKnight", {0, 0});
    const Ref<Figure> body = SceneOf(unit.unitVisualizer)->unitTeamRenderer();
    Run(0.6);
    // Rounded so that the remains of an animation do not count as a difference. A scale of 1.004
    // gives 50.2 and so 50, the same as 1, whereas 1.02 gives 51.
    const auto look = [&] {
      const Color tint = body->material.tint;
      return std::tuple(body->shown, body->object.Find<Animator>()->frozen,
                        std::lround(body->place.World().scale.y * 50), std::lround(tint.r * 10),
                        std::lround(tint.b * 10), std::lround(body->place.position.y * 10));
    };
    const auto before = look();
    senses.Forget();
    // Creates the picture of the state without the state itself. The simulation therefore does not
    // end it, and the test decides when it is removed.
    battle::IUnitEffectVisualizer& effect = *view->unitVisualizerFactory->CreateEffectVisualizer(state, unit);
    // Growing needs a call of its own to begin, and ends through ShrinkVisualizer below instead of
    // RemoveEffect.
    if (state == UnitEffectId::Grow) effect.StartEnlargeVisualizer(350, unit);
    effect.TickEffect();  // a burning tower begins with it
    Run(0.3);
    EXPECT_TRUE(senses.now.Sees(name, &unit)) << senses.now;
    EXPECT_TRUE(senses.lately.Hears("State " + name)) << senses.lately;
    // Separates the beginning from the end, so that an end sound heard afterwards must come from
    // the removal.
    senses.Forget();
    if (state == UnitEffectId::Grow)
      effect.ShrinkVisualizer(unit);
    else
      effect.RemoveEffect();
    Run(2.5);
    EXPECT_FALSE(senses.now.Sees(name, &unit)) << senses.now;
    // Equality also demands silence from a state that has no end sound.
    EXPECT_EQ(senses.lately.Hears("State " + name + " end"), !art::SoundsIn("State " + name + " end").empty());
    EXPECT_EQ(look(), before);
    Clear();
  }
}

// Where a part of the unit is, relative to the unit.
TEST_F(SeenSpells, SomeStatesMoveTheBody) {
  // The wait before the starting position is taken is "after", then the part is followed for
  // "seconds". It must stray further than "least", but by less than 3.
  const struct {
    const char* unit;
    const char* what;
    const char* moves;
    double after, seconds;
    float least;
  } cases[] = {{"ShieldKnight", "is petrified", "Body", 1, 1, 0.02f},
               {"ShieldKnight", "has become a wisp", "Lantern", 0.5, 3, 0.3f}};
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.unit) + " " + c.what);
    battle::Unit& unit = battle.Spawn(0, c.unit, {0, 0});
    Run(0.6);
    // Subtracting the unit's own position leaves the movement of the part within the body, even if
    // the unit walks.
    const auto at = [&] {
      return senses.now.Where(c.moves, &unit).value_or(Vec3{}) -
             SceneOf(unit.unitVisualizer)->transform().WorldPosition();
    };
    if (std::string_view(c.what) == "is petrified") battle.context.extensions.effects->Petrify(unit, 4000);
    if (std::string_view(c.moves) == "Lantern") Cast(*battle.context.ruleset->GetCardRule(Spell::Wisp), 0);
    Run(c.after);
    const Vec3 start = at();
    float most = 0;
    // Keeps the greatest distance from the start instead of the last one, as a swaying part may
    // return to where it began.
    for (double i = 0; i < c.seconds; i += Step, battle.Frame(Step)) most = std::max(most, (at() - start).Length());
    EXPECT_GT(most, c.least);
    EXPECT_LT(most, 3);
    Clear();
  }
}

TEST_F(SeenSpells, AGraveShowsThatItIsAboutToOpen) {
  const battle::Unit& grave = battle.Spawn(0, "PhantomGrave", {0, 0});
  // The lights hang beside the body, below their common parent, so the search has to start one
  // level up.
  const Object& picture = *SceneOf(grave.unitVisualizer)->unitTeamRenderer()->object.Parent();
  // An emitter without flying particles is present but dark.
  const auto isLit = [](const Ref<Particles>& one) {
    return one->object.name == "Countdown" && !one->Flying().empty();
  };
  std::array<float, 4> trembles{};  // while so many lights are lit
  Run(0.8);
  const Vec3 rest = *senses.now.Where("Body", &grave);
  // The index of the element is the number of lights expected at the start of its pass: 0, 1, 2,
  // 3. Each pass takes 35 frames, or 1.75 s, during which the next light comes on.
  for (float& most : trembles) {
    EXPECT_EQ(std::ranges::count_if(picture.FindAllBelow<Particles>(), isLit), &most - trembles.data());
    for (int i = 0; i < 35; ++i, battle.Frame(Step))
      most = std::max(most, (*senses.now.Where("Body", &grave) - rest).Length());
  }
  EXPECT_EQ(std::ranges::count_if(picture.FindAllBelow<Particles>(), isLit), 4) << "it is about to open";
  // The body trembles more strongly as more lights are lit.
  EXPECT_GT(trembles[3], trembles[1] * 1.2f);
  EXPECT_GT(trembles[1], 0);
}

TEST_F(SeenSpells, UnitsRiseOutOfAPortal) {
  Cast(*battle.context.ruleset->GetCardRule(Spell::Portal), 0);
  Run(0.5);
  // Played at the same place as the portal, which has been open for half a second.
  Cast(*battle.context.ruleset->GetCardRule(CardId::Archer), 0);
  std::set<int> depths;  // in tenths
  // Visualizers that are not part of the scene and units other than troops are skipped, so the
  // depths are those of troops alone.
  for (int i = 0; i < 100; ++i, battle.Frame(Step))
    for (const battle::Unit* unit : Units())
      if (const ISceneUnitVisualizer* scene = SceneOf(unit->unitVisualizer); scene && IsTroop(*unit))
        depths.insert(int(scene->shakeTransform()->position.y * 10));
  ASSERT_FALSE(depths.empty());
  // The conversion to int cuts towards zero, so a value below -9 means at least a whole unit of
  // length below the ground. A highest value of 0 means that nobody overshoots the surface.
  EXPECT_LT(*depths.begin(), -9);
  EXPECT_EQ(*depths.rbegin(), 0);
  EXPECT_GT(depths.size(), 5u) << "step by step";
}

TEST_F(SeenSpells, BramblesSpreadFromTheMiddle) {
  Cast(*battle.context.ruleset->GetCardRule(CardId::BramblePatch), 0);
  // Sorted by distance, so begin() is the innermost bramble and rbegin() the outermost.
  // try_emplace keeps the first frame in which a bramble is shown and ignores later ones.
  std::map<float, std::pair<int, std::string>> grown;  // when, and how thick, by the distance
  for (int i = 0; i < 30; ++i, battle.Frame(Step))
    for (const battle::Unit* bramble : Units()) {
      if (bramble->unitStats().unitId != UnitId::Bramble) continue;
      const Ref<Figure> body = SceneOf(bramble->unitVisualizer)->unitTeamRenderer();
      if (body->shown) grown.try_emplace(ToVector3(bramble->Position).Length(), i, body->model->name);
    }
  ASSERT_GT(grown.size(), 5u);
  // The rim appears more than three frames, or 0.15 s, after the middle.
  EXPECT_GT(grown.rbegin()->second.first, grown.begin()->second.first + 3);
  EXPECT_EQ(grown.begin()->second.second, "Bramble");
  EXPECT_EQ(grown.rbegin()->second.second, "Bramble thin");
}

TEST_F(SeenSpells, RepulsionThrowsBoltsInTheDirectionInWhichItPushes) {
  battle::Unit& unit = battle.Spawn(1, "ShieldKnight", {2000, 0});
  Run(0.6);
  Cast(*battle.context.ruleset->GetCardRule(Spell::RepulsionStorm), 0);
  Run(0.4);
  const Ref<Object> bolt = SceneOf(unit.unitVisualizer)->unitTeamRenderer()->object.FindObject("Bolt");
  ASSERT_TRUE(bolt);
  const std::vector<Vec3>& points = bolt->Find<Beam>()->points;
  // The unit stands at x = 2 and the storm at x = 0, so the push goes towards positive x, and the
  // bolt has to run the same way.
  EXPECT_GT(points.at(1).x - points.at(0).x, 1);
}

TEST_F(SeenSpells, ANinjaLeavesSmokeWhereItVanishesAndGlowsWhileNothingCanHurtIt) {
  battle::Unit& ninja = battle.Spawn(0, "Ninja", {0, 0});
  // A foe 30 units away gives the ninja a direction to walk in without a fight in the meantime.
  battle.Spawn(1, "ShieldKnight", {0, 30000});
  for (int i = 0; i < 400 && !senses.now.Sees("NinjaBlink", &ninja); ++i) battle.Frame(Step);
  ASSERT_TRUE(senses.now.Sees("NinjaBlink start")) << senses.now;
  // The smoke stays at the point of departure while the ninja is already more than 2 units ahead.
  EXPECT_GT(ToVector3(ninja.Position).z - senses.now.Where("NinjaBlink start")->z, 2);
  float safe = 0, glows = 0;
  for (float age = 0; age < 3; age += Step, battle.Frame(Step)) {
    // Both sums grow by one step for each frame in which their condition holds. They may differ by
    // two frames in total, which allows for the glow fading in and out.
    safe += ninja.unitLife->isDamageImmune() ? Step : 0;
    glows += SceneOf(ninja.unitVisualizer)->unitTeamRenderer()->material.glow > 0.3f ? Step : 0;
  }
  EXPECT_GT(safe, 0.3f);
  EXPECT_NEAR(glows, safe, 0.1f);
}

TEST_F(SeenSpells, LastAsLongAsTheSpeedOfTheGameSays) {
  auto& rules = const_cast<BattleRuleset&>(*battle.context.ruleset);
  const CardRule& circle = *rules.GetCardRule(Spell::HealingCircle);
  const double seconds = circle.Stats.At("circleDuration", 0) / 1000.0;
  // Set before the cast. At 2000 thousandths the picture takes half the time: a circle of 6 s is
  // still seen after 2.5 s and gone after 3.7 s.
  rules.MatchRuleset.GameSpeedMultiplier = 2000;  // here only the picture is faster
  Cast(circle, 0);
  Run(seconds / 2 - 0.5);
  EXPECT_TRUE(senses.now.Sees("HealingCircle"));
  Run(1.2);
  EXPECT_FALSE(senses.now.Sees("HealingCircle"));
}

TEST_F(SeenSpells, GrowingMakesNoUnitWeakerForGood) {
  std::map<battle::Unit*, std::pair<int64_t, int64_t>> before;
  // Maximum health, and what becomes of 1000 points of damage dealt. Pairs compare the health
  // first, so the growth is judged by it; the return to normal needs both to be equal.
  const auto strength = [](const battle::Unit& unit) {
    return std::pair<int64_t, int64_t>(unit.numbers.maxHealth, unit.AdjustDamageDealt(1000));
  };
  for (const CardRule& card : battle.context.ruleset->Cards)
    if (card.CardType == CardType::Troop) {
      // The troops stand in a row, 0.2 apart from x = -2.5 on: the third one at 2 * 200 - 2500 =
      // -2100. They are rooted so that the spell finds them there.
      battle::Unit& unit = battle.Spawn(0, UnitId::NameOf(card.SpawnsUnit), {int(before.size()) * 200 - 2500, 0});
      unit.unitMovement->SetImmobilized(unit);
      before[&unit] = strength(unit);
    }
  Run(0.5);
  Cast(*battle.context.ruleset->GetCardRule(Spell::Grow), 0);
  Run(0.5);
  for (const auto& [unit, usual] : before)
    EXPECT_GT(strength(*unit), usual) << UnitId::NameOf(unit->unitStats().unitId);
  // Long enough for the growth to have worn off, after which the original numbers must be back
  // exactly.
  Run(12);
  for (const auto& [unit, usual] : before)
    EXPECT_EQ(strength(*unit), usual) << UnitId::NameOf(unit->unitStats().unitId);
}

TEST_F(SeenSpells, SoulsFlyToTheirCollector) {
  const auto kill = [](battle::Unit& unit) {
    unit.unitLife->TakeUnresistableDamage(unit, unit.unitLife->currentLife());
  };
  battle::Unit& obelisk = battle.Spawn(0, "HarbingerObelisk", {0, 0});
  battle::Unit *first = &battle.Spawn(1, "ShieldKnight", {5000, 0}),
               *second = &battle.Spawn(1, "ShieldKnight", {-5000, 0});
  Run(1);
  senses.Forget();
  // The obelisk stands at x = 0, so x is the distance left to fly. It reads as 0 when there is no
  // soul, hence the assertion before the first use.
  const auto distance = [&] { return senses.now.Where("Soul").value_or(Vec3{}).x; };
  const auto size = [&] { return view->object.Root().FindObject("Soul")->AsPlace()->scale.x; };
  kill(*first);
  Run(0.1);
  ASSERT_TRUE(senses.now.Sees("Soul")) << senses.now;
  const float start = distance(), full = size();
  EXPECT_GT(start, 3);
  Run(0.35);
  EXPECT_LT(distance(), start - 1);
  EXPECT_LT(size(), full) << "its mana fades";
  // The obelisk must sound when the soul arrives, not when it sets out.
  EXPECT_FALSE(senses.lately.Hears("HarbingerObelisk hit"));
  Run(0.5);
  EXPECT_FALSE(senses.now.Sees("Soul"));
  EXPECT_TRUE(senses.lately.Sees("Soul consumed"));
  EXPECT_TRUE(senses.lately.Hears("HarbingerObelisk hit")) << senses.lately;
  kill(*second);
  Run(0.1);
  EXPECT_TRUE(senses.now.Sees("Soul"));
  // The second soul is still on its way when its collector dies. It must vanish at once, with a
  // sight other than that of a soul that is consumed.
  kill(obelisk);
  Run(0.1);
  EXPECT_FALSE(senses.now.Sees("Soul"));
  EXPECT_TRUE(senses.lately.Sees("Soul lost")) << "nobody is left to collect it";
}

// ---- Runes

struct Lands final : Component, IGameCoordinator {
  void StartBattle() override {}
  void KingdomsLoaded() override {}
  void LeaveBattle() override {}
};

// Adds a kingdom with a visible castle, since some runes are shown on the castle and the base
// fixture draws no kingdom.
class SeenRunes : public SeenSpells {
 protected:
  battle::Unit* castle = nullptr;  // the player's own

  void SetUp() override {
    SeenSpells::SetUp();
    castle = battle.context.redCastleUnit;
    // The castle's picture is a part of this scene, so the kingdom is built and registered before
    // the castle's visualizer is created.
    Object& scene = stage.engine.scenes.Open("Kingdom");
    scene.Make([](Site at) { return BuildKingdom(at, art::Woodlands); });
    KingdomAssetTracker& land = *scene.FindBelow<KingdomAssetTracker>();
    land.Initialize(0);
    stage.scene.AddComponent<Lands>()->kingdomAssetTrackers[0] = Ref<IKingdomAssetTracker>(land);
    castle->unitVisualizer = view->unitVisualizerFactory->CreateVisualizer(0, *castle, 0);
  }
  void Activate(int rune) { battle::TolvarkRuneImplementation().ActivateRune(battle.context, 0, rune, 0); }
};

TEST_F(SeenRunes, AreSeenOnWhomTheyAffect) {
  // Also the index into units below, so the order of both must agree. Field stands for a sight
  // that belongs to no unit.
  enum On { Field, Castle, Troop, Newcomer, Foe };
  const struct {
    int rune;
    On on;
    const char* sight;
    double seconds;  // until it has ended; 0 if it stays
  } runes[] = {
      {RuneId::Berserk, Newcomer, "Berserk", 0},      {RuneId::Corrupt, Newcomer, "CorruptRadius", 0},
      {RuneId::Corrupt, Foe, "CorruptDamage", 0},     {RuneId::Reinforce, Castle, "Protection", 0},
      {RuneId::Overgrowth, Field, "BramblePatch", 4}, {RuneId::CallToArms, Field, "SwordsmanTower", 0},
      {RuneId::Kraken, Field, "Tentacle", 0},         {RuneId::ArcaneBulwark, Troop, "SpellImmunity", 10},
      {RuneId::Confusion, Foe, "Confusion", 2.4},     {RuneId::Avalanche, Field, "Boulder", 18},
      {RuneId::Fortify, Castle, "ReverseDamage", 5},  {RuneId::GoAway, Field, "Shockwave", 1.5},
  };
  for (const auto& c : runes) {
    SCOPED_TRACE(std::string(RuneId::NameOf(c.rune)) + ": " + c.sight);
    const battle::Unit &troop = battle.Spawn(0, "ShieldKnight", {0, -2000}),
                       &foe = battle.Spawn(1, "ShieldKnight", {0, 2000});
    Run(0.5);
    senses.Forget();
    Activate(c.rune);
    // Arrives after the rune was activated, unlike the troop. This tells runes that affect later
    // arrivals from those that affect the units already present.
    const battle::Unit& newcomer = battle.Spawn(0, "ShieldKnight", {0, 0});
    const battle::Unit* const units[] = {nullptr, castle, &troop, &newcomer, &foe};
    Run(1.1);
    EXPECT_TRUE(senses.lately.Sees(c.sight, units[c.on])) << senses.lately;
    // Nobody else may show the sight. The castle is exempt when the rune is for troops, and sights
    // on the field are not checked against units.
    for (const battle::Unit* other : units)
      if (c.on != Field && other && other != units[c.on] && !(c.on == Troop && other == castle)) {
        EXPECT_FALSE(senses.lately.Sees(c.sight, other)) << UnitId::NameOf(other->unitStats().unitId);
      }
    if (c.seconds > 0) {
      Run(c.seconds);
      EXPECT_FALSE(senses.now.Sees(c.sight, units[c.on])) << "still there";
    }
    Clear();
  }
}

TEST_F(SeenRunes, AFortifiedCastleShowsThatBlowsHealIt) {
  Run(0.1);
  Activate(RuneId::Fortify);
  Run(0.5);
  // Being fortified shows no dust by itself; it takes the blow below.
  EXPECT_FALSE(senses.lately.Sees("Dust", castle));
  castle->unitLife->TakeUnresistableDamage(*castle, 1000);
  Run(0.3);
  EXPECT_TRUE(senses.lately.Sees("Dust", castle));
}

TEST_F(SeenRunes, TheShockwaveIsHeardAndReachesAllThatItThrowsBack) {
  // Taken from the rule, so the picture is compared with the reach that the simulation uses.
  const float reach = float(battle.context.ruleset->GetRuneRule(RuneId::GoAway)->Stats.At("splashRadius", 0)) / 1000;
  Activate(RuneId::GoAway);
  Object& land = SceneOf(castle->unitVisualizer)->unitTeamRenderer()->object.Root();
  float widest = 0, shaking = 0;
  // Watches one second, frame by frame. Rings that have faded to a tenth or less are ignored, so
  // that what is measured is the width at which the wave can still be seen.
  for (int i = 0; i < 20; ++i, battle.Frame(Step), shaking = std::max(shaking, Shaking()))
    if (const Ref<Object> wave = land.FindObject("Shockwave"))
      for (const Ref<Decal>& ring : wave->FindAllBelow<Decal>())
        if (ring->shown && ring->color.a > 0.1f) widest = std::max(widest, ring->radius);
  EXPECT_NEAR(widest, reach, 2);
  EXPECT_GT(shaking, 0);
  EXPECT_TRUE(senses.lately.Hears("KingdomCastle shockwave"));
}

}  // namespace
