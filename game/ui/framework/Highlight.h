#pragma once
#include "engine/object/Ref.h"

namespace Engine {
class Object;
}

namespace UI {

// How a choice shows that the gamepad stands on it: it grows a little, in a bright frame.
struct Highlight {
    static void Show(Engine::Ref<Engine::Object> choice, bool isSelected, float selectedScale = 1.05f);
    static void ShowAtOnce(Engine::Ref<Engine::Object> choice, bool isSelected, float selectedScale = 1.05f);
    // The frame alone, for a choice that moves meanwhile: growing ends all its other movements.
    static void Frame(const Engine::Ref<Engine::Object>& choice, bool isSelected);
};

}
