#include "game/ui/menus/QuestLogView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::QuestLogView, Engine::Component)
END
