#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"

#include <string>
#include <vector>

class CharacterTrigger;
namespace Character {
class Character;
}

namespace World {

enum class AreaID;
namespace ConditionalEvents {
class Condition;
}

// A region of the world with a name and rules of its own. Areas overlap, and one can stand in several at once. Characters hear from
// it when they come and go.
class Area : public Engine::Component {
public:
    // All that are loaded.
    static const std::vector<Engine::Ref<Area>>& Areas();
    // None when no such area is loaded.
    static Engine::Ref<Area> GetArea(AreaID id);
    static void Init();

    AreaID Id() const { return _areaID; }
    // In the player's language.
    std::string Name() const;
    bool Notify() const { return _notify; }  // entering it is announced
    // Enemies start no fights here. A condition may decide it.
    bool IsSafeArea() const { return _safeAreaCondition ? _cachedSafeAreaConditionResult : _isSafeArea; }
    bool IsCave() const { return _isCave; }
    bool DoNotClearFog() const { return _doNotClearFog || _isCave; }
    bool DoNotShowMap() const { return _doNotShowMap || _isCave; }
    Engine::Ref<Engine::Object> LootDropTransform() const { return _lootDropTransform; }
    // How dark the picture's edges are, in percent. Caves are darker for who has no lantern.
    bool HasVignetteIntensity() const { return _hasVignetteIntensity || _isCave; }
    int VignetteIntensity() const;

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnDestroyed() override;

private:
    void OnEnterArea(Engine::Ref<::Character::Character> character);
    void OnExitArea(Engine::Ref<::Character::Character> character);
    void EvaluateSafeAreaCondition();
    Engine::Routine EvaluateWhenStarted();

    Engine::Ref<CharacterTrigger> _trigger;  // else one is added beside it, for everybody
    AreaID _areaID{};
    std::string _name;  // a text of the table "Game", or what it says itself
    bool _isSafeArea = false;
    Engine::Shared<ConditionalEvents::Condition> _safeAreaCondition;
    bool _cachedSafeAreaConditionResult = false;
    bool _notify = true;
    Engine::Ref<Engine::Object> _lootDropTransform;
    bool _hasVignetteIntensity = false;
    int _vignetteIntensity = 0, _vignetteIntensityWithoutLantern = 100;
    bool _isCave = false, _doNotClearFog = false, _doNotShowMap = false;

    REFLECTED
};

}
