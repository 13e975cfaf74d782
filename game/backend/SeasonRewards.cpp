/*
 * Lists the chest's fields, so that they can be read by name.
 */
#include "game/backend/SeasonRewards.h"

#include "engine/object/Reflect.h"

REFLECT(Backend::SeasonRewards)
    FIELD(gold)
    FIELD(shards)
END
