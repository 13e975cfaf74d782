/*
 * Plays one page as a routine: the waits set the timing while the tweens run beside them. Picture
 * and words are each optional and fade together.
 */
#include "game/ui/framework/Slide.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"

REFLECT(UI::Slide)
    FIELD(Background)
    FIELD(LocalizedText)
    FIELD(Delay)
    FIELD(FadeInTime)
    FIELD(StayTime)
    FIELD(FadeOutTime)
    FIELD(EndScale)
    FIELD(FadeInEase)
    FIELD(FadeOutEase)
END

namespace UI {

// The slide is taken by value, since a reference could dangle once the routine waits and the
// caller moves on.
Engine::Routine Slide::Show(Slide slide, Engine::Ref<Engine::UiText> label) {
    if (slide.Delay > 0) co_await Engine::Seconds(slide.Delay);
    const bool hasWords = !slide.LocalizedText.IsEmpty();
    const auto fade = [&](float alpha, float duration, Engine::Ease ease) {
        if (slide.Background) Engine::FadeTo(*slide.Background, alpha, duration).SetEase(ease);
        if (!hasWords) return;
        // The page before may still be on its way out on this label.
        Engine::Tween::KillAll(label.Get());
        Engine::FadeTo(*label, alpha, duration).SetEase(ease);
    };
    if (slide.Background)
        Engine::ScaleTo(slide.Background->Owner(), Engine::Vector3(slide.EndScale, slide.EndScale, slide.EndScale),
            slide.FadeInTime + slide.StayTime + slide.FadeOutTime)
            .SetEase(Engine::Ease::Linear);
    if (hasWords) label->SetText(slide.LocalizedText.Get());
    fade(1, slide.FadeInTime, slide.FadeInEase);
    // FadeTo only starts a tween, so this wait covers the fade as well: by default 1 + 3 = 4
    // seconds, then 1 more for fading out.
    co_await Engine::Seconds(slide.FadeInTime + slide.StayTime);
    fade(0, slide.FadeOutTime, slide.FadeOutEase);
    co_await Engine::Seconds(slide.FadeOutTime);
}

}
