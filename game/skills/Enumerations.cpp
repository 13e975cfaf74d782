// The names of this folder's enumerations, for saves, content files and tools.
#include "engine/object/Reflect.h"
#include "game/skills/SkillCategory.h"
#include "game/skills/SkillID.h"

// Text and value are turned into each other through this list. Skill::OnRead builds text keys and
// picture paths from the names, and SkillGallery names its cards by them and parses them back, so
// a value added to SkillID.h belongs here too, spelled alike. The list carries no numbers, and a
// place in it is not the value: ConsumeConsumable stands eighth after None but has the number 12.
// The header has to be included in full, since Skill.h merely declares the enumeration without its
// values.
REFLECT_ENUM(Skills::SkillID, None, RegularEmptyHand, RegularSword, RegularDagger, RegularSpear, RegularHammer, RegularAxe, RegularShield,
    ConsumeConsumable, RegularRapier, RegularMace, RegularKatana, Smite, Sunlight, Silence, Ethereal, Root, Evoke, Throw, BatSwarm, Ambush,
    Afterlife, Setup, Bite, Thorns, LinkHealth, LinkHealthPlayer, PreciseHitter, HardHitter, SlashingExpert, PiercingExpert, BluntExpert,
    Charge, HunterOfBeasts, HunterOfMen, BareMinimum, Opportunist, PersistentSwarm, ViciousSwarm, Elementalist, EvokeCrits, Trigger,
    BatSwarmCrits, ToughSkin, Chunky, Swift, Breather, Shieldstrong, GoldRush, XpRush, SwordAndShield, AbyssalCraft, TwinAxes,
    ShieldMastery, RefreshingDodge, EtherealPatience, DaggerAndKatana, Brewer, HammerAndMace, FocusMastery, MindMastery, LastManStanding,
    Outnumbered, Finisher, SpearAndShield, Purify, Fencer, HunterOfSpecters, PureArmor, SweetBlood, EtherealPotions, CriticalImpact,
    DualMastery, LuckyStrike, GoodStart, WellRested, ComboMastery, PiercingSwarm, SpellFocus, DenseRays, Hammertime, PiercingTrigger,
    SpellEcho, HolySun, StunFinisher, DeeperBite, RangedDefender, DodgingDeath, WellPrepared, Traveler, Bullseye, Negotiator, Harvest,
    VampiricRage, BleedExpert, PoisonExpert, RendExpert, HunterOfVampires, BleedMastery, PoisonMastery, RendMastery, Simpleton, Tormentor,
    DoubleDown, Synergy, Snowball, Exhaust, FreshStart, FocusShift, SeekerOfItems, SeekerOfBloodstones, SeekerOfSets, Patience,
    AbyssalAdept, LiveAgain, HealingDodge, FreePassage, HarvestHealth, BareKnuckles, ExtendedAfterlife, LastStand, HpPotionEfficiency,
    IronWill, LastResort, FpPotionEfficiency, Regrowth, Rerouting, Stealthy, Trapped, PerfectTarget, BloodDiamonds, TheLongGame, AxeAndMace,
    Suppress, HammerAndSpear, KatanaAndRapier, Wanderer, SwordAndDagger, QuickHands, EvasiveCounter, BloodFrenzy, LastDefiance, BloodRegen,
    Duelist, StalwartRevive, IronBulwark, Aegis, LuckySetup, Symbiosis, Counter, Rage, Absorption, LastDefiancePlayer, CriticalSetup,
    Dispel, PowerfulBuildup, FpRegen, HpRegen, Power, Focused, Scavenger, Stocky, Mindful, SeekerOfShards, HighTolerance, DivineFavour,
    Vengeance, BloodFrenzyPlayer, WellBalanced, SetupThorns, Claws, Tactician, UndyingVow, HeartyBrew, EnchantedBrew, AbyssalResonance,
    PowerfulControl, Backlash, NpcAbility)
REFLECT_ENUM(Skills::SkillCategory, None, Physical, Magical, Defensive, Tactical)
