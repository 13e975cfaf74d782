#pragma once
#include "engine/object/Component.h"

// Lifts its object out of its parent, once, where it stands.
class MoveOutsideOnStart : public Engine::Component {
protected:
    void OnStarted() override;

private:
    int jumpOutLevels = 1;  // 1: beside its parent

    REFLECTED
};
