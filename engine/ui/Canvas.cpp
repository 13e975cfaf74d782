/*
 * Keeps a list of the built canvases and fits the topmost ones to the screen, with the factor of a
 * scaler if there is one. Building a canvas, a call from its scaler and FitAllToScreen all end in
 * FitToScreen, which leaves nested canvases alone.
 */
#include "engine/ui/Canvas.h"

#include "engine/draw/Screen.h"
#include "engine/object/Reflect.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/RectTransform.h"

REFLECT(Engine::Canvas, Engine::UiComponent)
    FIELD(_sortingOrder)
END

namespace Engine {

static std::vector<Ref<Canvas>> all;

void Canvas::OnBuilt() {
    UiComponent::OnBuilt();
    // Refs whose canvas is gone test false; without this they would pile up in the list.
    std::erase_if(all, [](const auto& canvas) { return !canvas; });
    all.emplace_back(this);
    FitToScreen();
}

bool Canvas::IsRoot() const {
    const auto parent = Owner().Parent();
    return !parent || !parent->FindAbove<Canvas>();
}

Vector2 Canvas::PixelSize() const { return IsRoot() ? Screen::Size() : Rectangle().WorldBounds().Size(); }

float Canvas::ScaleFactor() const { return Owner().WorldScale().X; }

void Canvas::FitToScreen() {
    // A scaler may call before its canvas is built; OnBuilt then fits it.
    if (!IsBuilt() || !IsRoot()) return;
    const Vector2 screenSize = Screen::Size();
    const auto scaler = Get<CanvasScaler>();
    const float factor = scaler ? scaler->FactorFor(screenSize) : 1;
    Rectangle().SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    Rectangle().SetPivot({0.5f, 0.5f});
    Owner().SetLocalScale({factor, factor, 1});
    Owner().SetPosition(screenSize * 0.5f);
    // Units times factor fill the screen: 2560 by 1440 pixels at factor 2 are 1280 by 720 units.
    Rectangle().SetSizeDelta(screenSize / factor);
    if (std::exchange(_fittedSize, screenSize / factor) != screenSize / factor) TellContextChanged();
}

void Canvas::Narrow(UiContext& context) const {
    if (!IsRoot()) return;
    context.PixelsPerUnit = ScaleFactor();
    if (const auto scaler = Get<CanvasScaler>()) context.SmallestLetters = scaler->SmallestLettersOn(Screen::Size());
}

void Canvas::FitAllToScreen() {
    // A canvas built while these are fitted would change the list under the loop, hence the copy.
    const auto canvases = all;
    for (const auto& canvas : canvases)
        if (canvas) canvas->FitToScreen();
}

std::vector<Ref<Canvas>> Canvas::InDrawingOrder() {
    std::vector<Ref<Canvas>> sheets;
    for (const auto& canvas : all)
        if (canvas && canvas->IsActiveAndEnabled() && canvas->IsSheetOfItsOwn()) sheets.push_back(canvas);
    // Stable, so that sheets of equal order stay in the order they were built.
    std::stable_sort(sheets.begin(), sheets.end(), [](const auto& a, const auto& b) { return a->_sortingOrder < b->_sortingOrder; });
    return sheets;
}

}
