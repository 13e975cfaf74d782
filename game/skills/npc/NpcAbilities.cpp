// What only enemies can do. Each kind is a record of designers' numbers with its deed; the ability that performs it is made anew for each
// use.
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"
#include "engine/sound/Sound.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"
#include "game/battles/statuseffects/NpcStatusEffects.h"
#include "game/battles/statuseffects/WeaponDamageStatusEffect.h"
#include "game/character/ModificationType.h"
#include "game/character/PuppetTransform.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillVisual.h"
#include "game/skills/abilities/AttackAbility.h"
#include "game/skills/abilities/CastAbility.h"
#include "game/skills/abilities/LooseWeapon.h"
#include "game/skills/npc/BattleConditionTarget.h"
#include "game/skills/npc/NpcAbilityData.h"
#include "game/skills/npc/ValueSource.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"
#include "game/util/RigidbodyExtensions.h"
#include "game/world/characters/NPC.h"

namespace Skills::Npc::Abilities {

using namespace ::Battles::StatusEffects;
using namespace ::Battles::StatusEffects::NpcStatusEffects;
using namespace ::Util::ExtensionMethods::FloatExtensions;
using ::Battles::AttackAnimation, ::Battles::BattleController, ::Battles::BattleRandom;
using Conditions::BattleConditionTarget;
using ::Skills::Abilities::AbilityData;
using ValueSources::ValueSource;
using Range = std::pair<int, int>;
using Who = NpcAbilityData::Who;

// --- ranges ---

// Fixed numbers grow with the enemy, shares of health don't need to.
static Range RangeOf(
    const Engine::Shared<ValueSource>& source, const Who& self, const Who& opponent, float (::Character::NPC::*multiplier)() const) {
    // Without a source the range is {0, 0}, and a roll of it gives 0.
    if (!source) return {};
    Range range = source->GetValueRange(self, opponent);
    const auto npc = Engine::RefCast<::Character::NPC>(self);
    // Only constant ranges of an NPC are multiplied. Other sources, and characters who aren't
    // NPCs, keep the range as it came.
    if (!npc || !Engine::SharedCast<ValueSources::ConstantRangeValue>(source)) return range;
    // The caller picks which multiplier is asked by passing a pointer to the method.
    const float factor = ((*npc).*multiplier)();
    if (ApproximatelyEqual(factor, 1)) return range;
    // Each end is rounded by itself: {10, 15} with a factor of 1.2 becomes {12, 18}.
    return {RoundToInt(static_cast<float>(range.first) * factor), RoundToInt(static_cast<float>(range.second) * factor)};
}
static Range DamageOf(const Engine::Shared<ValueSource>& source, const Who& self, const Who& opponent) {
    return RangeOf(source, self, opponent, &::Character::NPC::GetDamageMultiplier);
}
// Healing follows the health multiplier, not the damage multiplier.
static Range HealingOf(const Engine::Shared<ValueSource>& source, const Who& self, const Who& opponent) {
    return RangeOf(source, self, opponent, &::Character::NPC::GetHealthMultiplier);
}
// Both ends can come up: {3, 5} asks for Range(3, 6). The scope has to be open before the draw.
static int Roll(Range range) {
    const BattleRandom::Scope random;
    return Engine::Random::Range(range.first, range.second + 1);
}

// --- what is cast ---

class NpcCast;

// A movement, and in the moment of the blow the deed.
class CastNpcAbilityData : public NpcAbilityData {
public:
    Engine::Shared<Ability> CreateAbilityInstance(const Who& self, const Who& opponent) const override;
    // Receives the cast itself, so a deed can fetch the number rolled ahead or play the sounds at
    // its own moment.
    virtual void Affect(const Who& source, const Who& target, const NpcCast& use) const = 0;
    // Asked once, when the cast is constructed, as is Visual; a later change to the record doesn't
    // reach a cast that already exists.
    virtual AttackAnimation Animation() const { return _animation; }
    virtual Engine::Asset<Engine::Template> Visual() const { return _skillVisual; }
    virtual void Begin(const Who& /*source*/, const Who& /*target*/) const {}
    // His sounds come with the movement, unless the deed plays them.
    virtual bool IsHeardAtOnce() const { return true; }
    // Rolled when he chooses it, before anybody sees anything.
    virtual int RollAhead(const Who& /*self*/, const Who& /*opponent*/) const { return 0; }

protected:
    CastNpcAbilityData(
        ::Skills::Abilities::AbilityType type, BattleConditionTarget target, AttackAnimation animation = AttackAnimation::Buff)
        : NpcAbilityData(type), _animation(animation), _target(target) {}
    // Goes by the virtual AbilityType, so flags that a derived record adds count too. The Melee
    // flag alone is enough to make him walk up to his target.
    virtual bool GoesNear() const { return ::Skills::Abilities::HasAllFlags(AbilityType(), ::Skills::Abilities::AbilityType::Melee); }

