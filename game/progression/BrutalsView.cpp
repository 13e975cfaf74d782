#include "game/progression/BrutalsView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::Brutals::BrutalsView, UI::Views::View)
END
