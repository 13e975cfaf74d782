#pragma once
#include "game/ui/framework/View.h"

namespace UI {

// To be built: the shelves at every shrine, beside the player's bag.
class StorageView : public UI::Views::View {
public:
    // Fills both anew, after anything has moved.
    void Load();

    REFLECTED
};

}
