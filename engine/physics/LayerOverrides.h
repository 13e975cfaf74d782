#pragma once
#include "engine/scene/LayerMask.h"

namespace Engine {

// How one collider deals with the layers of others. Whom it neither includes nor excludes is left to the project's table of
// layers that collide (Physics.h).
struct LayerOverrides {
    int Priority = 0;  // where two colliders disagree the higher one decides; equal ones don't collide
    LayerMask Include{}, Exclude{};
    LayerMask ForceSend = LayerMask::Everything();       // whom it pushes
    LayerMask ForceReceive = LayerMask::Everything();    // who pushes it
    LayerMask ContactCapture = LayerMask::Everything();  // whose touch is noticed
    LayerMask Callback = LayerMask::Everything();        // and reported; triggers need both
};

}
