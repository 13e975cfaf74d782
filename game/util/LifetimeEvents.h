#pragma once
#include "engine/object/Component.h"
#include "engine/object/DesignerEvent.h"

namespace Util {

// Lets designers act on an object's start, its coming and going, and its end.
class LifetimeEvents : public Engine::Component {
public:
    Engine::DesignerEvent<>& OnStart() { return _onStart; }
    Engine::DesignerEvent<>& OnEnable() { return _onEnable; }
    Engine::DesignerEvent<>& OnDisable() { return _onDisable; }

protected:
    void OnStarted() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    Engine::DesignerEvent<> _onStart, _onEnable, _onDisable, _onDestroy;

    REFLECTED
};

}
