/*
 * Stretches its rectangle beyond the safe area, back to the edges of the page, by turning those
 * edges into anchors. OnLate repeats this whenever the anchors of the safe area change.
 */
#include "game/ui/framework/BehindNotches.h"

#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "game/ui/framework/SafeAreaHelper.h"

REFLECT(UI::Util::BehindNotches, Engine::Component)
END

namespace UI::Util {

void BehindNotches::OnEnabled() {
    Component::OnEnabled();
    if (const auto helper = Owner().FindAbove<SafeAreaHelper>()) _safe = Engine::RectTransform::Of(helper->Owner());
    OnLate();
}

void BehindNotches::OnLate() {
    if (!_safe || (_safe->AnchorMin() == _low && _safe->AnchorMax() == _high)) return;
    // Remembered before the size is tested, so an empty area is not tried again until it changes.
    _low = _safe->AnchorMin();
    _high = _safe->AnchorMax();
    const Engine::Vector2 size = _high - _low;
    if (size.X <= 0 || size.Y <= 0) return;
    const auto seenFromInside = [&](Engine::Vector2 place) {
        return Engine::Vector2{(place.X - _low.X) / size.X, (place.Y - _low.Y) / size.Y};
    };
    // Anchors may lie outside 0 to 1: a safe area from 0.1 to 0.9 is 0.8 wide, so the edges become
    // -0.125 and 1.125.
    Get<Engine::RectTransform>()->SetAnchors(seenFromInside({0, 0}), seenFromInside({1, 1}));
}

}