    AttackAnimation _animation;
    // Decides who receives the deed. Value sources are still given both fighters, whichever of
    // them is the target.
    BattleConditionTarget _target;
    Engine::Asset<Engine::Template> _skillVisual;

    REFLECTED
};

// Joins the cast's course of events to a record: the hooks of CastAbility are passed on to the
// data. What belongs to one use, such as the rolled number, is kept here, because the record is
// const and shared between uses.
class NpcCast : public ::Skills::Abilities::CastAbility {
public:
    NpcCast() = default;
    // The record is read through its virtual methods, so a kind that overrides Visual or
    // AbilityType is respected here without any change.
    NpcCast(Engine::Shared<const CastNpcAbilityData> data, int rolled) : _data(std::move(data)), _rolled(rolled) {
        _attackAnimation = _data->Animation();
        _skillVisual = _data->Visual();
        SetNature(_data->AbilityType(), _data->AbilityAudio());
    }
    int Rolled() const { return _rolled; }
    // Makes the inherited sound call reachable for records that stay silent at first and play
    // their sounds from Affect.
    void PlaySounds() const { PlayAbilityAudio(); }

protected:
    // Does nothing for a record that wants to choose the moment itself.
    void PlayFirstSounds() const override {
        if (_data->IsHeardAtOnce()) PlaySounds();
    }
    void Begin(const Who& source, const Who& target) override { _data->Begin(source, target); }
    void Affect(const Who& source, const Who& target) override { _data->Affect(source, target, *this); }

private:
    // Shared ownership keeps the record alive for as long as the cast exists.
    Engine::Shared<const CastNpcAbilityData> _data;
    int _rolled = 0;

