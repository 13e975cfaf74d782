#include "game/world/characters/NPCManager.h"

#include "engine/object/Reflect.h"
#include "game/world/characters/NPC.h"

REFLECT(Character::NPCManager, Engine::Component)
    ORDER(-100)
END

namespace Character {

Engine::Ref<NPCManager> NPCManager::Instance;

void NPCManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

void NPCManager::OnFrame() {
    Component::OnFrame();
    for (const auto& npc : _npcs) npc->ManualUpdate();
}

}
