#pragma once
#include "engine/ui/Toggle.h"
#include "game/battles/BattlePlayerComboTurnPanel.h"
#include "game/battles/BattlePlayerRegularTurnPanel.h"
#include "game/battles/CharacterPopup.h"
#include "game/input/IGameInputPriorityController.h"
#include "game/ui/framework/View.h"

namespace Battles::UI {

// The battle screen.
class BattleView : public ::UI::Views::View, public ControllerSupport::IGameInputPriorityController {
public:
    Engine::Ref<BattlePlayerRegularTurnPanel> _playerRegularTurnPanel;
    Engine::Ref<BattlePlayerComboTurnPanel> _playerComboTurnPanel;
    Engine::Ref<Engine::Toggle> _autoBattleToggle;

    virtual bool IsSettingsMenuOpen() const { return false; }
    virtual bool IsAnyCharacterPopupOpen() const { return false; }
    virtual Engine::Ref<CharacterPopup> OpenCharacterPopup() const { return {}; }
    virtual bool IsAutoBattleToggleVisible() const { return false; }
    virtual void ShowMenu(bool /*isShown*/) {}
    virtual void TogglePlayerPopup() {}
    virtual void ToggleOpponentPopup() {}
    virtual void CloseCharacterPopups() {}
    int InputPriority() const override { return _inputPriority; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    int _inputPriority = 0;

    REFLECTED
};

}
