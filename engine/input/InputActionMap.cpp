/*
 * Owns a group of actions and passes switching on and off to each of them.
 */
#include "engine/input/InputActionMap.h"

namespace Engine {

InputActionMap::InputActionMap(std::string name) : _name(std::move(name)) {}
InputActionMap::~InputActionMap() = default;

void InputActionMap::Add(std::string name, const std::vector<std::string>& bindings) {
    // The action keeps a reference to this map, so the map must stay at its address for as long as
    // the action lives.
    _actions.push_back(std::make_unique<InputAction>(*this, std::move(name), bindings));
}

bool InputActionMap::IsEnabled() const {
    return std::any_of(_actions.begin(), _actions.end(), [](const auto& action) { return action->IsEnabled(); });
}

void InputActionMap::Enable() {
    for (const auto& action : _actions) action->Enable();
}

void InputActionMap::Disable() {
    for (const auto& action : _actions) action->Disable();
}

}
