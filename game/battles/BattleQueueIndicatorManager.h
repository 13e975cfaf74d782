#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Tween.h"

#include <vector>

namespace Engine {
class GreyscaleEffect;
class Image;
}

namespace Battles::UI {

// One opponent of a fight; grey once he is beaten.
class BattleQueueIndicator : public Engine::Component {
public:
    float GetGrayscaleEffectFactor() const;
    void SetGrayscaleEffectFactor(float factor);
    void ResetIndicator() { SetGrayscaleEffectFactor(0); }
    void MarkCompleteInstant() { SetGrayscaleEffectFactor(1); }
    Engine::Tween DOMarkComplete(float duration);

private:
    Engine::Ref<Engine::Image> _image;
    Engine::Ref<Engine::GreyscaleEffect> _grayscale;

    REFLECTED
};

// The opponents of a fight in a row, as many as there are. It grows while one of them is crossed out.
class BattleQueueIndicatorManager : public Engine::Component {
public:
    void ResetIndicators();
    void SetupIndicators(int count, int beaten);
    void MarkTurnComplete(int opponentNumberThatWasBeaten);  // 1 is the first

private:
    float _originalScale = 1, _scaleUpValue = 2, _scaleUpDuration = 0.5f, _preMarkCompleteInterval = 0.2f, _markCompleteDuration = 1,
          _postMarkCompleteInterval = 0.2f, _scaleDownDuration = 0.5f;
    std::vector<Engine::Ref<BattleQueueIndicator>> _battleQueueIndicators;

    REFLECTED
};

}
