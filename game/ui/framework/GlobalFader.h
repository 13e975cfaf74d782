#pragma once
#include "engine/object/Object.h"
#include "engine/routine/Tween.h"
#include "engine/text/Localization.h"
#include "game/input/PriorityComponent.h"

#include <vector>

namespace Engine {
class CanvasGroup;
class UiText;
}

namespace UI {

// A cover over the whole screen, with a picture and a tip. Touches and keys end at it from its first moment on.
class GlobalFader : public ControllerSupport::PriorityComponent {
public:
    // Covers the game. A background below 0 is picked by chance.
    Engine::Tween FadeOut(float duration, int useSpecificBackground = -1);
    // Uncovers it, and hides the cover at the end.
    Engine::Tween FadeIn(float duration);
    void SetSpecificBackground(int index);
    void RandomizeBackground();
    void RandomizeText();

private:
    Engine::Ref<Engine::CanvasGroup> _fadeGroup;
    std::vector<Engine::Ref<Engine::Object>> _randomBackgrounds;
    std::vector<Engine::LocalizedString> _randomLocalizedStrings;
    Engine::Ref<Engine::UiText> _text;

    REFLECTED
};

}
