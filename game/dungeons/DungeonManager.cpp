#include "game/dungeons/DungeonManager.h"

#include "engine/object/Reflect.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManagerData.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/items/PersistentItem.h"

REFLECT(World::Dungeons::DungeonManager, Engine::Component)
    FIELD(_dungeonData)
END

namespace World::Dungeons {

Engine::Ref<DungeonManager> DungeonManager::Instance;

bool DungeonManager::IsInDungeon() { return Instance && Instance->CurrentDungeon; }
bool DungeonManager::IsInSafeRoom() { return IsInDungeon() && Instance->CurrentDungeon->DungeonRoomType == DungeonRoomType::Safe; }
bool DungeonManager::HasOngoingDungeonRun() { return Instance && Instance->CurrentRunData; }
bool DungeonManager::IsLoadingOrUnloadingDungeon() { return false; }
int DungeonManager::CurrentDungeonDepth() const { return CurrentRunData ? CurrentRunData->CurrentDepth : -1; }
void DungeonManager::SetCurrentDungeonDepth(int depth) {
    if (CurrentRunData) CurrentRunData->CurrentDepth = depth;
}
int DungeonManager::GetSeedForDepth(int depth, int offset) const {
    // Sums that run over begin again at the other end.
    const unsigned seed = CurrentRunData ? static_cast<unsigned>(CurrentRunData->Seed) : 0;
    return static_cast<int>(seed + static_cast<unsigned>(depth) * 69420u + static_cast<unsigned>(offset));
}

void DungeonManager::EnterDungeon() {}
void DungeonManager::LoadDungeon(int, const std::string&) {}
void DungeonManager::TryMoveToNextDungeon() {}
void DungeonManager::MoveToNextDungeon() {}
void DungeonManager::ConfirmLeaveDungeon() {}
void DungeonManager::LeaveDungeon() {}
void DungeonManager::PauseDungeon() {}

void DungeonManager::OpenRoomClearReward(DungeonClearRewardType) {}
std::vector<int> DungeonManager::GetBoughtItems(const std::string&) { return {}; }

}
