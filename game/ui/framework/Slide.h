#pragma once
#include "engine/object/Ref.h"
#include "engine/routine/Ease.h"
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"

namespace Engine {
class Image;
class UiText;
}

namespace UI {

// One page of a told story: words that come, stay and go, perhaps with a picture that grows meanwhile. Seconds from the start of all.
struct Slide {
    Engine::Ref<Engine::Image> Background;  // may be missing, as may the words
    Engine::LocalizedString LocalizedText;
    float Delay = 0, FadeInTime = 1, StayTime = 3, FadeOutTime = 1;
    float EndScale = 1;  // of the picture
    Engine::Ease FadeInEase = Engine::Ease::InOutSine, FadeOutEase = Engine::Ease::InOutSine;

    // Over when nothing of it is left. Pages that overlap use two labels in turn.
    static Engine::Routine Show(Slide slide, Engine::Ref<Engine::UiText> label);
};

}
