#pragma once
#include "engine/object/Component.h"

#include <vector>

namespace Character {

class NPC;

// Leads everybody in the world who isn't the player.
class NPCManager : public Engine::Component {
public:
    static Engine::Ref<NPCManager> Instance;

    void Add(Engine::Ref<NPC> npc) { _npcs.push_back(npc); }
    void Remove(Engine::Ref<NPC> npc) { std::erase(_npcs, npc); }
    void AddAllEnabledNpcsToList(std::vector<Engine::Ref<NPC>>& npcs) const { npcs.insert(npcs.end(), _npcs.begin(), _npcs.end()); }
    static void Init() { Instance = nullptr; }

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    std::vector<Engine::Ref<NPC>> _npcs;      // those switched on

    REFLECTED
};

}
