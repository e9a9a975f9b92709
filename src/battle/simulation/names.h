// The namespace shared by all rooms of a battle. Other code imports it, and qualifies only the names that clash,
// such as ::Unit and battle::Unit.
#pragma once

namespace lockstep {}

namespace battle {

using namespace lockstep;

class CardFactory;
class DeckDealer;
class GameActionExecutor;
class GameSimulationContext;
class GameTimeFrameHandler;
class ManaManager;
class NavigationBlocker;
class Projectile;
class ProjectileFactory;
class RuneFactory;
class Spell;
class TargetSearchLimiter;
class Unit;
class UnitBounds;
class UnitFactory;
class UnitTracker;

class IDamageEffect;
class IFindTarget;
class IKingdomBonus;
class ISpawnPortal;
class IUnitAttack;
class IUnitDamage;
class IUnitDeath;
class IUnitEffect;
class IUnitFacing;
class IUnitMovement;
class LifeHandler;

class IProjectileVisualizer;
class ISpellVisualizer;
class IUnitEffectVisualizer;
class IUnitVisualizer;

struct CardStat;
struct SpawnUnitStat;
struct UnitStats;

}  // namespace battle

using namespace battle;
