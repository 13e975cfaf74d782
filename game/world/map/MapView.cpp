#include "game/world/map/MapView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::MapView, UI::Views::View)
END
