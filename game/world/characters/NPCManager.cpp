/*
 * Keeps the lists of NPCs, updates the enabled ones each frame and shows the player which enemy is
 * about to notice him. An NPC carries his own index in each of two lists, so leaving needs no
 * search: his slot is emptied, and the gap is closed at the next frame or sorting. The enabled
 * list is sorted by name only when a search needs it. Enemies can also be sent back to their
 * places, at once or with a fade, working from a copy of the list.
 */
#include "game/world/characters/NPCManager.h"

#include "engine/object/Pooled.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/routine/Ease.h"
#include "engine/text/Localization.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/character/statemachine/DisabledState.h"
#include "game/character/statemachine/EnemyStates.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/presentation/PuppetController.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/EnemyCircleVisualisation.h"
#include "game/world/characters/EnemyIcons.h"
#include "game/world/characters/NPC.h"
#include "game/world/characters/ProxyDialogueNpc.h"
#include "game/world/scripting/Cutscene.h"

#include <algorithm>

REFLECT(Character::NPCManager, Engine::Component)
    ORDER(-100)
END

namespace Character {

using ::Battles::BattleController;
using ::Core::Signals::Signals;

Engine::Ref<NPCManager> NPCManager::Instance;

void NPCManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
    Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&NPCManager::OnLocaleChanged>(this));
}

// The binary search in FindClosestEnabledNPC needs the order of the present names and could miss
// people in the old one.
void NPCManager::OnLocaleChanged() {
    _isSorted = false;  // many are called otherwise now
    for (const auto& npc : _allNpcs)
        if (npc) npc->WriteName();
}

void NPCManager::OnFrame() {
    Component::OnFrame();
    UpdateNpcs();
    UpdateAggro();
}

void NPCManager::UpdateNpcs() {
    // Gaps are closed before the walk, never during it, so that indices hold still. The loop below
    // goes by index and reads the size anew, because an update may lengthen the list and move its
    // storage; somebody added on the way is updated in the same frame.
    CloseGaps(_allNpcs, &NPC::_placeAmongAll, _hasGapsInAll);
    CloseGaps(_enabledNpcs, &NPC::_placeAmongEnabled, _hasGapsInEnabled);
    // Somebody may come or go meanwhile.
    for (std::size_t i = 0; i < _enabledNpcs.size(); ++i)
        if (NPC* npc = _enabledNpcs[i].Get()) npc->ManualUpdate();
}

// --- who is there ---

void NPCManager::Add(List& list, Engine::Ref<NPC> npc, int NPC::* place) {
    // A place of 0 or more means he is already on this list, so adding him twice does nothing.
    if (npc.Get()->*place >= 0) return;
    npc.Get()->*place = static_cast<int>(list.size());
    list.push_back(npc);
}

void NPCManager::Remove(List& list, const Engine::Ref<NPC>& npc, int NPC::* place, bool& hasGaps) {
    // Taking the place back to -1 makes a second removal harmless. If B leaves A, B, C, the list
    // is A, none, C, and C keeps place 2 until CloseGaps gives him 1.
    const int index = std::exchange(npc.Get()->*place, -1);
    if (index < 0) return;
    list[static_cast<std::size_t>(index)] = nullptr;
    hasGaps = true;
}

void NPCManager::CloseGaps(List& list, int NPC::* place, bool& hasGaps) {
    if (!std::exchange(hasGaps, false)) return;
    std::erase(list, nullptr);
    // Remove trusts these places, so they must be written anew whenever somebody has moved.
    for (std::size_t i = 0; i < list.size(); ++i) list[i].Get()->*place = static_cast<int>(i);
}

void NPCManager::AddNPC(Engine::Ref<NPC> npc) { Add(_allNpcs, npc, &NPC::_placeAmongAll); }
void NPCManager::RemoveNPC(Engine::Ref<NPC> npc) { Remove(_allNpcs, npc, &NPC::_placeAmongAll, _hasGapsInAll); }

