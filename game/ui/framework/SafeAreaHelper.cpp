#include "game/ui/framework/SafeAreaHelper.h"

#include "engine/draw/Screen.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "game/core/signals/ScreenSignals.h"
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
    EVENT_FIELD(OnSafeAreaChanged)
END

namespace UI::Util {

using ::Core::Signals::Signals;

// Held on its side, a phone has its notch left or right; the other side may go to the edge.
SafeAreaHelper::SafeAreaHelper()
    : _iosConformity{{Engine::ScreenOrientation::LandscapeLeft, SafeAreaConformity::ExcludeRight},
          {Engine::ScreenOrientation::LandscapeRight, SafeAreaConformity::ExcludeLeft}},
      _androidConformity(_iosConformity) {}

void SafeAreaHelper::OnEnabled() {
    Component::OnEnabled();
    Signals::Get<::Core::Signals::OnScreenChanged>().AddListener(Engine::Bind<&SafeAreaHelper::OnScreenChanged>(this));
    // The phone may have been turned while the menu was closed.
    if (_wasStarted) Fit();
}

void SafeAreaHelper::OnStarted() {
    Component::OnStarted();
    _wasStarted = true;
    if (!_rectTransform) _rectTransform = Engine::RectTransform::Of(Owner());
    if (!_canvas) _canvas = Owner().FindAbove<Engine::Canvas>();
    Fit();
}

void SafeAreaHelper::OnDisabled() {
    Signals::Get<::Core::Signals::OnScreenChanged>().RemoveListener(Engine::Bind<&SafeAreaHelper::OnScreenChanged>(this));
    Component::OnDisabled();
}

void SafeAreaHelper::OnScreenChanged(::Util::ScreenChangeType change) {
    using enum ::Util::ScreenChangeType;
    const auto matters = static_cast<::Util::ScreenChangeType>(static_cast<int>(SafeArea) | static_cast<int>(Orientation));
    if (::Util::ScreenChangeTypeExtensions::HasAnyFlag(change, matters)) Fit();
}

void SafeAreaHelper::Fit() {
    namespace FloatExtensions = ::Util::ExtensionMethods::FloatExtensions;
    if (!_canvas || !_rectTransform) return;
    const Engine::Vector2 size = _canvas->PixelSize();
    const Engine::Rect area = Engine::Screen::SafeArea();
    const Engine::Vector2 low{area.X / size.X, area.Y / size.Y}, high{area.Right() / size.X, area.Top() / size.Y};
    _hasHorizontalSafeArea = FloatExtensions::ApproximatelyGreaterThan(low.X, 0) || FloatExtensions::ApproximatelyLessThan(high.X, 1);

    const auto rule = std::find_if(_androidConformity.begin(), _androidConformity.end(),
        [](const SafeAreaHelperData& data) { return data.ScreenOrientation == Engine::Screen::Orientation(); });
    const auto conformity = rule == _androidConformity.end() ? SafeAreaConformity::None : rule->Conformity;
    const auto follows = [&](SafeAreaConformity side) { return SafeAreaConformityExtensions::HasAnyFlag(conformity, side); };
    _rectTransform->SetAnchors({follows(SafeAreaConformity::Left) ? low.X : 0, follows(SafeAreaConformity::Bottom) ? low.Y : 0},
        {follows(SafeAreaConformity::Right) ? high.X : 1, follows(SafeAreaConformity::Top) ? high.Y : 1});
    OnSafeAreaChanged.Invoke();
}

}
