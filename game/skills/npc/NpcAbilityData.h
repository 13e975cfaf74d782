#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"
#include "game/items/HeldInHand.h"
#include "game/skills/abilities/AbilityAudio.h"
#include "game/skills/abilities/AbilityType.h"

#include <vector>

namespace Character {
class Character;
}
namespace Skills {
enum class SkillID;
}
namespace Skills::Abilities {
class Ability;
struct AbilityInstanceDataOverride;
}

namespace Skills::Npc::Abilities {

using AbilityType = ::Skills::Abilities::AbilityType;
using ::Skills::Abilities::Ability, ::Skills::Abilities::AbilityAudio, ::Skills::Abilities::AbilityInstanceDataOverride;

// What an enemy does, in numbers of his own. Nothing changes it: each use makes an ability of it. Besides the two kinds here, which borrow
// from players, there are those of NpcAbilities.cpp, which nobody else has.
class NpcAbilityData : public Engine::SharedObject {
public:
    using Who = Engine::Ref<::Character::Character>;

    virtual ::Skills::Abilities::AbilityType AbilityType() const { return _abilityType; }
    // Only combo turns cost him something.
    int FocusCost() const;
    const std::vector<AbilityAudio>& AbilityAudio() const { return _abilityAudio; }
    // What he must have for it.
    virtual int GetCalculatedFocusCost(const Who& character) const;
    virtual Engine::Shared<Ability> CreateAbilityInstance(const Who& self, const Who& opponent) const = 0;

protected:
    NpcAbilityData() = default;
    explicit NpcAbilityData(::Skills::Abilities::AbilityType type) : _abilityType(type) {}

private:
    ::Skills::Abilities::AbilityType _abilityType{};
    int _focusCost = 20;
    std::vector<::Skills::Abilities::AbilityAudio> _abilityAudio;

    REFLECTED
};

// An ability that players can learn.
class NpcPlayerAbilityData : public NpcAbilityData {
public:
    ::Skills::Abilities::AbilityType AbilityType() const override;
    int GetCalculatedFocusCost(const Who& character) const override;
    Engine::Shared<Ability> CreateAbilityInstance(const Who& self, const Who& opponent) const override;

private:
    Engine::Asset<Ability> Template() const;
    int BaseFocusCost() const;
    void CheckSkill();

    bool _overrideFocusCost = false;
    ::Skills::SkillID _skillID{};
    Engine::Shared<AbilityInstanceDataOverride> _abilityInstanceDataOverride;

    REFLECTED
};

// A blow with what that hand holds.
class RegularWeaponAttackNpcAbilityData : public NpcAbilityData {
public:
    RegularWeaponAttackNpcAbilityData() : RegularWeaponAttackNpcAbilityData(HeldInHand::Right) {}
    explicit RegularWeaponAttackNpcAbilityData(HeldInHand hand) : NpcAbilityData(::Skills::Abilities::MeleeAttack), _hand(hand) {}
    ::Skills::Abilities::AbilityType AbilityType() const override { return ::Skills::Abilities::MeleeAttack; }
    Engine::Shared<Ability> CreateAbilityInstance(const Who& self, const Who& opponent) const override;

private:
    HeldInHand _hand;
    float _weaponDamageModifier = 1;
    bool _canDodge = true, _canBlock = true, _canCrit = true, _canTriggerRage = true;

    REFLECTED
};

}
