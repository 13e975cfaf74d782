/*
 * Starts a talk at a chosen node, with or without an NPC. Scheduling the action marks the runner,
 * and the later invocation requests the talk, then either calls it off or lets the NPC enter it.
 */
#include "game/world/scripting/StartDialogueAction.h"

#include "engine/object/Reflect.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/world/characters/NPC.h"
#include "game/world/scripting/Cutscene.h"

REFLECT(World::Actions::StartDialogueAction, World::Actions::CustomAction)
    FIELD(_nodeName)
    FIELD(_npc)
    FIELD(_doNotForceDialogueCameraZoom)
    FIELD(_doNotMovePlayerToIdealPosition)
END

namespace World::Actions {

void StartDialogueAction::OnScheduledToInvoke() {
    CustomAction::OnScheduledToInvoke();
    ::Services::Instance->DialogueRunner->IsDialogueScheduled = true;
}

// While a cutscene runs, a talk that has not started is not called off, and the NPC enters the
// dialogue all the same.
void StartDialogueAction::InvokeInternal() {
    const auto runner = ::Services::Instance->DialogueRunner;
    // Both flags are only raised here; if the zoom is not forced, they keep the values they had.
    if (!_doNotForceDialogueCameraZoom) runner->ForceUseDialogueCameraZoom = runner->ForceUseDialogueCameraOffset = true;
    runner->StartDialogue(_nodeName, _npc, !_doNotMovePlayerToIdealPosition);
    // It may be refused: a misspelt node, another talk that came first.
    if (!runner->IsDialogueRunning() && !::World::Cutscenes::Cutscene::AnyCutsceneRunning()) runner->CallOff();
    else if (_npc) _npc->EnterDialogue();
}

}
