#include "game/dungeons/DungeonLootPopup.h"

#include "engine/object/Reflect.h"

REFLECT(UI::Dungeon::DungeonLootPopup, ControllerSupport::PriorityComponent)
END
