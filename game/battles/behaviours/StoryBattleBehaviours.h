#pragma once
#include "engine/routine/Routine.h"
#include "game/battles/BattlePhase.h"
#include "game/battles/behaviours/BattleBehaviour.h"
#include "game/core/signals/AttackSignals.h"
#include "game/core/signals/BattleSignals.h"

#include <string>

namespace Battles::Behaviours {

// A fight of the story. No blow takes its opponent's last point of health; what happens to him is told by a talk.
class StoryBattleBehaviour : public BattleBehaviour {
public:
    void Init() override;
    void CleanUp() override;

protected:
    // The fight has reached a phase; an answer holds it up.
    virtual bool ShouldInterrupt(BattlePhase phase) const = 0;
    virtual Engine::Routine Interrupt() = 0;
    // Whom it keeps alive, from blows and from everything else.
    virtual bool IsProtectedFromAttacks(const Engine::Ref<::Character::Character>& character) const { return IsOpponent(character); }
    virtual bool IsProtectedFromDamage(const Engine::Ref<::Character::Character>& character) const { return IsOpponent(character); }
    static bool IsOpponent(const Engine::Ref<::Character::Character>& character);
    static Engine::Routine Talk(std::string node);

private:
    using Steps = ::Core::Signals::ACollectingSignal<::Core::Signals::ModifyAttackResultFunc>::Step;

    void OnInterruptBattleFlow(Engine::Ref<BattleController> controller, BattlePhase phase,
        ::Core::Signals::Collector<::Core::Signals::InterruptBattleFlowFunc> collect);
    void OnModifyAttackResult(
        ::Util::AttackResult result, ::Core::Signals::Collector<::Util::PriorityDelegate<::Core::Signals::ModifyAttackResultFunc>> collect);
    void OnCharacterTakeDamage(
        ::Character::Damage damage, ::Core::Signals::Collector<::Util::PriorityDelegate<::Core::Signals::ModifyDamageFunc>> collect);
    ::Util::AttackResult ModifyAttackResult(::Util::AttackResult result);
    ::Character::Damage ModifyDamage(::Character::Damage original, ::Character::Damage current);
};

// Weakened, he wants to talk; after that he can be beaten.
class BlackwinBattleBehaviour : public StoryBattleBehaviour {
protected:
    bool ShouldInterrupt(BattlePhase phase) const override;
    Engine::Routine Interrupt() override;
    bool IsProtectedFromAttacks(const Engine::Ref<::Character::Character>& character) const override;
    bool IsProtectedFromDamage(const Engine::Ref<::Character::Character>& character) const override;

private:
    bool _hasDoneDialogue = false;
};

// Nobody beats him, and nobody gets away.
class AlaricBattleBehaviour : public StoryBattleBehaviour {
public:
    void Init() override;
    void ShowRules() override;

protected:
    bool ShouldInterrupt(BattlePhase phase) const override;
    Engine::Routine Interrupt() override;
};

// He gives up before he dies.
class PaladinClaesBattleBehaviour : public StoryBattleBehaviour {
public:
    static constexpr float TriggerHealthPercent = 0.15f;

protected:
    bool ShouldInterrupt(BattlePhase phase) const override;
    Engine::Routine Interrupt() override;
};

}
