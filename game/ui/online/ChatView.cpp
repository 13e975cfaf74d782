#include "game/ui/online/ChatView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::Chat::ChatView, UI::Views::View)
END
