/*
 * Gives each ability and passive a fixed number, in runs that count up from a few explicit
 * starting points. The names matter beyond the code as well, because texts and pictures are looked
 * up by them.
 */
#pragma once

namespace Skills {

// The identity of every ability and passive. Saves and duels send the names: never rename, never renumber.
enum class SkillID {
    None = 0, RegularEmptyHand, RegularSword, RegularDagger, RegularSpear, RegularHammer, RegularAxe, RegularShield,
    // The explicit numbers keep gaps open: 8 to 11 are unused before this one, and 19 before
    // Ethereal. A name put in after Smite would push Sunlight from 17 to 18 and Silence to 19; two
    // of them would give Silence the 20 of Ethereal, and the compiler accepts such a double.
    ConsumeConsumable = 12, RegularRapier, RegularMace, RegularKatana, Smite, Sunlight, Silence, Ethereal = 20, Root,
    Evoke, Throw, BatSwarm, Ambush, Afterlife, Setup, Bite, Thorns, LinkHealth, LinkHealthPlayer, PreciseHitter = 501,
    HardHitter, SlashingExpert, PiercingExpert, BluntExpert, Charge, HunterOfBeasts, HunterOfMen, BareMinimum,
    Opportunist, PersistentSwarm, ViciousSwarm, Elementalist, EvokeCrits, Trigger, BatSwarmCrits, ToughSkin, Chunky,
    // TwinAxes is 526 and ShieldMastery starts anew at 528, so 527 belongs to nobody.
    Swift, Breather, Shieldstrong, GoldRush, XpRush, SwordAndShield, AbyssalCraft, TwinAxes, ShieldMastery = 528,
    RefreshingDodge, EtherealPatience, DaggerAndKatana, Brewer, HammerAndMace, FocusMastery, MindMastery,
    LastManStanding, Outnumbered, Finisher, SpearAndShield, Purify, Fencer, HunterOfSpecters, PureArmor, SweetBlood,
    EtherealPotions, CriticalImpact, DualMastery, LuckyStrike, GoodStart, WellRested, ComboMastery, PiercingSwarm,
    SpellFocus, DenseRays, Hammertime, PiercingTrigger, SpellEcho, HolySun, StunFinisher, DeeperBite, RangedDefender,
    DodgingDeath, WellPrepared, Traveler, Bullseye, Negotiator, Harvest, VampiricRage, BleedExpert, PoisonExpert,
    RendExpert, HunterOfVampires, BleedMastery, PoisonMastery, RendMastery, Simpleton, Tormentor, DoubleDown, Synergy,
    Snowball, Exhaust, FreshStart, FocusShift, SeekerOfItems, SeekerOfBloodstones, SeekerOfSets, Patience,
    AbyssalAdept, LiveAgain, HealingDodge, FreePassage, HarvestHealth, BareKnuckles, ExtendedAfterlife, LastStand,
    HpPotionEfficiency, IronWill, LastResort, FpPotionEfficiency, Regrowth, Rerouting, Stealthy, Trapped,
    PerfectTarget, BloodDiamonds, TheLongGame, AxeAndMace, Suppress, HammerAndSpear, KatanaAndRapier, Wanderer,
    SwordAndDagger, QuickHands, EvasiveCounter, BloodFrenzy, LastDefiance, BloodRegen, Duelist, StalwartRevive,
    IronBulwark, Aegis, LuckySetup, Symbiosis, Counter, Rage, Absorption, LastDefiancePlayer, CriticalSetup, Dispel,
    PowerfulBuildup, FpRegen, HpRegen, Power, Focused, Scavenger, Stocky, Mindful, SeekerOfShards, HighTolerance,
    DivineFavour, Vengeance, BloodFrenzyPlayer, WellBalanced, SetupThorns, Claws, Tactician, UndyingVow, HeartyBrew,
    // A new name between Backlash and NpcAbility takes the next number of the run and shifts no
    // other, as NpcAbility has its own. It also needs its entry in Enumerations.cpp.
    EnchantedBrew, AbyssalResonance, PowerfulControl, Backlash, NpcAbility = 10001,
};

}
