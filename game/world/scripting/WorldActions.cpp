/*
 * Each action here is a small class whose reflected fields hold its settings, and whose
 * InvokeInternal hands them to one service: sound, dialogue, preferences, temporary flags or
 * analytics. Two go further: designer events also mark the walkable ways as changed, and chests
 * are reset both in the scene and in the save.
 */
#include "game/world/scripting/WorldActions.h"

#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/core/TempBool.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/YarnBridge.h"
#include "game/util/NavMeshHelper.h"
#include "game/world/objects/Chest.h"
#include "game/world/scripting/FlagConditions.h"

REFLECT(World::Actions::UnityEventAction, World::Actions::CustomAction)
    FIELD(unityEvent)
END
REFLECT(World::Actions::PlaySoundEventAction, World::Actions::CustomAction)
    FIELD(_soundEvent)
    FIELD(_target)
    FIELD(_doNotPlayDuringGameStart)
END
REFLECT(World::Actions::SpawnAmbushSkillVisualAction, World::Actions::CustomAction)
    FIELD(_target)
    FIELD(_scale)
END
REFLECT(World::Actions::ResetChestsAction, World::Actions::CustomAction)
    FIELD(chestGuids)
END
REFLECT(World::Actions::SetCustomPrefsBoolAction, World::Actions::CustomAction)
    FIELD(_key)
    FIELD(_value)
END
REFLECT(World::Actions::SetTempBoolAction, World::Actions::CustomAction)
    FIELD(_key)
    FIELD(_value)
END
REFLECT(World::Actions::SendStartFunnelEventAction, World::Actions::CustomAction)
    FIELD(funnelEvent)
END
REFLECT(World::Actions::LoadAdAction, World::Actions::CustomAction)
    FIELD(_forceLoad)
END

namespace World::Actions {

// Looked up at each call, so a save that was replaced is never held on to. Neither pointer is
// checked: the manager and its data must exist before an action comes here.
static SaveDataDTO& Save() { return *::Core::SaveManager::Instance->SaveDataDTO; }

void UnityEventAction::InvokeInternal() {
    unityEvent.Invoke();
    // Marked after the event, since its operations may have moved what stands in the way. Without
    // a helper there is nothing to mark.
    if (const auto ways = ::Util::NavMeshHelper::Instance) ways->IsDirty = true;
}

void PlaySoundEventAction::InvokeInternal() {
    // Silent only if both hold: the flag, which is on unless a scene clears it, and a game that is
    // still starting.
    if (!_doNotPlayDuringGameStart || !::Services::IsStarting) Engine::Sound::PlayAt(_soundEvent, _target);
}

void SpawnAmbushSkillVisualAction::InvokeInternal() { ::YarnBridge::SpawnAmbushVisual(_target, _scale); }

void ResetChestsAction::InvokeInternal() {
    for (const Engine::GuidReference& reference : chestGuids) {
        const auto object = reference.Get();
        // An object that can't be found, or has no Chest, only misses the change in the scene. The
        // save below is corrected for it all the same.
        if (const auto chest = object ? object->Get<Chest>() : nullptr) {
            chest->SetHasBeenOpened(false);
            chest->UpdateState();
        }
        // Removes every entry equal to this id; one that isn't listed changes nothing.
        std::erase(*Save().openedChests, reference.Id());
    }
}

void SetCustomPrefsBoolAction::InvokeInternal() {
    // Worked out at the first call and then kept by this action, so a year that ends meanwhile
    // doesn't change its key.
    if (_cachedKey.empty()) _cachedKey = ::World::ConditionalEvents::WithYear(_key);
    ::Util::CustomPrefs::SetBool(_cachedKey, _value);
}
void SetTempBoolAction::InvokeInternal() { ::Util::TempBool::SetBool(_key, _value); }
void SendStartFunnelEventAction::InvokeInternal() { ::Util::Analytics::SendStartFunnelEvent(funnelEvent); }

}
