#pragma once
#include "engine/object/Component.h"
#include "engine/object/DesignerEvent.h"
#include "game/util/ScreenChecker.h"

#include <vector>

namespace Engine {
class Canvas;
class RectTransform;
}

namespace UI::Util {

// Flags: the sides that keep clear of notches and rounded corners.
enum class SafeAreaConformity { None = 0, Left = 1, Right = 2, Top = 4, Bottom = 8, ExcludeRight = 13, ExcludeLeft = 14, All = 15 };
using SafeAreaConformityExtensions = ::Util::FlagExtensions<SafeAreaConformity>;

struct SafeAreaHelperData {
    Engine::ScreenOrientation ScreenOrientation{};
    SafeAreaConformity Conformity = SafeAreaConformity::None;
};

// Pulls a rectangle in to the part of the screen that is free, side by side as the screen is held. Held in a way that has no rule, it
// covers all.
class SafeAreaHelper : public Engine::Component {
public:
    SafeAreaHelper();

    Engine::DesignerEvent<> OnSafeAreaChanged;
    // There is a margin at the left or right edge.
    bool HasHorizontalSafeArea() const { return _hasHorizontalSafeArea; }

protected:
    void OnEnabled() override;
    void OnStarted() override;
    void OnDisabled() override;

private:
    void OnScreenChanged(::Util::ScreenChangeType change);
    void Fit();

    std::vector<SafeAreaHelperData> _iosConformity, _androidConformity;
    Engine::Ref<Engine::RectTransform> _rectTransform;
    Engine::Ref<Engine::Canvas> _canvas;
    bool _hasHorizontalSafeArea = false, _wasStarted = false;

    REFLECTED
};

}
