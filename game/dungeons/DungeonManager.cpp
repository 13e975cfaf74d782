#include "game/dungeons/DungeonManager.h"

#include "engine/object/Reflect.h"

REFLECT(World::Dungeons::DungeonManager, Engine::Component)
END

namespace World::Dungeons {

Engine::Ref<DungeonManager> DungeonManager::Instance;

bool DungeonManager::IsInDungeon() { return false; }
bool DungeonManager::IsInSafeRoom() { return false; }
bool DungeonManager::IsLoadingOrUnloadingDungeon() { return false; }
int DungeonManager::GetModifierLevel(DungeonModifier) { return 0; }
std::vector<int> DungeonManager::GetBoughtItems(const std::string&) { return {}; }

}
