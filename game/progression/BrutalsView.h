#pragma once
#include "game/ui/framework/View.h"

namespace UI::Brutals {

// To be built: the great hunts, those of the world and that of the day.
class BrutalsView : public Views::View {
public:
    REFLECTED
};

}
