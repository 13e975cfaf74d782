#include "game/progression/NoticePopup.h"

#include "engine/object/Reflect.h"

REFLECT(UI::Noticeboard::NoticePopup, ControllerSupport::PriorityComponent)
END