    REFLECTED
};

// Gives a new ability all that it needs before it can be performed: cost, source, target, sounds
// and the place to strike from. Both kinds of instance, casts and strikes, go through here.
static void Bind(Ability& ability, const NpcAbilityData& data, const Who& self, const Who& target, bool goesNear) {
    ability.SetFocusCost(data.FocusCost());
    const auto use = Engine::MakeShared<AbilityData>();
    // All these abilities share one skill id, so the id doesn't tell them apart.
    use->SkillID = SkillID::NpcAbility;
    use->Source = self;
    use->Target = target;
    // Has to follow SetFocusCost, since it asks the ability for the cost to this character rather
    // than copying the record's number.
    use->FocusCost = ability.GetFocusCost(self);
    use->AdditionalAudio = data.AbilityAudio();
    ability.SetInstanceData(use);
    ability.SetUseAttackPosition(goesNear);
}

// Makes a new cast for each call, so nothing carries over from one use to the next.
Engine::Shared<Ability> CastNpcAbilityData::CreateAbilityInstance(const Who& self, const Who& opponent) const {
    // Requires that the record is already owned by a shared pointer; one created on the stack
    // can't be used here.
    const auto shared = std::static_pointer_cast<const CastNpcAbilityData>(shared_from_this());
    // The roll ahead happens now, at creation, not when the cast is performed.
    const auto ability = Engine::MakeShared<NpcCast>(shared, RollAhead(self, opponent));
    // RollAhead was given the opponent, but the target bound here may be the caster himself.
    Bind(*ability, *this, self, _target == BattleConditionTarget::Opponent ? opponent : self, GoesNear());
    return ability;
}

// Heals at once. It aims at the caster by default and passes None as its animation, where the base
// would use Buff.
class GenericHealData : public CastNpcAbilityData {
public:
    GenericHealData() : CastNpcAbilityData(::Skills::Abilities::AbilityType::Heal, BattleConditionTarget::Self, AttackAnimation::None) {}
    void Affect(const Who& source, const Who& target, const NpcCast&) const override {
        // The opponent is looked up again because the target may be the healer himself, while a
        // value source can ask about either fighter. The amount is rolled at the moment of the
        // deed.
        target->Heal(Roll(HealingOf(_healSource, source, BattleController::Instance->GetOpponentTo(source))), false, true);
    }

private:
    Engine::Shared<ValueSource> _healSource;

    REFLECTED
};

// Leaves a lasting effect behind instead of healing directly.
class GenericHealOverTimeData : public CastNpcAbilityData {
public:
    GenericHealOverTimeData() : CastNpcAbilityData(::Skills::Abilities::AbilityType::Heal, BattleConditionTarget::Self) {}
    void Affect(const Who& source, const Who& target, const NpcCast&) const override {
        // Rolled once, when the effect is put on; the effect receives a finished number and not
        // the range.
        const int healing = Roll(HealingOf(_healSource, source, BattleController::Instance->GetOpponentTo(source)));
        target->AddStatusEffect(Engine::MakeShared<GenericHealOverTimeStatusEffect>(source, target, _statusEffectId, healing, _turns));
    }

private:
    StatusEffectId _statusEffectId = StatusEffectId::GenericHealOverTime;
    int _turns = 5;
    Engine::Shared<ValueSource> _healSource;

    REFLECTED
};

// Counts as a ranged attack, so ConditionalNpcAbility refuses it to an enemy who is silenced.
class GenericDamageOverTimeAbilityData : public CastNpcAbilityData {
public:
    GenericDamageOverTimeAbilityData()
        : CastNpcAbilityData(
              ::Skills::Abilities::RangedAttack | ::Skills::Abilities::AbilityType::Debuff, BattleConditionTarget::Opponent) {}
    void Affect(const Who& source, const Who& target, const NpcCast&) const override {
        // As with healing over time, one roll is made for the whole effect, already raised by the
        // enemy's damage multiplier if the source is a constant range.
        const int damage = Roll(DamageOf(_damageSource, source, BattleController::Instance->GetOpponentTo(source)));
        target->AddStatusEffect(
            Engine::MakeShared<GenericDamageOverTimeStatusEffect>(source, target, _turns, _statusEffectId, damage, _damageType));
    }

private:
    StatusEffectId _statusEffectId = StatusEffectId::GenericDamageOverTime;
    int _turns = 5;
    Engine::Shared<ValueSource> _damageSource;
    ::DamageType _damageType = ::DamageType::Blunt;

