/*
 * Fades one canvas group in to cover the game and out to uncover it. Both directions first kill
 * the tweens on that group, so the latest call wins, and both switch input at once while the alpha
 * takes its time. The picture and the tip are chosen before the group becomes active.
 */
#include "game/ui/framework/GlobalFader.h"

#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"

REFLECT(UI::GlobalFader, ControllerSupport::PriorityComponent)
    FIELD(_fadeGroup)
    FIELD(_randomBackgrounds)
    FIELD(_randomLocalizedStrings)
    FIELD(_text)
END

namespace UI {

Engine::Tween GlobalFader::FadeOut(float duration, int useSpecificBackground) {
    // A running FadeIn would otherwise finish later and switch the new cover off.
    Engine::Tween::KillAll(_fadeGroup.Get());
    _fadeGroup->SetInteractable(true);
    _fadeGroup->SetBlocksHits(true);
    if (useSpecificBackground < 0) RandomizeBackground();
    else SetSpecificBackground(useSpecificBackground);
    RandomizeText();
    _fadeGroup->Owner().SetActive(true);
    return Engine::FadeTo(*_fadeGroup, 1, duration);
}

Engine::Tween GlobalFader::FadeIn(float duration) {
    Engine::Tween::KillAll(_fadeGroup.Get());
    // Input goes back to the game at the start of the uncovering, while the picture is still
    // fading.
    _fadeGroup->SetInteractable(false);
    _fadeGroup->SetBlocksHits(false);
    return Engine::FadeTo(*_fadeGroup, 0, duration).OnComplete({this, [this] { _fadeGroup->Owner().SetActive(false); }});
}

void GlobalFader::SetSpecificBackground(int index) {
    const int count = static_cast<int>(_randomBackgrounds.size());
    // One background stays on and the rest go off. With three of them, index 7 shows the last;
    // with none the loop doesn't run, so clamp isn't called with its bounds reversed.
    for (int i = 0; i < count; ++i) _randomBackgrounds[static_cast<std::size_t>(i)]->SetActive(i == std::clamp(index, 0, count - 1));
}

void GlobalFader::RandomizeBackground() {
    if (!_randomBackgrounds.empty()) SetSpecificBackground(Engine::Random::Range(0, static_cast<int>(_randomBackgrounds.size())));
}

void GlobalFader::RandomizeText() {
    if (!_text || _randomLocalizedStrings.empty()) return;
    const int index = Engine::Random::Range(0, static_cast<int>(_randomLocalizedStrings.size()));
    _text->SetText(_randomLocalizedStrings[static_cast<std::size_t>(index)].Get());
}

}
