#include "game/dialogue/CustomLineView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::CustomLineView, Engine::Component)
END
