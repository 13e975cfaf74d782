#include "game/dialogue/CustomOptionsListView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::CustomOptionsListView, Engine::Component)
END
