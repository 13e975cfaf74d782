/*
 * Shows how many opponents a fight has and how many are beaten. SetupIndicators puts the whole row
 * into a given state, and MarkTurnComplete plays the crossing out of one opponent as a sequence:
 * the row grows, the indicator turns grey, the row shrinks back. Both scale the same object, so
 * each first kills the tweens still running on it.
 */
#include "game/battles/BattleQueueIndicatorManager.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiEffect.h"

REFLECT(Battles::UI::BattleQueueIndicator, Engine::Component)
    FIELD(_image)
    FIELD(_grayscale)
END
REFLECT(Battles::UI::BattleQueueIndicatorManager, Engine::Component)
    FIELD(_originalScale)
    FIELD(_scaleUpValue)
    FIELD(_scaleUpDuration)
    FIELD(_preMarkCompleteInterval)
    FIELD(_markCompleteDuration)
    FIELD(_postMarkCompleteInterval)
    FIELD(_scaleDownDuration)
    FIELD(_battleQueueIndicators)
END

namespace Battles::UI {

static constexpr float GreyTint = 0.5f;

// --- one opponent ---

float BattleQueueIndicator::GetGrayscaleEffectFactor() const { return _grayscale->Factor(); }

void BattleQueueIndicator::SetGrayscaleEffectFactor(float factor) {
    _grayscale->SetFactor(factor);
    // The tint falls from 1 to GreyTint as the factor rises: 0 gives 1, 0.5 gives 0.75 and 1 gives
    // 0.5. Alpha gets it too, so a beaten opponent also turns half transparent. The clamp keeps
    // the colour in range if a tween overshoots.
    const float tint = 1 + std::clamp(factor, 0.0f, 1.0f) * (GreyTint - 1);
    _image->SetColor({tint, tint, tint, tint});
}

Engine::Tween BattleQueueIndicator::DOMarkComplete(float duration) {
    Engine::Sequence sequence;
    sequence.Append(Engine::PunchScale(_image->Owner(), {0.2f, 0.2f, 0}, duration, 0, 1));
    // Joined, not appended: the punch and the greying run side by side and take the same time. The
    // greying sets out from the present factor.
    sequence.Join(Engine::Tween::To(
        this, [this] { return GetGrayscaleEffectFactor(); }, [this](float factor) { SetGrayscaleEffectFactor(factor); }, 1.0f, duration));
    sequence.SetLink(&Owner());
    return sequence;
}

// --- the row ---

static Engine::Vector3 Scale(float scale) { return {scale, scale, scale}; }

void BattleQueueIndicatorManager::ResetIndicators() {
    for (const auto& indicator : _battleQueueIndicators) {
        indicator->ResetIndicator();
        indicator->Owner().SetActive(false);
    }
}

void BattleQueueIndicatorManager::SetupIndicators(int count, int beaten) {
    for (std::size_t i = 0; i < _battleQueueIndicators.size(); ++i) {
        const int number = static_cast<int>(i);
        // With a count of 3 and 1 beaten, the first is grey, the next two are coloured and the
        // others are hidden.
        _battleQueueIndicators[i]->SetGrayscaleEffectFactor(number < beaten ? 1 : 0);
        _battleQueueIndicators[i]->Owner().SetActive(number < count);
    }
    Engine::Tween::KillAll(&Owner());
    // The row appears large at once and shrinks to its usual size after a second.
    Owner().SetLocalScale(Scale(_scaleUpValue));
    Engine::ScaleTo(Owner(), Scale(_originalScale), _scaleDownDuration).SetDelay(1);
}

void BattleQueueIndicatorManager::MarkTurnComplete(int opponentNumberThatWasBeaten) {
    const int index = opponentNumberThatWasBeaten - 1;
    // Numbers start at 1, so 0 or one past the row is ignored and the row doesn't move.
    if (index < 0 || index >= static_cast<int>(_battleQueueIndicators.size())) return;
    Engine::Tween::KillAll(&Owner());
    // With the default times this takes 0.5 + 0.2 + 1 + 0.2 + 0.5 = 2.4 seconds.
    Engine::Sequence sequence;
    sequence.Append(Engine::ScaleTo(Owner(), Scale(_scaleUpValue), _scaleUpDuration));
    sequence.AppendInterval(_preMarkCompleteInterval);
    sequence.Append(_battleQueueIndicators[static_cast<std::size_t>(index)]->DOMarkComplete(_markCompleteDuration));
    sequence.AppendInterval(_postMarkCompleteInterval);
    sequence.Append(Engine::ScaleTo(Owner(), Scale(_originalScale), _scaleDownDuration));
    sequence.SetLink(&Owner());
}

}
