#include "game/ui/framework/NotificationsManager.h"

#include "engine/object/Reflect.h"

REFLECT(UI::NotificationsManager, Engine::Component)
END

