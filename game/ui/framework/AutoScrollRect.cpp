/*
 * Moves a scroll view from its start to its end and back for as long as its routine runs. Each
 * enabling starts the routine, which waits for the end of the frame before it first touches the
 * view.
 */
#include "game/ui/framework/AutoScrollRect.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/ScrollView.h"

REFLECT(UI::Util::AutoScrollRect, Engine::Component)
    FIELD(_scrollRect)
    FIELD(_startDelay)
    FIELD(_timeToScroll)
    FIELD(_timeToStayAtEnd)
    FIELD(_timeToScrollBack)
END

namespace UI::Util {

void AutoScrollRect::OnEnabled() {
    Component::OnEnabled();
    StartRoutine(ScrollRoutine());
}

Engine::Routine AutoScrollRect::ScrollRoutine() {
    co_await Engine::EndOfFrame();
    while (true) {
        // Sets the position anew in every frame, which also removes the small rest that the way
        // back may leave.
        for (float elapsed = 0; elapsed < _startDelay; elapsed += Engine::Time::UnscaledDelta()) {
            _scrollRect->SetHorizontalPosition(0);
            co_await Engine::NextFrame();
        }
        // Unscaled time keeps it moving when game time is slowed or stopped. With 2 seconds to
        // scroll, 0.5 elapsed gives position 0.25. A duration of 0 skips the loop, and with it the
        // division.
        for (float elapsed = 0; elapsed < _timeToScroll; elapsed += Engine::Time::UnscaledDelta()) {
            _scrollRect->SetHorizontalPosition(std::clamp(elapsed / _timeToScroll, 0.0f, 1.0f));
            co_await Engine::NextFrame();
        }
        _scrollRect->SetHorizontalPosition(1);
        co_await Engine::Seconds(_timeToStayAtEnd);
        for (float elapsed = 0; elapsed < _timeToScrollBack; elapsed += Engine::Time::UnscaledDelta()) {
            _scrollRect->SetHorizontalPosition(1 - std::clamp(elapsed / _timeToScrollBack, 0.0f, 1.0f));
            co_await Engine::NextFrame();
        }
    }
}

}
