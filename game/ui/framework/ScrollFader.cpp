/*
 * Sets how strongly the fades at the edges of a scroll view show, by how far it is scrolled.
 * Enabling and scrolling only raise a flag, and OnLate then does the work once, however often the
 * position changed in between.
 */
#include "game/ui/framework/ScrollFader.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"

REFLECT(UI::Util::ScrollFader, Engine::Component)
    FIELD(_scrollRect)
    FIELD(_fadeUpper)
    FIELD(_fadeLower)
    FIELD(_fadeLeft)
    FIELD(_fadeRight)
END

namespace UI::Util {

void ScrollFader::OnCreated() {
    Component::OnCreated();
    if (!_scrollRect) _scrollRect = Get<Engine::ScrollView>();
}

void ScrollFader::OnStarted() {
    Component::OnStarted();
    _scrollRect->PositionChanged.Add(Engine::Bind<&ScrollFader::OnPositionChanged>(this));
}

void ScrollFader::OnEnabled() {
    Component::OnEnabled();
    _needsUpdate = true;
}

void ScrollFader::OnLate() {
    if (_needsUpdate) UpdateFade();
}

void ScrollFader::UpdateFade() {
    const auto show = [](const Engine::Ref<Engine::Image>& fade, bool isShown, float alpha) {
        if (!fade) return;
        fade->SetAlpha(alpha);
        fade->Owner().SetActive(isShown);
    };
    const Engine::Vector2 position = _scrollRect->NormalizedPosition(), content = _scrollRect->Content()->Size();
    // Without a viewport of its own, the scroll view's whole rectangle counts as the window.
    const Engine::Vector2 window = _scrollRect->Viewport() ? _scrollRect->Viewport()->Size() : _scrollRect->Rectangle().Size();
    const bool isVertical = _scrollRect->IsVertical() && content.Y > window.Y,
               isHorizontal = _scrollRect->IsHorizontal() && content.X > window.X;
    // A fade is active only if the content is larger than the window in a direction that scrolls.
    // Its strength follows the position: at Y = 0.75 the upper one has 0.25 and the lower one
    // 0.75, and at Y = 1 the upper one is clear.
    show(_fadeUpper, isVertical, 1 - position.Y);
    show(_fadeLower, isVertical, position.Y);
    show(_fadeLeft, isHorizontal, position.X);
    show(_fadeRight, isHorizontal, 1 - position.X);
    _needsUpdate = false;
}

}
