#pragma once
#include "game/character/Character.h"

class CharacterTrigger;
namespace Engine {
class SoundEvent;
}
namespace Skills::Npc {
class ConditionalNpcAbility;
}

namespace Character {

enum class NpcID;

// Everybody in the world who isn't the player.
class NPC : public Character {
public:
    ::Character::NpcID NpcID() const { return _npcID; }
    // Turns to the player while he stands in the trigger.
    bool _shouldTurnToPlayer = false;
    Engine::Ref<CharacterTrigger> _turnToPlayerTrigger;
    void SetShouldTurnToPlayer(bool turns) { _shouldTurnToPlayer = turns; }
    // The camera comes closer when he speaks first.
    bool IsImportant = false;
    // He begins by walking after the player, until he is told to stop.
    bool IsFollowingPlayer = false;

    // --- in fights ---
    int Level() const { return _level; }
    // A victory over him is something to talk about.
    bool IsGreatEnemy() const { return _isGreatEnemy; }
    const Engine::Asset<Engine::SoundEvent>& BattleMusic() const { return _battleMusic; }
    // Where he belongs.
    Engine::Vector3 OriginalPosition;
    // To be built: what he can do, by his skill set; each fight begins with a fresh one.
    using Choice = Engine::Shared<::Skills::Npc::ConditionalNpcAbility>;
    void SetupAbilities() {}
    Choice DefaultAbilityMain() const { return {}; }
    Choice DefaultAbilitySecondary() const { return {}; }
    std::vector<Choice> ComboAbilities() const { return {}; }
    virtual float GetDamageMultiplier() const { return 1; }
    // To be built: what he leaves behind.
    virtual void GetLoot(std::vector<Engine::Shared<PersistentItem>>& /*loot*/) {}

    // What the interact button would begin beside him.
    void StartDialogue();
    // Stands and looks at whom he talks to.
    void EnterDialogue();

    void EnterInitialState() override;
    LookDirection GetOriginalLookDirection() const override { return _startLookDirection; }
    Engine::Shared<PersistentItem> GetHandHeld(::HeldInHand, bool) const override { return {}; }
    float GetFistDamage() const override { return _fistDamage * GetDamageMultiplier(); }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    ::Character::NpcID _npcID;
    LookDirection _startLookDirection;
    int _level = 1;
    bool _isGreatEnemy = false;
    Engine::Asset<Engine::SoundEvent> _battleMusic;
    float _fistDamage = 2;

public:
    NPC();

    REFLECTED
};

}
