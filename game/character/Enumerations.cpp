// The names of this folder's enumerations, for saves, content files and tools.
#include "engine/object/Reflect.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterSoundType.h"
#include "game/character/CharacterStat.h"
#include "game/character/ClothingPiece.h"
#include "game/character/Gender.h"
#include "game/character/Lineage.h"
#include "game/character/LookDirection.h"
#include "game/character/ModificationType.h"
#include "game/character/MovementSpeed.h"
#include "game/character/NpcID.h"
#include "game/character/RigPart.h"

// Each list repeats the enumerators of its header by name, so one that is added, renamed or
// removed there needs the same change here. Saves and content files use these names, so a renamed
// one no longer matches what was stored under the old name; unusual spellings are part of the name
// and have to stay. A place in a list is not the enumerator's value: Both stands at 2 in Gender's
// list, counted from zero, but its value is 3. Nor does None have a fixed place: it opens most
// lists, closes NpcID's, and is absent from those of Gender, MovementSpeed and ModificationType.
REFLECT_ENUM(Character::CharacterArchetype, None, Human, Beast, Spectre, Vampire, Humanoid)
REFLECT_ENUM(Character::Lineage, None, Radevizoz, Magistrav, Ranjeni, Equides, Leontari)
REFLECT_ENUM(Character::CharacterLevelUpImprovement, None, MaxHealth, MaxDamage, Armor, PrimaryCurrencyDrop, ExperienceDrop, MaxFocus,
    DodgeChance, CritChance, FocusRegen)
REFLECT_ENUM(Character::Gender, Male, Female, Both)
REFLECT_ENUM(Character::CharacterSoundType, None, GetHit, SlashingImpact, BluntImpact, PiercingImpact, Death, UnarmedAttack, TakeFlight,
    ArcaneImpact, HolyImpact, DarkImpact)
REFLECT_ENUM(Character::MovementSpeed, Crawl, SlowWalk, NormalWalk, BriskWalk, Jog, Sprint)
REFLECT_ENUM(Character::LookDirection, None, NorthEast, NorthWest, SouthEast, SouthWest, North, East, West, South)
REFLECT_ENUM(Character::CharacterStat, None, Health, MaxHealth, Focus, MaxFocus, ReservedFocus, CritChance, Armor, SlashingResistance,
    PiercingResistance, BluntResistance, ArcaneResistance, DarkResistance, HolyResistance, DodgeChance, Experience, PrimaryCurrency,
    PremiumCurrency, FocusRegen, BloodStone, SlashingDamage, PiercingDamage, BluntDamage, ArcaneDamage, DarkDamage, HolyDamage, CritDamage,
    ExperienceBonus, GoldBonus, BlockChanceModifier, WeaponDamageModifier, HumanoidDamage, SpectreDamage, BeastDamage, VampireDamage,
    Essence, Bleed, Stun, Penetrate, Poison, Rend, Weaken)
REFLECT_ENUM(Character::ModificationType, Additive, Percentage, Multiplicative)
REFLECT_ENUM(Character::ClothingPiece, None, Head, Torso, ArmLeft, ArmRight, GloveLeft, GloveRight, FingersLeft, FingersRight, LegLeft,
    LegRight, BootLeft, BootRight, HandHeldLeft, HandHeldRight, Skirt, WaistDetails, SheathedLeft, SheathedRight, Cape, CapeLong, WingsLeft,
    WingsRight, Hair, Beard, FaceTattoo, Talisman, TorsoGlow, HeadGlow, ArmLeftGlow, ArmRightGlow, HandLeftGlow, HandRightGlow,
    FeetLeftGlow, FeetRightGlow, SkirtGlow, TorsoSmoke, HeadSmoke)
REFLECT_ENUM(Character::RigPart, None, SkinHead, SkinNeck, SkinTorso, SkinArmLeft, SkinArmRight, SkinFingersLeft, SkinFingersRight,
    SkinLegLeft, SkinLegRight, ClothingHead, ClothingTorso, ClothingWaistDetails, ClothingArmLeft, ClothingArmRight, ClothingHandLeft,
    ClothingHandRight, ClothingFingersLeft, ClothingFingersRight, ClothingLegLeft, ClothingLegRight, ClothingSkirt, ClothingFeetLeft,
    ClothingFeetRight, ClothingHandHeldLeft, ClothingHandHeldRight, CustomHair, CustomBeard, CustomFace, CustomEyes, CustomNose,
    CustomMouth, CustomScar, ClothingSheathedLeft, ClothingSheathedRight, ClothingCape, ClothingCapeLong, ClothingWingLeft,
    ClothingWingRight, CustomFaceTattoo, ClothingTalisman, ClothingTorsoGlow, ClothingHeadGlow, ClothingArmLeftGlow, ClothingArmRightGlow,
    ClothingHandLeftGlow, ClothingHandRightGlow, ClothingFeetLeftGlow, ClothingFeetRightGlow, ClothingSkirtGlow, ClothingTorsoSmoke,
    ClothingHeadSmoke)
