// The names of this folder's enumerations, for saves, content files and tools.
#include "engine/object/Reflect.h"
#include "game/progression/Achievement.h"
#include "game/progression/ChallengeState.h"
#include "game/progression/QuestSolutionQuality.h"
#include "game/progression/QuestTag.h"
#include "game/progression/QuestType.h"

// Each list repeats enumerators that are declared in the headers included above, so adding or
// renaming one there calls for the same change here. Because saves and content files go by these
// names, a name changed here no longer matches what was stored under the old one. Existing
// spellings therefore have to stay as they are, even where another would read better.
REFLECT_ENUM(QuestSystem::QuestType, Main, Side, Hidden, DungeonSide, Event)
REFLECT_ENUM(QuestSystem::QuestSolutionQuality, NotAnEnding, Common, Rare, Epic, Abandoned)
REFLECT_ENUM(QuestSystem::QuestTag, None, LeontariEnding, Seeker, Stalker)
REFLECT_ENUM(Achievements::Achievement, ACH_VAMPIRE, ACH_DURARURUVU, ACH_WESTWOOD, ACH_AVAN, ACH_NORTHLANDS, ACH_AENDISEA, ACH_STEPPE,
    ACH_SIBYLLASOLON, ACH_ABYSSRETURN, ACH_MILENATURN, ACH_MILENALEAVE, ACH_MORDRA, ACH_ALARIC, ACH_ENDLIBERATOR, ACH_ENDTYRANT,
    ACH_ENDLEONTARI, ACH_BELLTOWERS, ACH_QUESTALLHQ, ACH_ALLBRUTALS, ACH_QUESTALLSQ, ACH_LEVEL10, ACH_LEVEL25, ACH_LEVEL50,
    ACH_BLOODSTONEFORGE, ACH_MAXBLOODSTONE, ACH_EQUIPWEAPON, ACH_WINDCHIME, ACH_KILLRACHEL, ACH_PVPWIN, ACH_DIE, ACH_NEVERDIE,
    ACH_BRUTALTIER1, ACH_BRUTALTIER2, ACH_BRUTALTIER3, ACH_BRUTALTIER4, ACH_BRUTALTIER5, ACH_RARE)
REFLECT_ENUM(Challenges::ChallengeState, None, Ongoing, Completed, Claimed, Inactive)
