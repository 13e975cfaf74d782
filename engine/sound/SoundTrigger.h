#pragma once
#include "engine/object/Component.h"
#include "engine/sound/SoundEvent.h"

namespace Engine {

// Makes its object heard from its start on: a spell's hiss, a river. Disabled before that, it stays silent.
class SoundTrigger : public Component {
protected:
    void OnStarted() override;

private:
    Asset<SoundEvent> _event;

    REFLECTED
};

}
