/*
 * Declares an action that begins a talk, set up either by reflection or in code through the
 * constructor with all four settings.
 */
#pragma once
#include "engine/dialogue/DialogueNames.h"
#include "engine/object/Ref.h"
#include "game/world/scripting/CustomAction.h"

#include <string>

namespace Character {
class NPC;
}

namespace World::Actions {

// Begins a talk, with somebody or with nobody.
class StartDialogueAction : public CustomAction {
public:
    // Leaves the node name and the NPC empty, to be filled in through the reflected fields.
    StartDialogueAction() = default;
    StartDialogueAction(
        std::string nodeName, Engine::Ref<::Character::NPC> npc, bool doNotForceDialogueCameraZoom, bool doNotMovePlayerToIdealPosition)
        : _nodeName(std::move(nodeName)),
          _npc(npc),
          _doNotForceDialogueCameraZoom(doNotForceDialogueCameraZoom),
          _doNotMovePlayerToIdealPosition(doNotMovePlayerToIdealPosition) {}

protected:
    void OnScheduledToInvoke() override;
    void InvokeInternal() override;

private:
    Engine::NodeName _nodeName;
    Engine::Ref<::Character::NPC> _npc;
    // Both switches say what to leave out, so with the defaults the camera is forced and
    // StartDialogue is asked to move the player.
    bool _doNotForceDialogueCameraZoom = false, _doNotMovePlayerToIdealPosition = false;

    REFLECTED
};

}
