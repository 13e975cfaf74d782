#pragma once
#include "game/ui/framework/View.h"

namespace UI::Dungeon {

// To be built: the gate before a run: how hard it will be, and what that earns.
class DungeonPortalView : public UI::Views::View {
public:
    REFLECTED
};

}
