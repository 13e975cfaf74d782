// The names of this folder's enumerations, for saves, content files and tools.
#include "engine/object/Reflect.h"
#include "game/battles/AttackAnimation.h"
#include "game/battles/BattleAbilitySorting.h"
#include "game/battles/BattlePhase.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"

// The lists are written out by hand, so an enumerator added, renamed or removed in its header has
// to be followed up here. The enumeration is named with its full namespace because the same word
// can occur in several lists: Setup is both a battle phase and a status effect. Stun and Stunned
// are two separate status effects, as are Poison and GenericDamageOverTime, and must not be
// merged. None leads every list but that of BattleAbilitySorting, which has no such entry and
// begins with Focus, so code that treats the enumerations alike can't count on finding a None.
REFLECT_ENUM(Battles::BattlePhase, None, Setup, TurnStart, Decision, Performing, TurnEnd)
REFLECT_ENUM(Battles::BattleType, None, PVE, PVP)
REFLECT_ENUM(Battles::Contestant, None, First, Second)
REFLECT_ENUM(Battles::UI::BattleAbilitySorting, Focus, Alphabetical, Usage, Custom)
REFLECT_ENUM(Battles::StatusEffects::StatusEffectId, None, Bleed, Penetrate, Poison, Rend, Stun, Weaken, BatSwarm, Ethereal, Root, Setup,
    Recall, Silence, Bite, Afterlife, EtherealPatience, HammerAndMace, LastManStanding, Outnumbered, TwinAxes, SpearAndShield, Fencer,
    Opportunist, Shieldstrong, DaggerAndKatana, Finisher, PureArmor, DualMastery, LuckyStrike, GoodStart, WellRested, ComboMastery,
    PiercingTrigger, HolySun, VampiricRage, RendExpert, DoubleDown, Synergy, Snowball, Exhaust, FreePassage, BareKnuckles, LastStand,
    HpPotionEfficiency, IronWill, LastResort, FpPotionEfficiency, AxeAndMace, HammerAndSpear, KatanaAndRapier, SwordAndDagger,
    EvasiveCounter, Thorns, LastDefiance, LinkHealth, Duelist, StalwartRevive, Counter, Rage, LuckySetup, Absorption, Dispel,
    PowerfulBuildup, FpRegen, HpRegen, HighTolerance, Vengeance, UndyingVow, HeartyBrew, AbyssalResonance, Backlash, CursedCandyApple,
    MoonfangCandy, PrismaticPotion, WatchersEye, WitchFinger, GenericCharacterStatModification, GenericDamageOverTime, GenericHealOverTime,
    GenericWeaponDamageModification, Stunned, Death, Trap, AbyssalAegis, PvpMaridsEffects, PvpMaridsEffectsGoingSecond, BelltowerBuff,
    DungeonEffects)
REFLECT_ENUM(Battles::StatusEffects::StatusEffectType, None, Negative, Positive)
REFLECT_ENUM(Battles::AttackAnimation, None, PunchRight, PunchLeft, DaggerLeft, DaggerRight, MaceLeft, MaceRight, SwordLeft, SwordRight,
    SpellCast, Buff, AxeLeft, AxeRight, RapierLeft, RapierRight, SpearLeft, SpearRight, KatanaLeft, KatanaRight, ShieldLeft, ShieldRight,
    HammerLeft, HammerRight, SpecterPunchRight, SpecterPunchLeft, VampireBite)
