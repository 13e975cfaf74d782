#pragma once
#include "engine/object/Component.h"

#include <string>

// A clock for all shaders, "UnscaledTime": it runs on in pauses, and begins anew with each scene.
class UnscaledTime : public Engine::Component {
protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void Restart(std::string scene = {});
    double startTime = 0;

    REFLECTED
};
