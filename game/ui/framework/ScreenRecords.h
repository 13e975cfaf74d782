#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Reflected.h"

#include <vector>

namespace Engine {
class Button;
class Image;
class Object;
class UiEffect;
class UiText;
}

namespace UI {

namespace Views {
class View;
}

// One tab of a screen: its button with a look for each state, and what it shows.
struct ButtonAndViewConnection {
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::Object> selected, unselected;
    Engine::Ref<Engine::UiText> label;
    Engine::Ref<Views::View> view;
};

// Shows the tab of this button alone, which can't be pressed again meanwhile. Returns its place.
int ShowTab(const std::vector<ButtonAndViewConnection>& tabs, const Engine::Ref<Engine::Button>& chosen);
// For a tab that tells by its letters alone whether it is open; then it can't be pressed.
void MarkTab(Engine::Button& button, Engine::UiText& caption, bool isOpen);
// The place of the tab that is shown, or the first.
int FindShownTab(const std::vector<ButtonAndViewConnection>& tabs);

// A picture and the effect on it.
struct ImageAndEffect {
    Engine::Ref<Engine::Image> Image;
    Engine::Ref<Engine::UiEffect> Effect;
};

}
