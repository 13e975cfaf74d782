#pragma once
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"

#include <string>
#include <unordered_set>
#include <vector>

namespace Character {

class Enemy;
class NPC;
class ProxyDialogueNpc;

// Leads everybody in the world but the player, and finds them by name.
class NPCManager : public Engine::Component {
public:
    static Engine::Ref<NPCManager> Instance;
    using People = std::unordered_set<Engine::Ref<NPC>, Engine::RefHash, Engine::SameRef>;

    // Each tells of itself.
    void AddNPC(Engine::Ref<NPC> npc);
    void RemoveNPC(Engine::Ref<NPC> npc);
    void SetNPCEnabled(Engine::Ref<NPC> npc);
    void SetNPCDisabled(Engine::Ref<NPC> npc);
    void SetNPCVisible(Engine::Ref<NPC> npc, bool visible);

    // Who has left since the last frame is a none among them.
    const std::vector<Engine::Ref<NPC>>& AllNpcs() const { return _allNpcs; }
    const People& VisibleNpcs() const { return _visibleNpcs; }
    // Who comes into view or leaves it; being switched off isn't told.
    void AddNpcVisibleListener(Engine::Handler<Engine::Ref<NPC>, bool> listener) { _onNpcVisibilityChanged.AddAfterRemoving(listener); }
    void RemoveNpcVisibleListener(const Engine::Handler<Engine::Ref<NPC>, bool>& listener) { _onNpcVisibilityChanged.Remove(listener); }
    void AddAllEnabledNpcsToList(std::vector<Engine::Ref<NPC>>& list) const;
    // Of those with this name the nearest; with the object search also by the names of scene objects, when nobody is called so.
    Engine::Ref<NPC> FindClosestEnabledNPC(const std::string& name, Engine::Vector3 position, bool searchObjectNames);
    Engine::Ref<ProxyDialogueNpc> FindClosestEnabledProxyDialogueNPC(const std::string& name, Engine::Vector2 position) const;

    // The world's enemies are where they belong again, and those who may return live. The second way lets them fade, for half the
    // time each.
    void ResetEnemiesImmediately(bool notify);
    Engine::Routine ResetEnemiesOverTimeRoutine(float duration, bool notify);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    using List = std::vector<Engine::Ref<NPC>>;

    void UpdateNpcs();
    void UpdateAggro();
    void Sort();
    void OnLocaleChanged();
    std::vector<Engine::Ref<Enemy>> AllEnemies() const;
    static void Reset(const std::vector<Engine::Ref<Enemy>>& enemies, float fadeIn);
    static void NotifyOfReset();

    // Who leaves one of the lists leaves a gap, which is closed between two frames: everybody may leave at once, also while somebody
    // walks over it. Each knows his place.
    static void Add(List& list, Engine::Ref<NPC> npc, int NPC::* place);
    static void Remove(List& list, const Engine::Ref<NPC>& npc, int NPC::* place, bool& hasGaps);
    static void CloseGaps(List& list, int NPC::* place, bool& hasGaps);

    List _allNpcs, _enabledNpcs;
    bool _hasGapsInAll = false, _hasGapsInEnabled = false;
    bool _isSorted = true;  // the enabled ones, by name
    People _visibleNpcs;
    Engine::Event<Engine::Ref<NPC>, bool> _onNpcVisibilityChanged;

    REFLECTED
};

}
