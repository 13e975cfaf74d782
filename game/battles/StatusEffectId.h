/*
 * Numbers the kinds of status effects in groups, each starting at a fixed value with room before
 * the next.
 */
#pragma once

namespace Battles::StatusEffects {

// The kind of a status effect. Texts and reports use the names.
enum class StatusEffectId {
    // Names without a number count on from the one before: Weaken is 6, BatSwarm 11, Ethereal 12.
    // A name put into the middle shifts all that follow up to the next fixed number. Stun is 5 and
    // Stunned 505, two different kinds.
    None = 0, Bleed, Penetrate, Poison, Rend, Stun, Weaken, BatSwarm = 11, Ethereal, Root, Setup, Recall, Silence,
    Bite, Afterlife, EtherealPatience = 51, HammerAndMace, LastManStanding, Outnumbered, TwinAxes, SpearAndShield,
    Fencer, Opportunist, Shieldstrong, DaggerAndKatana, Finisher, PureArmor, DualMastery, LuckyStrike, GoodStart,
    WellRested, ComboMastery, PiercingTrigger, HolySun, VampiricRage, RendExpert, DoubleDown, Synergy, Snowball,
    Exhaust, FreePassage, BareKnuckles, LastStand, HpPotionEfficiency, IronWill, LastResort, FpPotionEfficiency,
    AxeAndMace, HammerAndSpear, KatanaAndRapier, SwordAndDagger, EvasiveCounter, Thorns, LastDefiance, LinkHealth,
    Duelist, StalwartRevive, Counter, Rage, LuckySetup, Absorption, Dispel, PowerfulBuildup, FpRegen, HpRegen,
    HighTolerance, Vengeance, UndyingVow, HeartyBrew, AbyssalResonance, Backlash, CursedCandyApple, MoonfangCandy,
    PrismaticPotion, WatchersEye, WitchFinger, GenericCharacterStatModification = 501, GenericDamageOverTime,
    GenericHealOverTime, GenericWeaponDamageModification, Stunned, Death, Trap, AbyssalAegis, PvpMaridsEffects = 666,
    PvpMaridsEffectsGoingSecond, BelltowerBuff = 777, DungeonEffects = 888,
};

}
