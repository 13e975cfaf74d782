#pragma once
#include "game/ui/framework/View.h"

namespace UI {

// The world map.
class MapView : public UI::Views::View {
public:
    REFLECTED
};

}
