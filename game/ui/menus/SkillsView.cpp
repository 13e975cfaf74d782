#include "game/ui/menus/SkillsView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::SkillsView, Engine::Component)
END
