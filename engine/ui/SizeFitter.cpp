#include "engine/ui/SizeFitter.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

REFLECT(Engine::SizeFitter, Engine::UiComponent)
    FIELD(_fitsWidth)
    FIELD(_fitsHeight)
END

namespace Engine {

void SizeFitter::FitItself(Axis axis) {
    if (axis == Axis::Horizontal ? _fitsWidth : _fitsHeight) Rectangle().SetSize(axis, Rectangle().PreferredSize(axis));
}

}
