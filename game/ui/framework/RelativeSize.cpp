/*
 * Measures by the given rectangle if there is one, otherwise by the one around the helper's own,
 * or yields a default vector.
 */
#include "game/ui/framework/RelativeSize.h"

#include "engine/ui/RectTransform.h"

namespace UI::Util {

Engine::Vector2 ReferenceSizeOf(const Engine::Component& helper, const Engine::Ref<Engine::RectTransform>& reference) {
    if (reference) return reference->Size();
    const auto* const own = Engine::RectTransform::Of(helper.Owner());
    return own && own->Outer() ? own->Outer()->Size() : Engine::Vector2();
}

}
