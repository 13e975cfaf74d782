#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Tween.h"

// The root of the world scene's interface.
class UIManager : public Engine::Component {
public:
    // Covers the picture, and uncovers it. No tween: nobody has to wait.
    Engine::Tween FadeOut(float duration = 0.5f);
    Engine::Tween FadeIn(float duration = 0.5f);

    REFLECTED
};
