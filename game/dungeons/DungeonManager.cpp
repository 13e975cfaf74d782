#include "game/dungeons/DungeonManager.h"

#include "engine/object/Reflect.h"
#include "game/dungeons/Dungeon.h"

REFLECT(World::Dungeons::DungeonManager, Engine::Component)
END

namespace World::Dungeons {

Engine::Ref<DungeonManager> DungeonManager::Instance;

void DungeonManager::LoadDungeon(int, const std::string&) {}
bool DungeonManager::IsInDungeon() { return Instance && Instance->CurrentDungeon; }
bool DungeonManager::IsInSafeRoom() { return IsInDungeon() && Instance->CurrentDungeon->DungeonRoomType == DungeonRoomType::Safe; }
bool DungeonManager::IsLoadingOrUnloadingDungeon() { return false; }
int DungeonManager::GetModifierLevel(DungeonModifier) { return 0; }
std::vector<int> DungeonManager::GetBoughtItems(const std::string&) { return {}; }

}
