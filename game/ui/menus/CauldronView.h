#pragma once
#include "game/ui/framework/View.h"

namespace UI {

// To be built: the cauldron, which takes what has come out of tales and leaves shards.
class CauldronView : public UI::Views::View {
public:
    REFLECTED
};

}
