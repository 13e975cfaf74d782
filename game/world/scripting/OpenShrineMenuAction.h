#pragma once
#include "game/world/scripting/CustomAction.h"

namespace World::Actions {

// The player rests at the shrine where he stands.
class OpenShrineMenuAction : public CustomAction {
protected:
    void InvokeInternal() override;

    REFLECTED
};

}
