/*
 * Keeps shrines in step with the save: a player entering the trigger unlocks one, which records
 * its id, swaps its look and posts a notification. Loading sets the same flag and look from the
 * save, without the notification. The static lookups go the other way, from saved ids to shrines
 * that are in the scene and enabled.
 */
#include "game/world/areas/MaridMonument.h"

#include "engine/object/Reflect.h"
#include "engine/scene/PersistentGuid.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/world/scripting/CharacterTrigger.h"

REFLECT(World::MaridMonument, Engine::Component)
    FIELD(_id)
    FIELD(_lockedRoot)
    FIELD(_unlockedRoot)
    FIELD(_unlockTrigger)
    FIELD(_spawnPoint)
END

namespace World {

using ::Core::SaveManager;

// --- which one ---

// None when it isn't in the scene, or switched off.
static Engine::Ref<MaridMonument> FindShrine(const Engine::Guid& id) {
    const auto object = Engine::PersistentGuid::Find(id);
    const auto shrine = object ? object->Get<MaridMonument>() : nullptr;
    return shrine && shrine->IsActiveAndEnabled() ? shrine : nullptr;
}

Engine::Ref<MaridMonument> MaridMonument::GetLastVisitedMaridMonument() {
    return FindShrine(SaveManager::Instance->SaveDataDTO->lastVisitedMaridMonument);
}

// Measures in two dimensions, dropping the third coordinate of the shrine's position. With
// distances 5, 3 and 3 the second shrine wins, because an equal distance doesn't replace the
// earlier find. The result is empty when nothing is unlocked or no unlocked shrine can be found.
Engine::Ref<MaridMonument> MaridMonument::GetClosestUnlockedMaridMonument(Engine::Vector2 position) {
    const auto& unlocked = SaveManager::Instance->SaveDataDTO->unlockedMaridMonuments;
    Engine::Ref<MaridMonument> closest;
    if (!unlocked) return closest;
    float closestDistance = 0;
    for (const Engine::Guid& id : *unlocked) {
        const auto shrine = FindShrine(id);
        if (!shrine) continue;
        const float distance = (Engine::Vector2(shrine->Owner().Position()) - position).Length();
        if (closest && distance >= closestDistance) continue;
        closest = shrine;
        closestDistance = distance;
    }
    return closest;
}

// --- a shrine ---

const Engine::Guid& MaridMonument::ID() const {
    // Looked up on first use and kept; the object must carry a PersistentGuid, as the result is
    // used unchecked.
    if (!_id) _id = Owner().Get<Engine::PersistentGuid>();
    return _id->Id();
}

void MaridMonument::OnStarted() {
    Component::OnStarted();
    SaveManager::Instance->AddOnLoadListener(Engine::Bind<&MaridMonument::LoadSaveData>(this));
    _unlockTrigger->AddListenerOnCharacterEnter(Engine::Bind<&MaridMonument::OnCharacterEnter>(this));
}

void MaridMonument::OnCharacterEnter(Engine::Ref<::Character::Character> character) {
    if (Engine::RefCast<::Character::Player>(character)) Unlock();
}

void MaridMonument::Unlock() {
    // Later entries stop here, so the save, the look and the notification are touched once per
    // unlocking.
    if (std::exchange(_isUnlocked, true)) return;
    SaveManager::Instance->SaveDataDTO->UnlockMaridMonument(ID());
    UpdateLook();
    ::Services::Instance->NotificationsManager->AddNotification(
        ::Localization::LocalizationHelper::GetLocalizedString("Notifications/MaridShrineUnlocked"), ::UI::NotificationType::Normal, true,
        {this, [] { ::Audio::SoundEventReferences::PlaySound("ShrineDiscovered"); }});
}

void MaridMonument::LoadSaveData(Engine::Shared<::SaveDataDTO> save) {
    // Set both ways, so loading a save without this shrine locks it again.
    _isUnlocked = save->IsMaridMonumentUnlocked(ID());
    UpdateLook();
}

void MaridMonument::UpdateLook() {
    (_isUnlocked ? _lockedRoot : _unlockedRoot)->SetActive(false);
    (_isUnlocked ? _unlockedRoot : _lockedRoot)->SetActive(true);
}

}
