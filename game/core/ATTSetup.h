#pragma once
#include "engine/object/Component.h"

namespace Util {

// Starts the analytics of how far players come.
class ATTSetup : public Engine::Component {
protected:
    void OnStarted() override;

    REFLECTED
};

}
