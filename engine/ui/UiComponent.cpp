/*
 * Ties a component to its object's rectangle, through which it takes part in layout and learns its
 * context.
 */
#include "engine/ui/UiComponent.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"

REFLECT(Engine::UiComponent, Engine::Component)
END

namespace Engine {

void UiComponent::OnBuilt() {
    _rectangle = Owner().GetOrAdd<RectTransform>();
    _rectangle->AddPart(*this);
}

UiContext UiComponent::Context() const {
    UiContext context;
    // Starts at its own rectangle and goes outwards, each one narrowing the same context. Without
    // a rectangle the defaults remain.
    for (const RectTransform* rectangle = _rectangle.Get(); rectangle; rectangle = rectangle->Outer()) rectangle->Narrow(context);
    return context;
}

void UiComponent::TellContextChanged() {
    if (_rectangle) _rectangle->TellContextChanged();
}

void UiComponent::MarkLayout() {
    if (_rectangle) Layout::Mark(*_rectangle);
}

}
