#pragma once
#include "engine/object/Component.h"
#include "game/battles/BattlePhase.h"
#include "game/items/HeldInHand.h"

#include <string>
#include <vector>

namespace Character {
class Character;
}

namespace Battles {

class BattleTurnManager;

// Leads a fight from its set-up to its rewards.
class BattleController : public Engine::Component {
public:
    static Engine::Ref<BattleController> Instance;  // none outside fights

    // Any fight at all, against the game's creatures or another player.
    static bool IsAnyBattleActive() { return Instance && Instance->IsBattleActive(); }
    static bool IsAnyBattleScheduled() { return false; }
    static bool IsCharacterPartOfAnyBattle(const Engine::Ref<::Character::Character>& character);

    ::Battles::BattlePhase BattlePhase = ::Battles::BattlePhase::None;
    ::Battles::BattleType BattleType = ::Battles::BattleType::PVE;
    Engine::Ref<BattleTurnManager> TurnManager;
    Engine::Ref<::Character::Character> Player, Opponent;
    bool PlayerHasChosenActionThisTurn = false;

    // The other one of the two; none for who doesn't fight.
    Engine::Ref<::Character::Character> GetOpponentTo(const Engine::Ref<::Character::Character>& character) const;
    // Somebody has won.
    virtual bool AreBattleEndConditionsMet() const { return false; }
    bool IsBattleActive() const { return BattlePhase != ::Battles::BattlePhase::None; }
    virtual void PerformPlayerAttackWithHand(::HeldInHand /*hand*/, int /*focus*/) {}
    virtual void TakeTurnInActivePvpMatch(const std::vector<std::string>& /*actions*/) {}
    static void Init() { Instance = nullptr; }

    REFLECTED
};

}