void NPCManager::SetNPCEnabled(Engine::Ref<NPC> npc) {
    Add(_enabledNpcs, npc, &NPC::_placeAmongEnabled);
    _isSorted = false;
}
void NPCManager::SetNPCDisabled(Engine::Ref<NPC> npc) {
    Remove(_enabledNpcs, npc, &NPC::_placeAmongEnabled, _hasGapsInEnabled);
    _visibleNpcs.erase(npc);
}

void NPCManager::SetNPCVisible(Engine::Ref<NPC> npc, bool visible) {
    // Only somebody active and enabled can become visible, and listeners hear of real changes
    // only: saying the same twice invokes nothing.
    const bool hasChanged = visible ? npc->IsActiveAndEnabled() && _visibleNpcs.insert(npc).second : _visibleNpcs.erase(npc) > 0;
    if (hasChanged) _onNpcVisibilityChanged.Invoke(npc, visible);
}

void NPCManager::AddAllEnabledNpcsToList(std::vector<Engine::Ref<NPC>>& list) const {
    std::copy_if(
        _enabledNpcs.begin(), _enabledNpcs.end(), std::back_inserter(list), [](const auto& npc) { return static_cast<bool>(npc); });
}

// --- who is called so ---

// Many who come at once cost one sorting, at the next search.
void NPCManager::Sort() {
    if (_isSorted && !_hasGapsInEnabled) return;
    // The gaps must go before the sorting, since the comparison reads the name of each entry.
    std::erase(_enabledNpcs, nullptr);
    std::stable_sort(_enabledNpcs.begin(), _enabledNpcs.end(), [](const auto& a, const auto& b) { return a->Name() < b->Name(); });
    // The gap flag is raised on purpose, though no gap is left, because CloseGaps would otherwise
    // return before renumbering.
    _hasGapsInEnabled = _isSorted = true;  // everybody learns his new place
    CloseGaps(_enabledNpcs, &NPC::_placeAmongEnabled, _hasGapsInEnabled);
}

Engine::Ref<NPC> NPCManager::FindClosestEnabledNPC(const std::string& name, Engine::Vector3 position, bool searchObjectNames) {
    Sort();
    Engine::Ref<NPC> closest;
    float distance = 0;
    const auto consider = [&](const Engine::Ref<NPC>& npc) {
        const float itsDistance = Engine::Vector3::Distance(npc->Owner().Position(), position);
        // At equal distance the first one found stays: of three at 4, 2 and 2 the second wins.
        if (closest && itsDistance >= distance) return;
        closest = npc;
        distance = itsDistance;
    };
    // Sorting has put equal names side by side, so the search jumps to the first of them and walks
    // until the name changes.
    const auto first = std::lower_bound(
        _enabledNpcs.begin(), _enabledNpcs.end(), name, [](const auto& npc, const std::string& wanted) { return npc->Name() < wanted; });
    for (auto npc = first; npc != _enabledNpcs.end() && (*npc)->Name() == name; ++npc) consider(*npc);
    if (closest || !searchObjectNames) return closest;
    // Scene object names aren't sorted, so this pass goes through everybody.
    for (const auto& npc : _enabledNpcs)
        if (npc->Owner().Name() == name) consider(npc);
    return closest;
}

Engine::Ref<ProxyDialogueNpc> NPCManager::FindClosestEnabledProxyDialogueNPC(const std::string& name, Engine::Vector2 position) const {
    Engine::Ref<ProxyDialogueNpc> closest;
    float distance = 0;
    for (const auto& proxy : ProxyDialogueNpc::AllEnabled()) {
        if (proxy->Name() != name) continue;
        const float itsDistance = Engine::Vector2::Distance(proxy->Owner().Position(), position);
        if (closest && itsDistance >= distance) continue;
        closest = proxy;
        distance = itsDistance;
    }
    return closest;
}

// --- who has noticed the player ---

static bool IsOnGuard(Enemy& enemy) {
    using namespace ::Character::StateMachine::Enemies;
    const auto state = enemy.StateMachine()->CurrentState();
    return enemy.Health() > 0 && (Engine::SharedCast<EnemyIdleState>(state) || Engine::SharedCast<EnemyPatrolState>(state));
}

