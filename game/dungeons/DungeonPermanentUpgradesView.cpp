#include "game/dungeons/DungeonPermanentUpgradesView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::Dungeon::DungeonPermanentUpgradesView, UI::Views::View)
END
