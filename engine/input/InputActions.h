#pragma once
#include "engine/input/InputActionMap.h"
#include "engine/object/Shared.h"

namespace Engine {

// All that the player can do, listed in content/input/actions.yaml. Whoever holds a map or an action keeps the list alive.
class InputActions : public SharedObject {
public:
    // The game's; none when there is no such file. All its maps begin disabled.
    static Shared<InputActions> OfGame();

    const std::vector<std::unique_ptr<InputActionMap>>& Maps() const { return _maps; }
    Shared<InputActionMap> FindMap(std::string_view name);
    Shared<InputAction> FindAction(std::string_view path);  // "Map/Action"; none when there is none

    void Enable();
    void Disable();

    // What the player changed about the keys, as JSON. Loading replaces all changes; an empty text is none. Unreadable text raises
    // FormatError and changes nothing.
    std::string SaveBindingOverrides() const;
    void LoadBindingOverrides(const std::string& json);

private:
    struct Original {
        InputAction* Action;
        std::vector<std::string> Bindings;
    };
    std::vector<std::unique_ptr<InputActionMap>> _maps;
    std::vector<Original> _originals;
};

}
