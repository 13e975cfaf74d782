#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Ref.h"
#include "engine/object/Shared.h"

#include <string>

namespace Character {
class Character;
}
namespace Engine {
class Sprite;
}

namespace Battles::StatusEffects {

enum class StatusEffectId;
enum class StatusEffectType;

// A condition that a character carries, as the battle screen and other rules see it.
class IStatusEffect : public Engine::SharedObject {
public:
    virtual ::Battles::StatusEffects::StatusEffectId StatusEffectId() const = 0;
    virtual ::Battles::StatusEffects::StatusEffectType StatusEffectType() const = 0;
    virtual Engine::Ref<::Character::Character> StatusEffectSource() const = 0;  // who caused it
    virtual Engine::Ref<::Character::Character> StatusEffectTarget() const = 0;  // who carries it
    virtual Engine::Asset<Engine::Sprite> StatusEffectIcon() const = 0;
    virtual std::string StatusEffectIconText() const = 0;  // turns, charges; empty hides it
    virtual std::string StatusEffectName() const = 0;
    virtual std::string StatusEffectDescription() const = 0;
    virtual bool IsRemovable() const { return true; }
    virtual bool DoNotCleanUpAtEndOfBattle() const { return false; }
    // Does nothing to one that isn't removable.
    virtual void RemoveStatusEffect() = 0;
};

namespace StatusEffectIdExtensions {
// Its own name, or that of the skill which brings it.
std::string GetLocalizedName(StatusEffectId statusEffectId);
}

}
