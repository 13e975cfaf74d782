// The names of this folder's enumerations, for saves, content files and tools.
#include "engine/object/Reflect.h"
#include "game/backend/ActiveMatchComplaint.h"
#include "game/backend/EventID.h"
#include "game/backend/EventModifierType.h"
#include "game/backend/FailureType.h"
#include "game/backend/MatchState.h"
#include "game/backend/MatchType.h"
#include "game/backend/MessageState.h"

// Each list gives the names of one enumeration's values. For FailureType, EventID and
// EventModifierType they stand in the order of their headers, beginning with the value 0. Whoever
// adds or renames a value there has to change the list here as well.
REFLECT_ENUM(Backend::FailureType, Hard, Soft)
REFLECT_ENUM(Backend::MatchType, RANKED, FRIENDLY)
REFLECT_ENUM(Backend::MatchState, STARTED, ACTIVE, COMPLETED)
REFLECT_ENUM(Backend::MessageState, Pending, Approved)
REFLECT_ENUM(
    Backend::ActiveMatchComplaint, None, HealthDesync, OpponentDidNotTakeTurn, OpponentCanNotAffordAbilities, OpponentDoesNotHaveAbility)
REFLECT_ENUM(Backend::EventID, None, DungeonsUpdate, AbyssalPhaseWeekend, AbyssalEvent, AbyssalWeaponDropChance, HalloweenEvent)
REFLECT_ENUM(Backend::EventModifierType, None, ExtraEssence, AbyssalWeaponDropChance)