    REFLECTED
};

// Good for whoever gets it, or bad: the numbers tell.
static ::Skills::Abilities::AbilityType KindOf(float value) {
    using enum ::Skills::Abilities::AbilityType;
    // Compared with a tolerance, so a value that is nearly zero counts as neither good nor bad.
    return ApproximatelyGreaterThan(value, 0) ? Buff : ApproximatelyLessThan(value, 0) ? Debuff : None;
}

// One effect that carries a whole list of stat changes. Its nature isn't fixed in the constructor
// but worked out from the signs of those changes.
class GenericCharacterStatModificationStatusEffectAbilityData : public CastNpcAbilityData {
public:
    GenericCharacterStatModificationStatusEffectAbilityData()
        : CastNpcAbilityData(::Skills::Abilities::AbilityType::Ranged, BattleConditionTarget::Opponent) {}
    ::Skills::Abilities::AbilityType AbilityType() const override {
        // Starts from the registered type and adds a flag for each change. Mixed lists get both:
        // +5 and -3 make it Buff and Debuff at once.
        auto type = NpcAbilityData::AbilityType();
        for (const auto& change : _characterStatModifications) type = type | KindOf(change.Value);
        return type;
    }
    void Affect(const Who& source, const Who& target, const NpcCast&) const override {
        target->AddStatusEffect(Engine::MakeShared<CharacterStatStatusEffect>(
            source, target, _statusEffectId, EffectType(), _characterStatModifications, _turns));
    }

private:
    // Unlike the ability type, an effect has a single type, so mixed changes must be settled one
    // way or the other.
    StatusEffectType EffectType() const {
        // A type chosen by the designer wins over the calculation.
        if (_statusEffectType != StatusEffectType::None) return _statusEffectType;
        // Counts signs, not sizes: +10, -1 and -1 give a balance of -1, hence Negative. One good
        // and one bad change cancel out to None.
        int balance = 0;
        for (const auto& change : _characterStatModifications)
            balance += ApproximatelyGreaterThan(change.Value, 0) - ApproximatelyLessThan(change.Value, 0);
        return balance > 0 ? StatusEffectType::Positive : balance < 0 ? StatusEffectType::Negative : StatusEffectType::None;
    }

    StatusEffectId _statusEffectId = StatusEffectId::GenericCharacterStatModification;
    StatusEffectType _statusEffectType = StatusEffectType::None;
    int _turns = 5;
    std::vector<::Character::CharacterStatModification> _characterStatModifications;

    REFLECTED
};

// Like the stat changes, it becomes a buff or a debuff by the sign of its value; the constructor
// itself claims neither.
class GenericWeaponDamageModificationData : public CastNpcAbilityData {
public:
    GenericWeaponDamageModificationData() : CastNpcAbilityData(::Skills::Abilities::AbilityType::None, BattleConditionTarget::Opponent) {}
    ::Skills::Abilities::AbilityType AbilityType() const override { return NpcAbilityData::AbilityType() | KindOf(ModificationValue()); }
    // Percentages are entered as whole numbers and handed on as fractions: 25 becomes 0.25. Any
    // other modification type passes its number unchanged. The sign survives, so the ability type
    // comes out the same either way.
    float ModificationValue() const {
        return _modificationType == ::Character::ModificationType::Percentage ? _modificationValue / 100 : _modificationValue;
    }
    void Affect(const Who& source, const Who& target, const NpcCast&) const override {
        target->AddStatusEffect(
            Engine::MakeShared<WeaponDamageStatusEffect>(source, target, _statusEffectId, _modificationType, ModificationValue(), _turns));
    }

private:
    StatusEffectId _statusEffectId = StatusEffectId::GenericWeaponDamageModification;
    int _turns = 5;
    ::Character::ModificationType _modificationType{};
    float _modificationValue = 0;

    REFLECTED
};

// Puts a DeathStatusEffect with a number of turns on the target; the cast itself does no damage.
class DeathAbilityData : public CastNpcAbilityData {
public:
    DeathAbilityData()
        : CastNpcAbilityData(
              ::Skills::Abilities::AbilityType::Ranged | ::Skills::Abilities::AbilityType::Debuff, BattleConditionTarget::Opponent) {}
    void Affect(const Who& source, const Who& target, const NpcCast&) const override {
        // The inherited visual is used twice: by the cast through Visual, and again by the effect,
        // which receives it here.
        target->AddStatusEffect(Engine::MakeShared<DeathStatusEffect>(source, target, _turns, _skillVisual));
    }

private:
    int _turns = 5;

