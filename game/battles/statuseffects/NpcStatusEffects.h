/*
 * Declares effects that share one small base, which holds their id and type and looks up their
 * name by the id. The timed ones do their work by overriding TickTurnsInternal: two act on each
 * tick, two wait for the last. The shield has no tick of its own and hears of damage through
 * signals instead, from SetupInternal until CleanUpInternal. Damage figures are stored raw, and
 * armour enters when a description is made.
 */
#pragma once
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/StatusEffect.h"
#include "game/core/signals/AttackSignals.h"
#include "game/core/signals/Subscriber.h"

namespace Engine {
class SoundEvent;
class Template;
}

// What enemies put on others, or on themselves.
namespace Battles::StatusEffects::NpcStatusEffects {

using Who = Engine::Ref<::Character::Character>;

// Answers the questions about identity from stored values, so that one class can serve several
// ids, as the two Generic effects below do. The constructor is protected: it is there to be
// derived from.
class NpcStatusEffect : public StatusEffect {
public:
    StatusEffects::StatusEffectId StatusEffectId() const override { return _id; }
    StatusEffects::StatusEffectType StatusEffectType() const override { return _type; }
    std::string StatusEffectName() const override { return StatusEffectIdExtensions::GetLocalizedName(_id); }

protected:
    // Derived classes with a fixed meaning fill in id and type themselves; the Generic ones let
    // their creator choose the id, but not the type.
    NpcStatusEffect(Who source, Who target, StatusEffects::StatusEffectId id, StatusEffects::StatusEffectType type, int turns)
        : StatusEffect(source, target, turns), _id(id), _type(type) {}
    // His health isn't gone yet, nor is the fight over.
    bool CanStillMatter() const;
    // Of the last turn.
    bool IsLastTick() const { return TurnsLeft() == 1; }

private:
    StatusEffects::StatusEffectId _id;
    StatusEffects::StatusEffectType _type;
};

// A dungeon's shield: each direct hit costs a charge in place of health.
class AbyssalAegisStatusEffect : public NpcStatusEffect, public ::Core::Signals::Subscriber {
public:
    // Charges, not turns, decide how long it lasts: ModifyDamage removes it when they reach 0.
    AbyssalAegisStatusEffect(Who source, Who target, int charges)
        : NpcStatusEffect(source, target, StatusEffects::StatusEffectId::AbyssalAegis, StatusEffects::StatusEffectType::Positive, -1),
          _charges(charges) {}
    std::string StatusEffectIconText() const override;
    std::string StatusEffectDescription() const override;

protected:
    void SetupInternal() override;
    void CleanUpInternal() override;

private:
    void OnCharacterTakeDamage(
        ::Character::Damage damage, ::Core::Signals::Collector<::Util::PriorityDelegate<::Core::Signals::ModifyDamageFunc>> collect);
    ::Character::Damage ModifyDamage(::Character::Damage original, ::Character::Damage current);

    // Shown on the icon and in the description, so a change must be followed by UpdateUI.
    int _charges;
};

// When its last turn comes he dies, unless whoever doomed him is dead.
class DeathStatusEffect : public NpcStatusEffect {
public:
    DeathStatusEffect(Who source, Who target, int turns, Engine::Asset<Engine::Template> skillVisual)
        : NpcStatusEffect(source, target, StatusEffects::StatusEffectId::Death, StatusEffects::StatusEffectType::Negative, turns),
          _skillVisual(std::move(skillVisual)) {}
    // Killing the source in time saves the target, because the effect asks to go with him.
    bool RemoveOnSourceDeath() const override { return true; }
    std::string StatusEffectDescription() const override;

protected:
    Engine::Routine TickTurnsInternal() override;

private:
    Engine::Asset<Engine::Template> _skillVisual;
};

// Hurts the target by the same raw amount on each tick. What he is told is the amount after armour
// and resistances, so the description can change with his stats while the effect runs.
class GenericDamageOverTimeStatusEffect : public NpcStatusEffect {
public:
    GenericDamageOverTimeStatusEffect(
        Who source, Who target, int turns, StatusEffects::StatusEffectId id, int damagePerTurn, DamageType damageType)
        : NpcStatusEffect(source, target, id, StatusEffects::StatusEffectType::Negative, turns),
          _damagePerTurn(damagePerTurn),
          _damageType(damageType) {}
    std::string StatusEffectDescription() const override;

protected:
    Engine::Routine TickTurnsInternal() override;

private:
    // Before armour and resistances.
    int _damagePerTurn;
    DamageType _damageType;
};

// Heals a fixed number of points on each tick. Unlike the harmful effects it doesn't ask whether
// the fight is already decided.
class GenericHealOverTimeStatusEffect : public NpcStatusEffect {
public:
    // The amount comes before the turns here, while the damage effect above takes its turns first.
    // Both are int, so mixing them up compiles without complaint.
    GenericHealOverTimeStatusEffect(Who source, Who target, StatusEffects::StatusEffectId id, int healPerTurn, int turns)
        : NpcStatusEffect(source, target, id, StatusEffects::StatusEffectType::Positive, turns), _healPerTurn(healPerTurn) {}
    std::string StatusEffectDescription() const override;

protected:
    Engine::Routine TickTurnsInternal() override;

private:
    int _healPerTurn;
};

// Bursts under him on its last turn.
class TrapStatusEffect : public NpcStatusEffect {
public:
    // Visual and sound belong to the burst; on the ticks before it neither is used.
    TrapStatusEffect(Who source, Who target, int turns, Engine::Asset<Engine::Template> detonationSkillVisual,
        Engine::Asset<Engine::SoundEvent> detonationSound, int damage, DamageType damageType)
        : NpcStatusEffect(source, target, StatusEffects::StatusEffectId::Trap, StatusEffects::StatusEffectType::Negative, turns),
          _detonationSkillVisual(std::move(detonationSkillVisual)),
          _detonationSound(std::move(detonationSound)),
          _damage(damage),
          _damageType(damageType) {}
    // As with DeathStatusEffect, the source's death takes the effect away before it can burst.
    bool RemoveOnSourceDeath() const override { return true; }
    std::string StatusEffectDescription() const override;

protected:
    Engine::Routine TickTurnsInternal() override;

private:
    Engine::Asset<Engine::Template> _detonationSkillVisual;
    Engine::Asset<Engine::SoundEvent> _detonationSound;
    // Raw, like _damagePerTurn: the tick passes it on as it is, and the description reckons with
    // armour.
    int _damage;
    DamageType _damageType;
};

}
