#pragma once
#include "game/ui/framework/View.h"

namespace UI::Dungeon {

// To be built: what essence buys for all runs to come.
class DungeonPermanentUpgradesView : public UI::Views::View {
public:
    REFLECTED
};

}
