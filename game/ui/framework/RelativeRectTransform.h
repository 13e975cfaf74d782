#pragma once
#include "engine/object/Component.h"

namespace Engine {
class RectTransform;
}

namespace UI::Util {

enum class RelativeRectTransformSide { Left = 0, Right, Top, Bottom };

// Pins one side of its rectangle to a side of another one, wherever that stands.
class RelativeRectTransform : public Engine::Component {
protected:
    void OnCreated() override;
    void OnLate() override;

private:
    Engine::Ref<Engine::RectTransform> _relativeTransform;
    RelativeRectTransformSide _localSide = RelativeRectTransformSide::Left, _relativeSide = RelativeRectTransformSide::Left;
    float _offset = 0;
    Engine::Ref<Engine::RectTransform> _rectTransform;

    REFLECTED
};

// Is always as wide or high as another rectangle.
class FollowRectSize : public Engine::Component {
protected:
    void OnCreated() override;
    void OnLate() override;

private:
    Engine::Ref<Engine::RectTransform> _rectTransformToFollow;
    bool _followWidth = false, _followHeight = false;
    Engine::Ref<Engine::RectTransform> _rectTransform;

    REFLECTED
};

}
