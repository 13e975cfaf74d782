#pragma once
#include "game/battles/StatusEffectId.h"
#include "game/character/CharacterStat.h"
#include "game/skills/abilities/AbilityType.h"
#include "game/skills/passives/InstancePassive.h"

// What a Root and a Setup are good for. The texts of both effects tell it.
namespace Skills::Passives::Tactical {

// Whoever is rooted is an easy target.
class Bullseye : public InstancePassive {
public:
    float _extraDamagePercentPerPoint = 0.02f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraDamagePercentPerPoint, level)}; }
    void Listen() override { On<Core::Signals::OnCharacterTakeDamage, &Bullseye::OnCharacterTakeDamage>(); }

private:
    void OnCharacterTakeDamage(::Character::Damage damage, Steps collect) {
        if (damage.Source == Holder() && damage.Target->IsRooted() &&
            Abilities::HasAllFlags(damage.AttackResult.abilityType, Abilities::AbilityType::Ranged))
            collect({0, ::Util::Step<&Bullseye::OnModifyDamage>(this)});
    }
    ::Character::Damage OnModifyDamage(::Character::Damage original, ::Character::Damage current) {
        return MoreDamage(original, current, _extraDamagePercentPerPoint * static_cast<float>(Level()));
    }

    REFLECTED
};

// Focus for the death of whom he had set up. By then the mark is gone, so he looks before the blow.
class Harvest : public DamagePassive {
public:
    float _focusPercentPerPoint = 0.02f;

protected:
    Numbers Tells(int level) const override { return {Percent(_focusPercentPerPoint, level)}; }
    void Listen() override {
        DamagePassive::Listen();
        On<Core::Signals::OnCharacterTakeDamage, &Harvest::OnCharacterTakeDamage>();
    }
    void OnDamage(const ::Character::Damage& damage) override {
        if (!std::exchange(_strikesSetupTarget, false) || damage.Target->Health() != 0 || Level() == 0) return;
        const int focus = ::Util::ExtensionMethods::FloatExtensions::RoundToInt(
            _focusPercentPerPoint * static_cast<float>(Holder()->MaxFocus() * Level()));
        Holder()->SetCharacterStat(::Character::CharacterStat::Focus, static_cast<float>(Holder()->Focus() + focus));
        Announce();
    }

private:
    void OnCharacterTakeDamage(::Character::Damage damage, Steps) {
        if (damage.Source == Holder() && damage.Target != Holder() &&
            damage.Target->GetStatusEffectCount(Battles::StatusEffects::StatusEffectId::Setup) > 0)
            _strikesSetupTarget = true;
    }

    bool _strikesSetupTarget = false;

    REFLECTED
};

}
