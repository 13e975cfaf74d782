/*
 * Fits a rectangle's anchors to the free part of the screen. Now gathers what the fit depends on:
 * the parent's bounds, the safe area and the orientation. Fit stores that and sets the anchors
 * from it, and OnLate compares the stored state with the present one, so the work and the event
 * come only after a change.
 */
#include "game/ui/framework/SafeAreaHelper.h"

#include "engine/draw/Screen.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "game/util/FloatExtensions.h"

REFLECT_ENUM(UI::Util::SafeAreaConformity, None, Left, Right, Top, Bottom, ExcludeRight, ExcludeLeft, All)
REFLECT(UI::Util::SafeAreaHelperData)
    FIELD(ScreenOrientation)
    FIELD(Conformity)
END
REFLECT(UI::Util::SafeAreaHelper, Engine::Component)
    FIELD(_iosConformity)
    FIELD(_androidConformity)
    FIELD(_rectTransform)
    FIELD(_canvas)
    FIELD(OnSafeAreaChanged)
END

namespace UI::Util {

// Held on its side, a phone has its notch left or right; the other side may go to the edge.
SafeAreaHelper::SafeAreaHelper()
    : _iosConformity{{Engine::ScreenOrientation::LandscapeLeft, SafeAreaConformity::ExcludeRight},
          {Engine::ScreenOrientation::LandscapeRight, SafeAreaConformity::ExcludeLeft}},
      _androidConformity(_iosConformity) {}

void SafeAreaHelper::OnStarted() {
    Component::OnStarted();
    if (!_rectTransform) _rectTransform = Engine::RectTransform::Of(Owner());
    if (!_canvas) _canvas = Owner().FindAbove<Engine::Canvas>();
    Fit();
}

// The phone is turned, the chat opens beside it.
void SafeAreaHelper::OnLate() {
    if (Now() != _fitted) Fit();
}

SafeAreaHelper::Room SafeAreaHelper::Now() const {
    // This equals the state before a first fit, so without a canvas or rectangle OnLate has
    // nothing to do.
    if (!_canvas || !_rectTransform) return {};
    const Engine::Vector2 screen = _canvas->PixelSize();
    const auto* const parent = _rectTransform->Outer();
    return {
        parent ? parent->WorldBounds() : Engine::Rect{0, 0, screen.X, screen.Y}, Engine::Screen::SafeArea(), Engine::Screen::Orientation()};
}

void SafeAreaHelper::Fit() {
    namespace FloatExtensions = ::Util::ExtensionMethods::FloatExtensions;
    // Stored before the test for an empty room, so such a room isn't tried again until something
    // changes.
    _fitted = Now();
    const Engine::Rect &room = _fitted.Parent, &area = _fitted.SafeArea;
    if (room.Width <= 0 || room.Height <= 0) return;
    // Where an edge of the safe area lies within the parent, from 0 to 1. In a parent from 0 to
    // 2000, an edge at 100 gives 0.05. If the parent starts at 300, the same edge lies before it
    // and gives 0: no margin is needed.
    const auto share = [](float place, float from, float size) { return std::clamp((place - from) / size, 0.0f, 1.0f); };
    const Engine::Vector2 low{share(area.X, room.X, room.Width), share(area.Y, room.Y, room.Height)},
        high{share(area.Right(), room.X, room.Width), share(area.Top(), room.Y, room.Height)};
    // Measured before the rule is applied, so it also tells of a margin on a side that the rule
    // lets run to the edge.
    _hasHorizontalSafeArea = FloatExtensions::ApproximatelyGreaterThan(low.X, 0) || FloatExtensions::ApproximatelyLessThan(high.X, 1);

    const auto rule = std::find_if(_androidConformity.begin(), _androidConformity.end(),
        [this](const SafeAreaHelperData& data) { return data.ScreenOrientation == _fitted.Orientation; });
    const auto conformity = rule == _androidConformity.end() ? SafeAreaConformity::None : rule->Conformity;
    const auto follows = [&](SafeAreaConformity side) { return SafeAreaConformityExtensions::HasAnyFlag(conformity, side); };
    // A side that isn't followed stays at the parent's edge. ExcludeRight is 13, that is 1 + 4 +
    // 8: left, top and bottom move in, the right stays at 1.
    _rectTransform->SetAnchors({follows(SafeAreaConformity::Left) ? low.X : 0, follows(SafeAreaConformity::Bottom) ? low.Y : 0},
        {follows(SafeAreaConformity::Right) ? high.X : 1, follows(SafeAreaConformity::Top) ? high.Y : 1});
    // Comes after the anchors are set, so listeners find the new placement.
    OnSafeAreaChanged.Invoke();
}

}
