#pragma once
#include "engine/ui/Toggle.h"
#include "game/battles/BattlePlayerComboTurnPanel.h"
#include "game/battles/BattlePlayerRegularTurnPanel.h"
#include "game/battles/BattleStatusEffectPanel.h"
#include "game/battles/CharacterPopup.h"
#include "game/input/IGameInputPriorityController.h"
#include "game/ui/framework/View.h"

#include <string>

enum class HandHeldMechanicType;
namespace Battles {
class BattleController;
}

namespace Battles::UI {

// To be built: the battle screen. It decides nothing: the fight tells it what to show.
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

    // --- told by the fight ---
    // For the fighters of this fight: bars, names, round, queue, the icons of effects that they bring along.
    void Setup(Engine::Ref<BattleController> /*fight*/) {}
    void ResetView() {}
    void SetupOpponentBars(Engine::Ref<::Character::Character> /*opponent*/) {}
    void ShowCharacterBars(bool /*isShown*/) {}
    void MarkOpponentBeaten(int /*number*/) {}  // 1 is the first
    // They wait for the end of a talk.
    void ShowPlayerTurnPanel(bool /*isShown*/) {}
    void ShowComboTurnPanel(bool /*isShown*/) {}
    // The line at the top. With a duration it goes by itself.
    void SetTopLabel(const std::string& /*text*/, bool /*autoEnable*/, bool /*shake*/, float /*duration*/ = 0) {}
    void ShowTopLabel(bool /*isShown*/, bool /*shake*/ = false) {}
    void SetupTimer(float /*seconds*/) {}
    void ClearTimer() {}
    void ShowComboTurnNotification() {}
    void ShowBrutalSlainNotification() {}
    void ShowGreatEnemySlainNotification() {}
    void ShowBuildupEffectsAt(Engine::Ref<::Character::Character> /*target*/, ::HandHeldMechanicType /*mechanic*/) {}
    void UpdateAutoBattleToggle(Engine::Ref<BattleController> /*fight*/) {}
    Engine::Ref<BattleStatusEffectPanel> StatusEffectPanel() const { return _statusEffectPanel; }
    // None for who isn't one of the two fighters.
    Engine::Ref<CharacterPopup> GetPopupForCharacter(const Engine::Ref<::Character::Character>& /*character*/) const { return {}; }

    int InputPriority() const override { return _inputPriority; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Engine::Ref<BattleStatusEffectPanel> _statusEffectPanel;
    int _inputPriority = 0;

    REFLECTED
};

}
