// The names of this folder's enumerations, for saves, content files and tools.
#include "engine/object/Reflect.h"
#include "game/ui/framework/RedeemType.h"

REFLECT_ENUM(RedeemType, GOLD, LEVEL, ITEM, SHARDS, BLOODSTONES, WORLDMOVE, LOGTOCRASHLYTICS, RELINK, BRUTALSTREAK, ESSENCE)
