#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

namespace Engine {
class ScrollView;
}

namespace UI::Util {

// Shows a text that is too long for its line: runs to its end, rests, and comes back.
class AutoScrollRect : public Engine::Component {
protected:
    void OnEnabled() override;

private:
    Engine::Routine ScrollRoutine();

    Engine::Ref<Engine::ScrollView> _scrollRect;
    float _startDelay = 1, _timeToScroll = 2, _timeToStayAtEnd = 1, _timeToScrollBack = 0.2f;

    REFLECTED
};

}
