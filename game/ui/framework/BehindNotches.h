#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

namespace Engine {
class RectTransform;
}

namespace UI::Util {

// Reaches as far as its page would without notches: what dims the world does so behind them, too. It belongs into something that fills all
// that SafeAreaHelper leaves.
class BehindNotches : public Engine::Component {
protected:
    void OnEnabled() override;
    void OnLate() override;

private:
    Engine::Ref<Engine::RectTransform> _safe;
    Engine::Vector2 _low, _high{1, 1};

    REFLECTED
};

}