// Nothing is updated during a dialogue, battle or cutscene; circles and icons stay as the last
// call left them.
void NPCManager::UpdateAggro() {
    const auto player = Player::Current();
    if (!player || GameDialogueRunner::IsDialogueScheduledOrRunning() || BattleController::IsAnyBattleActive() ||
        ::World::Cutscenes::Cutscene::AnyCutsceneRunning())
        return;
    Engine::Ref<Enemy> nearest;
    EnemyCircleVisualisation::Result nearestResult;
    for (const auto& npc : _visibleNpcs) {
        const auto enemy = Engine::RefCast<Enemy>(npc);
        if (!enemy || !enemy->CircleVisualisation()) continue;
        // This runs for each visible enemy with a circle, before any is ruled out, because it also
        // updates his visuals. Only then is the nearest showing one picked.
        const auto result = enemy->CircleVisualisation()->UpdateVisuals(player->Owner().Position(), !IsOnGuard(*enemy));
        if (!result.IsShowing || (nearest && result.Distance >= nearestResult.Distance)) continue;
        nearest = enemy;
        nearestResult = result;
    }
    if (!nearest) return;
    const auto show = [&nearestResult](const Engine::Ref<Enemy>& enemy) {
        if (enemy && enemy->EnemyIcons()) enemy->EnemyIcons()->SetAggroAlpha(nearestResult.Alpha);
    };
    show(nearest);
    // Those who would come to his help, too.
    if (!BattleController::PVEInstance) return;
    const Engine::PooledList<BattleController::QueuedOpponent> others;
    BattleController::PVEInstance->GetOpponentsToQueueForEnemyFight(nearest, *others);
    // The helpers get the alpha of the nearest enemy, not one from their own distance. An opponent
    // who isn't an Enemy becomes none in the cast and is passed over.
    for (const auto& other : *others) show(Engine::RefCast<Enemy>(other.Character));
}

// --- the world as it was ---

std::vector<Engine::Ref<Enemy>> NPCManager::AllEnemies() const {
    // Taken from all NPCs, not just the enabled ones. It is a new list, so the reset can go
    // through it even if _allNpcs changes meanwhile.
    std::vector<Engine::Ref<Enemy>> enemies;
    for (const auto& npc : _allNpcs)
        if (const auto enemy = Engine::RefCast<Enemy>(npc)) enemies.push_back(enemy);
    return enemies;
}

void NPCManager::Reset(const std::vector<Engine::Ref<Enemy>>& enemies, float fadeIn) {
    for (const auto& enemy : enemies) {
        if (!enemy) continue;
        enemy->ForceDespawn();
        enemy->TryRespawn(false, fadeIn, true);
    }
}

void NPCManager::NotifyOfReset() {
    const auto services = ::Services::Instance;
    if (services && services->NotificationsManager)
        services->NotificationsManager->AddNotification(
            ::Localization::LocalizationHelper::GetLocalizedString("Notifications/EnemiesRespawned"));
}

void NPCManager::ResetEnemiesImmediately(bool notify) {
    Signals::Get<::Core::Signals::OnEnemiesResetStart>().Dispatch();
    Reset(AllEnemies(), 0);
    if (notify) NotifyOfReset();
}

// With a duration of 2 the enemies fade out for 1 second, the routine waits 1.1 seconds in all,
// and they fade in for 1 second. The notification comes at the start, not after the return.
Engine::Routine NPCManager::ResetEnemiesOverTimeRoutine(float duration, bool notify) {
    Signals::Get<::Core::Signals::OnEnemiesResetStart>().Dispatch();
    const float fade = duration * 0.5f;
    const auto enemies = AllEnemies();
    for (const auto& enemy : enemies) {
        // Everyone is disabled before the wait, including those whose puppet isn't visible and
        // needs no fade.
        enemy->StateMachine()->SetState<::Character::StateMachine::DisabledState>(true);
        if (const auto puppet = enemy->PuppetController(); puppet && puppet->IsVisible())
            puppet->Fade(0, fade, Engine::Ease::InOutQuad, true);
    }
    if (notify) NotifyOfReset();
    constexpr float AfterFade = 0.1f;
    co_await Engine::Seconds(fade + AfterFade);
    // The list is from before the wait: Reset skips who has gone since, and who has come since
    // isn't reset.
    Reset(enemies, fade);
}

}