REFLECT_ENUM(Character::NpcID, Bandit, Darmin, Goblin, Boar, BanditLeader, Ozul, Blackwin, Rat, Spirit, MurderousBeekeeper, Wolf,
    WolfMother, Tamsin, DuraruruvuRat, ForestSpirit, VampireHenchmen, KeeperOfTheShade, BanditMQ6, AbyssalAssasin, Area1HighwayBandit,
    Area1HighwayWolf, GhostDarmin, Area1Rat, SpectralHost, Ghost1, Ghost2, Ghost3, Erika, Brutal1, Ludwig, LesserGhoul, Ghoul, GreaterGhoul,
    GhoulLeaderDuraruruvu, Area1Cultist, RottenEyes, Area1VampireGuards, GhostOfRuin, GhoulMother, Kraven, Drusilla, Alaric,
    HuntGiganticBat, Bat, Jericho, SQ18Ghoul, SQ19BloodGhost, TRAlphaWolf, GraveyardWolf, SadGhoul, MonestaryRaidVampire,
    MonestaryRaidVampireLeader, CarmineFarmGhouls, PrivateGabriel, HumanHunters, TheMadSmith, CryptGuardian1, ShadyVampire, OldCarver,
    HolyWerner, MurkTheBlack, HaraldTheTall, ButcherOfAendisea, LordVarcorlac, ForestTempleGuardian, Auberon, LadySibylla, LordSolon,
    Anders, NorthlandAssassin, Ancestors, Ghaal, Varanger, HorGalder, Yeager, Ravenwing, Mordra, CampSergeant, VampireKingAlaric, CargoRat,
    BlackCoastCultist, CrazedBeekeeper, BloodWolfArea2, Area2CultistLeader1, Area2CultistLeader2, CellarBeast, Area2Cultists,
    Area2BloodGhosts, Area2Charron, UnsavoryVampire, HumanSaboteur, ForestStalkers, Area3ChurchPaladins, Area3ChurchExecuters, Area3Ghouls,
    Area3VampireSlavers, Area3Cultists, Area3Cultleader1, Area3Cultleader2, Area3Bat, Area3Wolf, Area3LoneCrazy, Area3Ghosts, Bjorn, Hedvig,
    Philip, Area3PaladinCaptain, Area3VampireSlavemaster, Area3Rat, Area3Ratty, Area3Batty, SQ54Wolf, SQ55Bat, SQ56Rat, SQ57Cultists,
    SQ57CultLeader, Area4Cultists, Area4Wolf, Area4Vampire, Area4Bat, Area4Ghoul, Area4VampireLeader, Area4SkeletonWarrior, Marv, Harry,
    Area4Ghost, SQ67Irrblosset, SQ65ArcticRat, SQ66StalkerBeast, FrozenBloodHoneyThief, Area4Paladin, Area4Ozul, SQ68Vampire, SQ72Skeletons,
    Area5Wolf, SQ73Wolf, SQ73AplhaWolf, SQ74Ghosts, Area5Ghosts, SQ75LostLove, Area5Bandit, SQ76Bandit, SQ76BanditLeader, SQ76Cultist,
    Area5Cultist, Area5CultistLeader, SQ76CultistLeader, MayorWinston, BlacksmithWolfgang, ArthurTheCoward, HorrorOfTheBlackCoast,
    TheUnspeakableCreatureOfSouthlands, TheIlltemeperedFoeOfNorthlands, TheUnholyMonsterOfAvan, BobTheRatOfAendisea, SQ77RanjeniAgent,
    Area5Ghouls, SQ83Ghouls, Area4CryptBrutal, Area4CryptSkeleton, FinaleVampireSOldiers, Bruce, GhostOfVampire, FinaleOzul, FinaleAlaric,
    FinaleScouts, SuperGhouls, SQ28skeletons, Area2Skeletons, SQ85Rachel, SQ85Gavin, SQ85Elias, SQ86Fisherman, SQ87Accountant, CaveGhost,
    Area2Wolf, NorthlandAssassin2, NorthlandAssassin3, NorthlandAssassin4, NorthlandAssassin5, NorthlandAssassin6, NorthlandAssassin7,
    Area2Vermin, BrutalBloodMaiden, BrutalBonesplitterBix, BrutalCordovan, BrutalForgottenApostle, BrutalGeneralShagrath,
    BrutalLostExecutioner, BrutalTwoShieldBrok, BrutalNagelfar, BrutalSkinEater, BrutalBloodfiend, BrutalRatigor, BrutalFenrig,
    BrutalGhoulInTheHole, Area5CaveBeastman, Area1BayFishman, DailyBrutal, Area6Bats, SQ92Bats, Area6Skeletons, SQ93Skeletons,
    Area6Beastmen, SQ94Beastmen, Area6Wolf, Area6Ribarian, BlackstarClansman, BlackstarChieftan, BlackstarShaman, Area6Rebels,
    Area6RebelBoss, Area6Vampire, Area6VampireLeader, Area6SteppeGhouls, Area6SteppeGhoulStrong, Area6SteppeGhoulBoss, SQ92BossBats,
    TheFear, TheStabber, SQ98SkeletonGeneral, TheNecromancer, NecromancerBodyguard1, SQ118WhiteWolf, SQ119DuraruruvuSpirit, SQ120Undead,
    SQ121Apprentice, SQ122Demoness, Area6Succubus, Area6SuccubusElite, BrutalCarmilla, Area6SuccubusLeader, SQ125Messengers, SQ126Messenger,
    SQ127AllFiend, SQ127Townsfolk, SQ127Skeleton, SQ128Bruse, SQ129Chieftan1, SQ129Chieftan2, SQ129Shaman, SQ130Wolf, SQ96CabbageKnight,
    SQ94TheHunger, SQ132Succubus, SQ139Maggot, SQ140EliteMaggot, SQ141MaggotMaster, SQ130WolfAlpha, SQ141Nightmare, Tier2Cultist,
    Tier2Human, Tier2Skeleton, Tier3Vampire, Tier3Fishman, Tier4Vampire, Tier4BeastmenHM, Tier5FarseerWarrior, Tier5RisenWarrior,
    Tier6Nakedman, Tier6HolySun, Tier7Locustian, Tier7Secondborne, DungeonNpc, Pruitt, Hazard, Fulgrina, Wolfbrother, Cryptkeeper, Lunatic,
    HalloweenChest, PumpkinEnemy, PumpkinKing, PumpkinBride, PumpkinHusband, PumpkinMinion, DebugEnemy, None)
