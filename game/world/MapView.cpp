/*
 * Registers the view for reflection under its base, with no fields listed.
 */
#include "game/world/MapView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::MapView, UI::Views::View)
END
