#include "game/world/characters/NPCManager.h"

#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "game/world/characters/NPC.h"
#include "game/world/characters/ProxyDialogueNpc.h"

#include <algorithm>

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
    // Somebody may come or go meanwhile.
    for (std::size_t i = 0; i < _enabledNpcs.size(); ++i) _enabledNpcs[i]->ManualUpdate();
}

void NPCManager::RemoveNPC(Engine::Ref<NPC> npc) { std::erase(_allNpcs, npc); }

void NPCManager::SetNPCEnabled(Engine::Ref<NPC> npc) {
    _enabledNpcs.push_back(npc);
    _isSorted = false;
}
void NPCManager::SetNPCDisabled(Engine::Ref<NPC> npc) { std::erase(_enabledNpcs, npc); }

void NPCManager::AddAllEnabledNpcsToList(std::vector<Engine::Ref<NPC>>& list) const {
    list.insert(list.end(), _enabledNpcs.begin(), _enabledNpcs.end());
}

// Many who come at once cost one sorting, at the next search.
void NPCManager::Sort() {
    if (_isSorted) return;
    std::stable_sort(_enabledNpcs.begin(), _enabledNpcs.end(), [](const auto& a, const auto& b) { return a->Name() < b->Name(); });
    _isSorted = true;
}

Engine::Routine NPCManager::ResetEnemiesOverTimeRoutine(float, bool) { co_return; }

Engine::Ref<NPC> NPCManager::FindClosestEnabledNPC(const std::string& name, Engine::Vector3 position, bool searchObjectNames) {
    Sort();
    Engine::Ref<NPC> closest;
    float distance = 0;
    const auto consider = [&](const Engine::Ref<NPC>& npc) {
        const float itsDistance = Engine::Vector3::Distance(npc->Owner().Position(), position);
        if (closest && itsDistance >= distance) return;
        closest = npc;
        distance = itsDistance;
    };
    const auto first = std::lower_bound(
        _enabledNpcs.begin(), _enabledNpcs.end(), name, [](const auto& npc, const std::string& wanted) { return npc->Name() < wanted; });
    for (auto npc = first; npc != _enabledNpcs.end() && (*npc)->Name() == name; ++npc) consider(*npc);
    if (closest || !searchObjectNames) return closest;
    for (const auto& npc : _enabledNpcs)
        if (npc->Owner().Name() == name) consider(npc);
    return closest;
}

Engine::Ref<ProxyDialogueNpc> NPCManager::FindClosestEnabledProxyDialogueNPC(const std::string& name, Engine::Vector2 position) const {
    Engine::Ref<ProxyDialogueNpc> closest;
    float distance = 0;
    for (const auto& proxy : Engine::FindAll<ProxyDialogueNpc>()) {
        if (proxy->Name() != name) continue;
        const float itsDistance = Engine::Vector2::Distance(proxy->Owner().Position(), position);
        if (closest && itsDistance >= distance) continue;
        closest = proxy;
        distance = itsDistance;
    }
    return closest;
}

}
