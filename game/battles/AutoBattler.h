#pragma once
#include "engine/object/Ref.h"

namespace Battles {

class BattleController;
namespace UI {
class BattlePlayerComboTurnPanel;
class BattlePlayerRegularTurnPanel;
}

// Plays the player's turns for him, by the same buttons. Never in duels, nor where a fight teaches.
class AutoBattler {
public:
    static constexpr const char* SwitchKey = "Auto Battle";  // switched on in a fight, where Settings::AutoBattle offers it
    static constexpr float SpeedMultiplier = 1;

    static bool IsEnabled();
    static bool IsTutorialBattle();
    static bool IsPvpBattle();
    // The panels call these when it is his turn. Nothing happens unless it is enabled.
    static void HandleRegularTurn(const Engine::Ref<BattleController>& fight, const Engine::Ref<UI::BattlePlayerRegularTurnPanel>& panel);
    static void HandleComboTurn(const Engine::Ref<BattleController>& fight, const Engine::Ref<UI::BattlePlayerComboTurnPanel>& panel);
};

}
