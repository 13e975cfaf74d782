#pragma once
#include "engine/input/InputAction.h"

#include <memory>

namespace Engine {

// Actions that belong together and are switched on and off together: those of the map, those of a fight.
class InputActionMap {
public:
    explicit InputActionMap(std::string name);
    ~InputActionMap();

    const std::string& Name() const { return _name; }
    const std::vector<std::unique_ptr<InputAction>>& Actions() const { return _actions; }
    void Add(std::string name, const std::vector<std::string>& bindings);

    bool IsEnabled() const;  // any of its actions
    void Enable();
    void Disable();  // ends what is held

private:
    std::string _name;
    std::vector<std::unique_ptr<InputAction>> _actions;
};

}
