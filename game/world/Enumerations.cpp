// The names of this folder's enumerations, for saves, content files and tools.
#include "engine/object/Reflect.h"
#include "game/world/areas/AreaID.h"
#include "game/world/areas/BelltowerBuff.h"
#include "game/world/objects/PremiumChestType.h"

// Each list has to keep up with its enumeration, and the spelling matters, since a renamed entry
// no longer matches a name stored before. Case matters as well: Whisperwind and WhisperWind are
// two different areas, so a lookup that ignores case couldn't tell them apart. Several other names
// differ by little more than a number or a prefix, such as Beekeepers, Area2Beekeepers and
// Area4Beekeepers. Among the buffs, CritChance has to stay the highest number: Belltower::DrawBuff
// counts from 1 up to it, so one numbered beyond it would never be drawn, and None at 0 is left
// out.
REFLECT_ENUM(World::AreaID, None, DuraruruvuVillage, Senex, Beekeepers, Farm, TheGhoulNest, Cemetery, DangerousPath, HauntedOak, Glade,
    WolfDen, BlackwinsHouse, Monastery, WestwoodCastle, TormundsRest, Fisherman, WestwoodMarket, Whisperwind, CryptAncients, AbyssalAmbush1,
    TheChurch, Forest, TheOldRuins, TheRitualCircle, FieldOfCorpses, TheOldWell, TheNorthGate, TheSouthGate, Ravenhollow, RoadToWestwood,
    WesternFields, EasternFields, OldCarmineFarm, ForestGraveyard, Area2Campsite, TempleOfMarid, WhisperWind, WitchHouse, LakesideHouse,
    Area2Beekeepers, Area1Cave, HumanHunterCamp, ForgottenRuins, Savagrad, WestwoodArena, MysteriousHole, Area2Crypt, Area2Cave,
    Area1CaveLevel2, Area2FieldHole, Area3Spire, Area5Crypt, Area3Cave, Area3Crypt, Area3Hole, Area5BanditMine, Area4Crypt, Area4WolfCave,
    Area4Cellar, Area3AbyssTower, RuinsOfAendisea, FangholdKeep, DesolationOfAvan, Area4CavernTunnel, SantifiedGrove, AbyssalThreshold,
    Aendisea, BorderToAendisea, Dawnholme, ChurchOfAvan, OldAvan, NewVampire, Fogtorn, NewVampireStagingArea, ThroneRoom, CastleCellar,
    CastleDungeon, SavagradCellar, WestwoodArenaQuest, Area1VampireCampsite, Area2HoleInTheForest, Area3Campsite, Quarry, Area3RitualCircle,
    Area3BellTower, Area2ForestHole, Area2Mausoleum, Area4Frostholme, Area4Beekeepers, Area4BloodHarvest, StagingArea, YesildaleFarm,
    MountNemral, CryptOfLegathor, Area4Belltower, Area5Belltower, CheckpointTraalsGallow, CheckpointCharmsEnd, TheNorthPassage,
    CheckpointTrailOfBlood, MountainCave, TheFarmWell, CatacombsOfSorrow, WestwoodSewers, InsideChurchOfAvan, BrassosCave, HuntersBay,
    LostValley, HarrowHome, EverCold, Wildfires, OldBattlefield, StormsEnd, Blackwoods, ThePits, GlacierCave, DarkestDepths, Highlands,
    TheBlackMountain, RebelOutpost, EasthavenVampireCamp, SteppelandsRitualSite1, SteppelandsRitualSite2, SteppelandsRitualSite3,
    FarseerCamp, NorthernSteppelands, DriedOutLake, BrutalCatacombs, WellOfTheUnseen, BroadsightMountain, SteppeBeekeepersHive, LostChurch,
    OldKamengradGates, OldKeep, OverlookPoint, AislasEye, TheOldShack, PortalOfTheAbyss, TombOfIyvren, TheDarkSanctum, TheAnteChamber,
    UndergroundForest, BanishedHold, DarkestPlaces, BanishedHoldTOP, BanishedHold2, BanishedHold3, BanishedHold4, BanishedHold5,
    NorthernSteppesGate, CourtOfTheYellowKing, GraveOfFireflies, CaveofNightmares, PoachersCamp, AbyssalGate, Burialground, MaridShrine,
    Dungeon, AreaDuraruruvu, AreaWestwood, AreaAvan, AreaFanghold, AreaShadowgrove, AreaAendisea, ArmyCamp, SouthLandsBellTower,
    MidLandBellTower, BlackCoast, Area2CaveEntrance, HumanSlums, AreaSteppeLands)
REFLECT_ENUM(World::BelltowerBuff, None, MaxHealth, DodgeChance, BlockChance, WeaponDamage, CritChance)
REFLECT_ENUM(World::PremiumChestType, None, Common, Rare, Unique, Mythic, Bloodstone)
