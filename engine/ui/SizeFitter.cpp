#include "engine/ui/SizeFitter.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

REFLECT(Engine::SizeFitter, Engine::UiComponent)
    FIELD(_fitsWidth)
    FIELD(_fitsHeight)
    FIELD(_spare)
END

namespace Engine {

// The screen was turned, or is shared: there is more room around it, or less.
void SizeFitter::OnContextChanged() {
    UiComponent::OnContextChanged();
    if (_spare) MarkLayout();
}

void SizeFitter::FitItself(Axis axis) {
    if (!(axis == Axis::Horizontal ? _fitsWidth : _fitsHeight)) return;
    float size = Rectangle().PreferredSize(axis);
    const RectTransform* const outer = Rectangle().Outer();
    if (axis == Axis::Horizontal && _spare && outer) size = std::min(size, outer->Width() - *_spare);
    Rectangle().SetSize(axis, size);
}

}
