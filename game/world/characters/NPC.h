#pragma once
#include "game/character/Character.h"

class CharacterTrigger;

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

    // What the interact button would begin beside him.
    void StartDialogue();
    // Stands and looks at whom he talks to.
    void EnterDialogue();

    void EnterInitialState() override;
    LookDirection GetOriginalLookDirection() const override { return _startLookDirection; }
    Engine::Shared<PersistentItem> GetHandHeld(::HeldInHand, bool) const override { return {}; }
    float GetFistDamage() const override { return 1; }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    ::Character::NpcID _npcID;
    LookDirection _startLookDirection;

public:
    NPC();

    REFLECTED
};

}
