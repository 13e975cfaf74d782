#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

#include <optional>

namespace Character {
class Character;
enum class PuppetTransform;
}
namespace Engine {
class Template;
}

namespace Skills {

// What one sees of an ability: smoke, rays, roots. Lies on the template that the ability names, made for who stands on the left, and takes
// itself away.
class SkillVisual : public Engine::Component {
public:
    SkillVisual();

    // None: nothing is shown. Where neither fighter is its place it stays where it was put.
    static Engine::Ref<SkillVisual> Show(const Engine::Asset<Engine::Template>& visual, Engine::Ref<::Character::Character> source,
        Engine::Ref<::Character::Character> target, std::optional<Engine::Vector3> place = {});

    // It begins to be seen.
    void Setup(Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target);
    float TimeToDestroy() const { return _timeToDestroy; }
    Engine::Vector3 GetPuppetPosition(const Engine::Ref<::Character::Character>& character) const;
    // For movements of the visual; anything but a sound is ignored.
    void PlaySoundEvent(Engine::Asset<Engine::AssetObject> sound);

protected:
    void OnStarted() override;

private:
    Engine::Routine TakeAway();

    float _timeToDestroy = 5;  // 0: somebody else takes it away
    bool _spawnOnTarget = true, _spawnOnSource = false;
    ::Character::PuppetTransform _targetPosition;

    REFLECTED
};

}
