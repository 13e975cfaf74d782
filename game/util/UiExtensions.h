#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"

namespace Engine {
class Button;
class Graphic;
class RectTransform;
class ScrollView;
class Slider;
class Toggle;
}

namespace Util::ExtensionMethods {

struct ScrollRectExtensions {
    // Brings the target to the middle of the view, as far as the content's ends allow.
    static void ScrollToElement(Engine::Ref<Engine::ScrollView> view, Engine::Ref<Engine::RectTransform> target);
    // Slides a row no further than the target needs to be seen, with something of its neighbour.
    static void ScrollIntoView(Engine::Ref<Engine::ScrollView> view, Engine::Ref<Engine::RectTransform> target);
    // In a fifth of a second; 0 is the left end, 1 the right one.
    static void ScrollToHorizontalPosition(Engine::Ref<Engine::ScrollView> view, float position);
    // By a distance in the content's own units.
    static void Scroll(Engine::Ref<Engine::ScrollView> view, Engine::Vector2 direction);
};

struct RectExtensions {
    static float OverlapArea(const Engine::Rect& a, const Engine::Rect& b);
};

struct RectTransformExtensions {
    static Engine::Rect GetWorldRect(Engine::Ref<Engine::RectTransform> rectangle);
    // Lays the rectangle out anew after so many frames, when what it holds has settled.
    static Engine::RoutineHandle RebuildInFrames(Engine::Ref<Engine::RectTransform> rectangle, int frames);
    static Engine::Routine RebuildInFramesRoutine(Engine::Ref<Engine::RectTransform> rectangle, int frames);
};

struct EventSystemExtensions {
    static bool IsPointerOrAnyFingerOverGameObject();
};

// Presses on behalf of keys and pads, with the control's sound. A control that can't be used now stays as it is.
struct InteractableExtensionMethods {
    static void Click(Engine::Ref<Engine::Button> button);
    static void Click(Engine::Ref<Engine::Toggle> toggle);
    static void SetValue(Engine::Ref<Engine::Slider> slider, float value);
};

struct ImageExtensions {
    static float GetAlpha(Engine::Ref<Engine::Graphic> image);
    static void SetAlpha(Engine::Ref<Engine::Graphic> image, float alpha);
};

}
