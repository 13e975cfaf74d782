/*
 * Keeps the list of loaded areas and tells characters when they enter or leave one. OnCreated
 * readies the trigger that reports them, OnStarted puts the area on the list and takes the first
 * answer of its safety condition, and OnDestroyed undoes the latter two. That answer is cached,
 * and the current player looks at his safety again only when it changes.
 */
#include "game/world/areas/Area.h"

#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Template.h"
#include "game/character/Player.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"
#include "game/world/areas/AreaID.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "game/world/scripting/Condition.h"

#include <algorithm>

REFLECT(World::Area, Engine::Component)
    FIELD(_trigger)
    FIELD(_areaID)
    FIELD(_name)
    FIELD(_isSafeArea)
    FIELD(_safeAreaCondition)
    FIELD(_notify)
    FIELD(_lootDropTransform)
    FIELD(_hasVignetteIntensity)
    FIELD(_vignetteIntensity)
    FIELD(_vignetteIntensityWithoutLantern)
    FIELD(_isCave)
    FIELD(_doNotClearFog)
    FIELD(_doNotShowMap)
END

namespace World {

static std::vector<Engine::Ref<Area>> areas;

void Area::Init() { areas.clear(); }
// The list is static and would otherwise carry its entries over a reset.
static const Engine::Startup reset(Engine::StartupWave::Resets, &Area::Init);
const std::vector<Engine::Ref<Area>>& Area::Areas() { return areas; }

Engine::Ref<Area> Area::GetArea(AreaID id) {
    // If several areas share an id, the one that started first is found.
    const auto found = std::find_if(areas.begin(), areas.end(), [id](const auto& area) { return area->Id() == id; });
    return found == areas.end() ? Engine::Ref<Area>() : *found;
}

// A name without a translation is shown as it is written.
std::string Area::Name() const { return ::Localization::LocalizationHelper::TryGetLocalizedString(_name).value_or(_name); }

int Area::VignetteIntensity() const {
    if (!_isCave) return _vignetteIntensity;
    bool hasLantern = false;
    const auto saves = ::Core::SaveManager::Instance;
    // Without saves, or without the entry in them, a cave counts as entered with no lantern. By
    // the default values that gives 100; with a lantern it is the area's own number if it has one,
    // else 50.
    if (!saves || !saves->TryGetValue("$hasCaveLantern", hasLantern) || !hasLantern) return _vignetteIntensityWithoutLantern;
    return _hasVignetteIntensity ? _vignetteIntensity : 50;
}

void Area::OnCreated() {
    Component::OnCreated();
    // In a project without such a layer the object keeps the one it has.
    if (const int layer = Engine::Layers::Find("Area"); layer >= 0) Owner().SetLayer(layer);
    // Only a trigger added here is opened to all characters; one that was assigned keeps its own
    // setting.
    if (!_trigger) {
        _trigger = Owner().Add<CharacterTrigger>();
        _trigger->SetOnlyTriggerByPlayer(false);
    }
    _trigger->AddListenerOnCharacterEnter(Engine::Bind<&Area::OnEnterArea>(this));
    _trigger->AddListenerOnCharacterExit(Engine::Bind<&Area::OnExitArea>(this));
}

void Area::OnStarted() {
    Component::OnStarted();
    areas.emplace_back(this);
    if (!_safeAreaCondition) return;
    _safeAreaCondition->Setup({this, &Area::EvaluateSafeAreaCondition});
    // Stored without telling the player, so that later calls have something to compare with.
    _cachedSafeAreaConditionResult = _safeAreaCondition->IsConditionMet();
    if (::Services::IsStarting) ::Util::CoroutineManager::CoroutineManager::StartRoutine(EvaluateWhenStarted());
}

// While the world starts, much changes without a word.
Engine::Routine Area::EvaluateWhenStarted() {
    co_await Engine::Until([] { return !::Services::IsStarting; });
    // The area may have been destroyed during the wait.
    if (Lives()) EvaluateSafeAreaCondition();
}

void Area::EvaluateSafeAreaCondition() {
    const bool isSafe = _safeAreaCondition->IsConditionMet();
    // The new answer is stored and the old one compared in one step; an unchanged one ends here.
    if (std::exchange(_cachedSafeAreaConditionResult, isSafe) == isSafe) return;
    if (const auto player = ::Character::Player::Current()) player->ReevaluateSafeAreaStatus();
}

void Area::OnDestroyed() {
    // The condition holds a callback into this area, so it is cleaned up while the area still
    // exists.
    if (_safeAreaCondition) _safeAreaCondition->CleanUp();
    std::erase(areas, Engine::Ref<Area>(this));
    Component::OnDestroyed();
}

void Area::OnEnterArea(Engine::Ref<::Character::Character> character) { character->EnterArea(this); }
void Area::OnExitArea(Engine::Ref<::Character::Character> character) { character->ExitArea(this); }

}