    REFLECTED
};

// Knocks a weapon out of a hand.
class DisarmNpcAbilityData : public CastNpcAbilityData {
public:
    DisarmNpcAbilityData()
        : CastNpcAbilityData(::Skills::Abilities::AbilityType::Melee | ::Skills::Abilities::AbilityType::Debuff,
              BattleConditionTarget::Opponent, AttackAnimation::ShieldRight) {}
    // Affect plays the sounds itself, and only when a weapon is really knocked away. An
    // empty-handed target or a recall that is merely extended stays silent.
    bool IsHeardAtOnce() const override { return false; }
    void Affect(const Who& source, const Who& target, const NpcCast& use) const override {
        using AbilityStatusEffects::RecallStatusEffect;
        // The lambda closes the random scope right after this one draw, so nothing further down
        // runs inside it.
        HeldInHand hand = [] {
            const BattleRandom::Scope random;
            return Engine::Random::Value() < 0.5f ? HeldInHand::Left : HeldInHand::Right;
        }();
        // If the drawn hand is empty the other is tried. With two weapons the chance is even; with
        // one, that one is always hit.
        if (!target->GetHandHeld(hand, true)) hand = HeldInHandExtensions::GetOppositeHand(hand);
        // Both hands are empty, so there is nothing to knock away and no effect is added.
        if (!target->GetHandHeld(hand, true)) return;
        // If a recall already runs for this hand, it is lengthened if need be but never shortened:
        // with _turns at 5, 2 turns left become 5, and 7 stay 7. No second effect is added for the
        // same hand.
        if (const auto running = RecallStatusEffect::Find(target, hand))
            return running->SetTurnsLeft(std::max(running->TurnsLeft(), _turns));
        use.PlaySounds();
        // The throw is only for show, and the effect below is added even if no visual comes loose.
        // The weapon flies away from the striker: with the target at 2 and the striker at 5 it is
        // aimed at 0.8, otherwise to the other side.
        if (const auto loose = ::Skills::Abilities::DetachWeaponVisual(target, hand)) {
            // Over his shoulder, where it lies behind him.
            const Engine::Vector2 place = target->Owner().Position(), striker = source->Owner().Position();
            ::Util::ExtensionMethods::RigidbodyExtensions::ThrowAtTarget(
                *loose->Get<Engine::Body>(), place + Engine::Vector2{place.X < striker.X ? -1.2f : 1.2f, 0}, 0.6f);
        }
        // Here the striker is the source and the disarmed character the target, whereas in
        // ThrowAbility the thrower is both. The false stands where ThrowAbility passes whether its
        // target was rooted.
        target->AddStatusEffect(Engine::MakeShared<RecallStatusEffect>(source, target, hand, false, _turns));
    }

private:
    int _turns = 5;

    REFLECTED
};

// The damage is fixed when the ability is created, carried by the NpcCast and handed to the effect
// when the trap is laid. What changes between choosing and laying no longer alters the number.
class TrapAbilityData : public CastNpcAbilityData {
public:
    TrapAbilityData()
        : CastNpcAbilityData(
              ::Skills::Abilities::AbilityType::Ranged | ::Skills::Abilities::AbilityType::Debuff, BattleConditionTarget::Opponent) {}
    // Replaces the inherited _skillVisual, which this kind doesn't use; the detonation has a
    // visual of its own.
    Engine::Asset<Engine::Template> Visual() const override { return _castSkillVisual; }
    int RollAhead(const Who& self, const Who& opponent) const override { return Roll(DamageOf(_damageSource, self, opponent)); }
    // The casting sound comes from the target's place, in addition to the ability's usual sounds.
    void Begin(const Who&, const Who& target) const override {
        Engine::Sound::PlayAt(_castSound, target->GetTransform(::Character::PuppetTransform::Center));
    }
    void Affect(const Who& source, const Who& target, const NpcCast& use) const override {
        // The old trap goes before the new one is added, so a target carries one from here at
        // most. In the other order the search by id could find the new trap.
        if (const auto old = target->GetStatusEffect(StatusEffectId::Trap)) old->ForceRemoveStatusEffect();
        // Rolled returns the number from RollAhead; rolling here would give a different one.
        target->AddStatusEffect(Engine::MakeShared<TrapStatusEffect>(
            source, target, _turns, _detonationSkillVisual, _detonationSound, use.Rolled(), _damageType));
    }

private:
    int _turns = 2;
    Engine::Asset<Engine::Template> _castSkillVisual, _detonationSkillVisual;
    Engine::Shared<ValueSource> _damageSource;
    ::DamageType _damageType = ::DamageType::Arcane;
    Engine::Asset<Engine::SoundEvent> _castSound, _detonationSound;

