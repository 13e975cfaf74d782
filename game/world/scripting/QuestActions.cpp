/*
 * Lets content start, advance and complete quests, and puts script variables back to what their
 * scripts declare. Each action takes its settings from reflected fields and does its work in
 * InvokeInternal. The quest actions pass theirs on to the quest manager, while the reset works
 * directly on the tables of the save data.
 */
#include "game/world/scripting/QuestActions.h"

#include "engine/object/Reflect.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/progression/QuestManager.h"
#include "game/world/scripting/YarnVariableEventsManager.h"

REFLECT(World::Actions::StartQuestAction, World::Actions::CustomAction)
    FIELD(_questId)
END
REFLECT(World::Actions::ProgressQuestAction, World::Actions::CustomAction)
    FIELD(_questId)
    FIELD(_setToQuestPartId)
    FIELD(_questPartId)
    FIELD(_solutionQuality)
END
REFLECT(World::Actions::CompleteQuestAction, World::Actions::CustomAction)
    FIELD(_questId)
    FIELD(_solutionQuality)
END
REFLECT(World::Actions::ResetYarnVariablesAction, World::Actions::CustomAction)
    FIELD(variablesToReset)
END

namespace World::Actions {

void StartQuestAction::InvokeInternal() { ::Services::Instance->QuestManager->StartQuest(_questId); }

void ProgressQuestAction::InvokeInternal() {
    const auto quests = ::Services::Instance->QuestManager;
    // A given part always goes with NotAnEnding, so _solutionQuality has no effect while
    // _setToQuestPartId is set.
    if (_setToQuestPartId) quests->ProgressQuest(_questId, ::QuestSystem::QuestSolutionQuality::NotAnEnding, _questPartId.Get());
    else quests->ProgressQuest(_questId, _solutionQuality);
}

void CompleteQuestAction::InvokeInternal() { ::Services::Instance->QuestManager->CompleteQuest(_questId, _solutionQuality); }

void ResetYarnVariablesAction::InvokeInternal() {
    using Events = ::World::ConditionalEvents::YarnVariableEventsManager;
    const auto saves = ::Core::SaveManager::Instance;
    for (const std::string& name : variablesToReset) {
        // The name alone does not tell which type was saved, so it is removed from all three
        // tables. The results are kept because the last branch needs them to know which events are
        // due.
        const bool wasBool = saves->SaveDataDTO->YarnBooleans->Remove(name);
        const bool wasFloat = saves->SaveDataDTO->YarnFloats->Remove(name);
        const bool wasText = saves->SaveDataDTO->YarnStrings->Remove(name);
        const Engine::DialogueValue declared = ::Services::Instance->DialogueRunner->InitialValue(name);
        // This asks whether a bool was declared, not whether it is true: a declared false is
        // written back as well.
        if (declared.Bool()) saves->SetValue(name, *declared.Bool());
        else if (declared.Number()) saves->SetValue(name, declared.AsFloat());
        else if (declared.Text()) saves->SetValue(name, *declared.Text());
        else {
            // Without a declared value nothing is written back. If the name was saved as a number,
            // its listeners hear 0; if it was in no table, nobody is told.
            if (wasBool) Events::InvokeBoolVariableChanged(name, false);
            if (wasFloat) Events::InvokeFloatVariableChanged(name, 0);
            if (wasText) Events::InvokeStringVariableChanged(name, "");
        }
    }
}

}
