#include "game/dungeons/DungeonPortalView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::Dungeon::DungeonPortalView, UI::Views::View)
END
