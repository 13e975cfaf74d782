#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"

#include <string>
#include <vector>

namespace Character {

class NPC;
class ProxyDialogueNpc;

// Leads everybody in the world but the player, and finds them by name.
class NPCManager : public Engine::Component {
public:
    static Engine::Ref<NPCManager> Instance;

    // Each tells of itself.
    void AddNPC(Engine::Ref<NPC> npc) { _allNpcs.push_back(npc); }
    void RemoveNPC(Engine::Ref<NPC> npc);
    void SetNPCEnabled(Engine::Ref<NPC> npc);
    void SetNPCDisabled(Engine::Ref<NPC> npc);

    const std::vector<Engine::Ref<NPC>>& AllNpcs() const { return _allNpcs; }
    void AddAllEnabledNpcsToList(std::vector<Engine::Ref<NPC>>& list) const;
    // Of those with this name the nearest; with the object search also by the names of scene objects, when nobody is called so.
    Engine::Ref<NPC> FindClosestEnabledNPC(const std::string& name, Engine::Vector3 position, bool searchObjectNames);
    Engine::Ref<ProxyDialogueNpc> FindClosestEnabledProxyDialogueNPC(const std::string& name, Engine::Vector2 position) const;

    // To be built: one after another they are as they were, within this time.
    Engine::Routine ResetEnemiesOverTimeRoutine(float duration, bool showNotification);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void Sort();

    std::vector<Engine::Ref<NPC>> _allNpcs, _enabledNpcs;
    bool _isSorted = true;  // the enabled ones, by name

    REFLECTED
};

}
