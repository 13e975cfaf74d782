#include "game/ui/online/Leaderboard.h"

#include "engine/object/Reflect.h"

REFLECT(UI::Leaderboard, ControllerSupport::PriorityComponent)
END
