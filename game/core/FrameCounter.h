#pragma once
#include "engine/object/Component.h"

#include <array>

namespace Engine {
class UiText;
}

// Shows how many pictures a second the game draws, now and over the last minute.
class FrameCounter : public Engine::Component {
protected:
    void OnFrame() override;

private:
    Engine::Ref<Engine::UiText> _label;
    int _frames = 0;
    float _elapsedTime = 0;
    std::array<int, 60> _frameHistory{};
    std::size_t _frameHistoryIndex = 0, _frameHistoryCount = 0;

    REFLECTED
};
