/*
 * Fits the page on enabling and whenever its rectangle changes. For a stretched page with _width
 * 1000 in a room of 800 by 600, the size delta is (200, 150) and the scale 0.8: laid out at 1000
 * by 750, it fills the room exactly.
 */
#include "game/ui/framework/LeastWidth.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

#include <algorithm>

REFLECT(UI::Util::LeastWidth, Engine::UiComponent)
    FIELD(_width)
END

namespace UI::Util {

void LeastWidth::OnEnabled() {
    UiComponent::OnEnabled();
    Fit();
}

void LeastWidth::Fit() {
    const Engine::Vector2 room = Rectangle().Outer()->Size();
    const float scale = std::min(room.X / _width, 1.0f);
    Rectangle().SetSizeDelta(room / scale - room);
    Owner().SetLocalScale({scale, scale, 1});
    TellContextChanged();  // what is placed by its room may have another one
}

}
