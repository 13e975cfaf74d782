#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"

class CharacterTrigger;
enum class DamageType;
namespace Character {
class Character;
}
namespace Engine {
class SoundEvent;
}
namespace Skills::Npc::Abilities::ValueSources {
class ValueSource;
}

namespace World {

// Fire, thorns, poison: hurts whoever stands in it, again and again, or once when he comes. It never kills, and does nothing while the
// player can't walk away.
class EnvironmentHazard : public Engine::Component {
public:
    EnvironmentHazard();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    using Who = Engine::Ref<::Character::Character>;

    void OnCharacterEnter(Who character);
    void OnCharacterExit(Who) { CheckDamageRoutine(); }
    void CheckDamageRoutine();
    Engine::Routine DamageRoutine();
    static bool CanHurt();
    void DealDamageToAllCharactersInTrigger() const;
    void DealDamageToCharacter(const Who& character) const;
    void TakeHealth(const Who& character) const;
    void ShowHit(::Character::Character& character) const;

    Engine::Ref<CharacterTrigger> _trigger;  // that beside it
    Engine::Shared<::Skills::Npc::Abilities::ValueSources::ValueSource> _damageSource;
    DamageType _damageType;
    bool _continuousDamage = true;
    float _secondsBetweenDamageTicks = 2;
    bool _playImpactSounds = true;
    Engine::Asset<Engine::SoundEvent> _soundToPlayEachDamageTick;
    Engine::RoutineHandle _damageRoutine;

    REFLECTED
};

}
