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

// Pulls a rectangle in to the part of the screen that is free, side by side as the screen is held, and only as far as its parent's
// rectangle reaches under a notch. Held in a way that has no rule, it covers all.
class SafeAreaHelper : public Engine::Component {
public:
    SafeAreaHelper();

    Engine::DesignerEvent<> OnSafeAreaChanged;
    // There is a margin at the left or right edge.
    bool HasHorizontalSafeArea() const { return _hasHorizontalSafeArea; }

protected:
    void OnStarted() override;
    void OnLate() override;

private:
    // What it was fitted to.
    struct Room {
        Engine::Rect Parent, SafeArea;
        Engine::ScreenOrientation Orientation{};
        bool operator==(const Room&) const = default;
    };
    Room Now() const;
    void Fit();

    std::vector<SafeAreaHelperData> _iosConformity, _androidConformity;
    Engine::Ref<Engine::RectTransform> _rectTransform;
    Engine::Ref<Engine::Canvas> _canvas;
    bool _hasHorizontalSafeArea = false;
    Room _fitted;

    REFLECTED
};

}
