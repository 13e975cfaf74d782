#include "game/progression/NoticeboardView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::Noticeboard::NoticeboardView, UI::Views::View)
END
