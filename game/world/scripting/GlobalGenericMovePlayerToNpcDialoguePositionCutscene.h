/*
 * Declares the short walk that comes before a dialogue, with its settings and the talk that is to
 * follow. The scene doesn't check by itself whether the player stands too close: it only offers
 * the limit. The caller hands over NPC and start node through SetData, and must do so before the
 * start.
 */
#pragma once
#include "game/ui/framework/HiddenHud.h"
#include "game/world/scripting/Cutscene.h"

namespace Character {
class NPC;
enum class MovementSpeed;
}

namespace World::Cutscenes {

// The player stands too close to talk: he steps in front of the other one first.
class GlobalGenericMovePlayerToNpcDialoguePositionCutscene : public Cutscene {
public:
    GlobalGenericMovePlayerToNpcDialoguePositionCutscene();

    static Engine::Ref<GlobalGenericMovePlayerToNpcDialoguePositionCutscene> Instance;

    float MovePlayerIfLessThanDistance() const { return _movePlayerIfLessThanDistance; }
    void SetData(Engine::Ref<::Character::NPC> npc, std::string startNode);

protected:
    void OnCreated() override;
    std::optional<Engine::Sequence> StartCinematicSequence() override;
    void OnStopped() override;

private:
    Engine::Routine Walk();

    float _movePlayerIfLessThanDistance = 1, _distanceFromNpcToMove = 1;
    ::Character::MovementSpeed _movementSpeed;
    Engine::Ref<::Character::NPC> _npc;
    std::string _startNode;
    ::UI::HiddenHud _hud;

    REFLECTED
};

}