    REFLECTED
};

// --- what strikes ---

class GenericAttackData : public NpcAbilityData {
public:
    Engine::Shared<Ability> CreateAbilityInstance(const Who& self, const Who& opponent) const override;

private:
    // Lets the attack read the private numbers below directly, so the record needs no accessors
    // for them.
    friend class GenericNpcAttack;

    AttackAnimation _animation{};
    ::DamageType _damageType{};
    Engine::Shared<ValueSource> _damageSource;
    HandHeldMechanicType _buildup{};
    // Below 1 means the default amount of the mechanic type.
    int _buildUpAmount = 0;
    // At 0 or below, the middle of the damage range is used instead.
    float _buildUpEffectValue = 0;

    REFLECTED
};

// The striking counterpart of NpcCast: it copies animation and damage type from the record and
// leaves the course of the attack to AttackAbility. Only the damage range and the mechanic of the
// result are its own.
class GenericNpcAttack : public ::Skills::Abilities::AttackAbility {
public:
    GenericNpcAttack() = default;
    explicit GenericNpcAttack(Engine::Shared<const GenericAttackData> data) : _data(std::move(data)) {
        _attackAnimation = _data->_animation;
        _damageType = _data->_damageType;
        SetNature(_data->AbilityType(), _data->AbilityAudio());
    }
    std::pair<int, int> GetBaseDamageRange(Who) const override {
        // The character passed in is ignored and the source of the instance data is used, so Bind
        // must have run first.
        return DamageOf(_data->_damageSource, InstanceData()->Source, BattleController::Instance->GetOpponentTo(InstanceData()->Source));
    }
    ::Util::AttackResult GenerateAttackResultFromInstanceData() const override {
        // The base class builds the ordinary result first; the mechanic is then written over it
        // from the record.
        auto result = AttackAbility::GenerateAttackResultFromInstanceData();
        result.handHeldMechanicType = _data->_buildup;
        // Without a mechanic the remaining fields stay as the base class left them.
        if (_data->_buildup == HandHeldMechanicType::None) return result;
        // Taken straight from the source and not through DamageOf, so the enemy's damage
        // multiplier doesn't enter the effect value below.
        const auto [min, max] = _data->_damageSource->GetValueRange(InstanceData()->Source, InstanceData()->Target);
        result.baseHandHeldMechanicBuildup = _data->_buildUpAmount >= 1
            ? static_cast<float>(_data->_buildUpAmount)
            : HandHeldMechanicTypeExtensions::GetDefaultBuildupAmount(_data->_buildup);
        // The target's resistances are worked into this value, while the base amount is kept
        // beside it unreduced.
        result.handHeldMechanicBuildup = ::Util::Formulas::GetHandHeldMechanicBuildupWithResistances(
            _data->_buildup, result.baseHandHeldMechanicBuildup, InstanceData()->Target);
        // The sum is made a float before it is halved, so 4 and 7 give 5.5 and not 5.
        result.handHeldMechanicEffectValue =
            ApproximatelyGreaterThan(_data->_buildUpEffectValue, 0) ? _data->_buildUpEffectValue : static_cast<float>(min + max) / 2;
        return result;
    }

private:
    Engine::Shared<const GenericAttackData> _data;

