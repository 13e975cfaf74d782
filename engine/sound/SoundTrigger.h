#pragma once
#include "engine/object/Component.h"
#include "engine/sound/SoundEvent.h"

namespace Engine {

// Makes its object heard from its start on: a spell's hiss, a river. Disabled before that, it stays silent. What goes on until it is
// stopped is heard only while it is enabled: a shower ends.
class SoundTrigger : public Component {
protected:
    void OnStarted() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Asset<SoundEvent> _event;
    bool _isStarted = false;

    REFLECTED
};

}
