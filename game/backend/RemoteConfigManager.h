#pragma once
#include "engine/object/Component.h"

namespace Backend {

// Switches and numbers that the makers can change without a new version.
class RemoteConfigManager : public Engine::Component {
public:
    static Engine::Ref<RemoteConfigManager> Instance;
    int GetLowMemoryThreshold() const { return 500; }

    REFLECTED
};

}
