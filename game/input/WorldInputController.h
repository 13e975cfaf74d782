#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

namespace Engine {
class InputAction;
}

namespace ControllerSupport {

// The player's shortcuts in the world: interact, map, menus, chat, crafting, zoom. Silent while anything else wants his keys; a
// tutorial lets through only what it teaches.
class WorldInputController : public Engine::Component {
protected:
    void OnStarted() override;
    void OnFrame() override;

private:
    using Action = Engine::Shared<Engine::InputAction>;
    // Seconds: a blow too many, struck when the enemy has fallen already, must not open a page.
    static constexpr double PauseAfterFights = 0.7;

    // Nothing lies above the HUD but the crafting drawer, which hears its own key, and lessons.
    bool IsHeard() const;
    void RunTutorialShortcut(bool hasToggledChat);
    bool RunChatShortcut();      // true when the chat was toggled
    bool RunCraftingShortcut();  // true while the drawer is open

    Action _zoomAction, _interactAction, _menuAction, _openLevelUpPopupAction, _openMapAction, _openCharacterAction, _openQuestsAction,
        _openSettingsAction, _openShopAction, _openSkillsAction, _toggleChatAction, _toggleCraftingAction, _showBarrelAdAction;
    double _hearsAgainAt = 0;

    REFLECTED
};

}
