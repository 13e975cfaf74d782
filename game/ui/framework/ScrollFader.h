#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

namespace Engine {
class Image;
class ScrollView;
}

namespace UI::Util {

// Shades the edges of a scroll view behind which there is more.
class ScrollFader : public Engine::Component {
public:
    void UpdateFade();

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnEnabled() override;
    void OnLate() override;

private:
    void OnPositionChanged(Engine::Vector2 /*position*/) { _needsUpdate = true; }

    Engine::Ref<Engine::ScrollView> _scrollRect;
    Engine::Ref<Engine::Image> _fadeUpper, _fadeLower, _fadeLeft, _fadeRight;
    bool _needsUpdate = false;

    REFLECTED
};

}
