/*
 * Resets enemies, both the loaded ones and their saved records, or asks a single enemy to respawn.
 */
#include "game/world/scripting/EnemyActions.h"

#include "engine/object/Reflect.h"
#include "game/character/NpcID.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/world/characters/Enemy.h"

REFLECT(World::Actions::ResetEnemiesAction, World::Actions::CustomAction)
    FIELD(enemyGuids)
    FIELD(defeatedNpcIdsToReset)
END
REFLECT(World::Actions::RespawnEnemyAction, World::Actions::CustomAction)
    FIELD(_enemy)
    FIELD(_allowCutscene)
    FIELD(_fadeInDuration)
    FIELD(_setDurationToZeroIfNotVisible)
END

namespace World::Actions {

static SaveDataDTO& Save() { return *::Core::SaveManager::Instance->SaveDataDTO; }

void ResetEnemiesAction::InvokeInternal() {
    for (const Engine::GuidReference& reference : enemyGuids) {
        const auto object = reference.Get();
        // The reference finds nothing while the enemy isn't loaded, and the object found may hold
        // no Enemy; then this part is skipped.
        if (const auto enemy = object ? object->Get<::Character::Enemy>() : nullptr) {
            enemy->Discovered = false;
            enemy->TimesKilled = 0;
        }
        // Done by id and outside the check, so that enemies that aren't loaded are forgotten too.
        Save().enemySaveData->Remove(reference.Id());
    }
    // Kills per kind are counted apart from the single enemies, so they have a list of their own.
    for (const auto npc : defeatedNpcIdsToReset) Save().defeatedEnemies->Remove(npc);
}

void RespawnEnemyAction::InvokeInternal() { _enemy->TryRespawn(_allowCutscene, _fadeInDuration, _setDurationToZeroIfNotVisible); }

}