    REFLECTED
};

// Always aims at the opponent, since this record has no choice of target, and nothing is rolled
// yet.
Engine::Shared<Ability> GenericAttackData::CreateAbilityInstance(const Who& self, const Who& opponent) const {
    const auto ability = Engine::MakeShared<GenericNpcAttack>(std::static_pointer_cast<const GenericAttackData>(shared_from_this()));
    // As with casts, the Melee flag decides whether he walks up to the target first.
    Bind(*ability, *this, self, opponent, ::Skills::Abilities::HasAllFlags(AbilityType(), ::Skills::Abilities::AbilityType::Melee));
    return ability;
}

}

// The records list the numbers that designers set. NpcCast and GenericNpcAttack list none, because
// their constructors fill them from a record for a single use.
REFLECT(Skills::Npc::Abilities::CastNpcAbilityData, Skills::Npc::Abilities::NpcAbilityData)
    FIELD(_animation)
    FIELD(_target)
    FIELD(_skillVisual)
END
REFLECT(Skills::Npc::Abilities::NpcCast, Skills::Abilities::CastAbility)
END
REFLECT(Skills::Npc::Abilities::GenericNpcAttack, Skills::Abilities::AttackAbility)
END
REFLECT(Skills::Npc::Abilities::GenericHealData, Skills::Npc::Abilities::CastNpcAbilityData)
    FIELD(_healSource)
END
REFLECT(Skills::Npc::Abilities::GenericHealOverTimeData, Skills::Npc::Abilities::CastNpcAbilityData)
    FIELD(_statusEffectId)
    FIELD(_turns)
    FIELD(_healSource)
END
REFLECT(Skills::Npc::Abilities::GenericDamageOverTimeAbilityData, Skills::Npc::Abilities::CastNpcAbilityData)
    FIELD(_statusEffectId)
    FIELD(_turns)
    FIELD(_damageSource)
    FIELD(_damageType)
END
REFLECT(Skills::Npc::Abilities::GenericCharacterStatModificationStatusEffectAbilityData, Skills::Npc::Abilities::CastNpcAbilityData)
    FIELD(_statusEffectId)
    FIELD(_statusEffectType)
    FIELD(_turns)
    FIELD(_characterStatModifications)
END
REFLECT(Skills::Npc::Abilities::GenericWeaponDamageModificationData, Skills::Npc::Abilities::CastNpcAbilityData)
    FIELD(_statusEffectId)
    FIELD(_turns)
    FIELD(_modificationType)
    FIELD(_modificationValue)
END
REFLECT(Skills::Npc::Abilities::DeathAbilityData, Skills::Npc::Abilities::CastNpcAbilityData)
    FIELD(_turns)
END
REFLECT(Skills::Npc::Abilities::DisarmNpcAbilityData, Skills::Npc::Abilities::CastNpcAbilityData)
    FIELD(_turns)
END
REFLECT(Skills::Npc::Abilities::TrapAbilityData, Skills::Npc::Abilities::CastNpcAbilityData)
    FIELD(_turns)
    FIELD(_castSkillVisual)
    FIELD(_detonationSkillVisual)
    FIELD(_damageSource)
    FIELD(_damageType)
    FIELD(_castSound)
    FIELD(_detonationSound)
END
REFLECT(Skills::Npc::Abilities::GenericAttackData, Skills::Npc::Abilities::NpcAbilityData)
    FIELD(_animation)
    FIELD(_damageType)
    FIELD(_damageSource)
    FIELD(_buildup)
    FIELD(_buildUpAmount)
    FIELD(_buildUpEffectValue)
END
