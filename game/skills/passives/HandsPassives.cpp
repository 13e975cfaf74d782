// Passives that ask what somebody holds. Their effects last in and out of fights.
#include "engine/object/Reflect.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/character/CharacterStat.h"
#include "game/character/ModificationType.h"
#include "game/character/PuppetTransform.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/passives/InstancePassive.h"

using namespace ::Util::ExtensionMethods::FloatExtensions;

namespace Battles::StatusEffects::PassiveSkillStatusEffects {

using ::Character::CharacterStat, ::Character::ModificationType;
using Who = Engine::Ref<::Character::Character>;
// The hands alone decide how long these effects stay, not a fight's end or a death. HandsPassive
// takes them back with ForceRemoveStatusEffect, once the hands no longer suit or the instance is
// cleaned up.
static constexpr SkillEffectTraits Stance{.IsRemovable = false, .OutlivesBattle = true, .OutlivesDeath = true};

class DoubleDownStatusEffect : public GrowingStatEffect<StatusEffectId::DoubleDown> {
public:
    DoubleDownStatusEffect(Who source, Who target, float share) : GrowingStatEffect(source, target, PhysicalDamage(share), Stance) {}
    std::string StatusEffectDescription() const override { return SkillText(); }
};

class DualMasteryStatusEffect : public GrowingStatEffect<StatusEffectId::DualMastery> {
public:
    DualMasteryStatusEffect(Who source, Who target, const Modifications& changes) : GrowingStatEffect(source, target, changes, Stance) {}
    std::string StatusEffectDescription() const override { return SkillText(); }
};

class ShieldstrongStatusEffect : public GrowingStatEffect<StatusEffectId::Shieldstrong> {
public:
    ShieldstrongStatusEffect(Who source, Who target, const Modifications& changes) : GrowingStatEffect(source, target, changes, Stance) {}
    std::string StatusEffectDescription() const override { return SkillText(); }

protected:
    // Counts the shields anew on each call: level 3 gives 3 with one shield and 6 with two. Going
    // from one shield to two adds no second effect, because Give refuses a duplicate, so the new
    // count relies on HandsPassive calling UpdateStats after every change of hands.
    float Factor() const override {
        int shields = 0;
        for (const auto hand : {HeldInHand::Left, HeldInHand::Right})
            shields += ::Skills::Passives::TypeInHand(StatusEffectTarget(), hand) == HandHeldType::Shield;
        return static_cast<float>(Level() * shields);
    }
};

class DuelistStatusEffect : public SkillEffect<StatusEffectId::Duelist, CharacterStatStatusEffect> {
public:
    DuelistStatusEffect(Who source, Who target, float bonus)
        : SkillEffect(source, target, {{CharacterStat::CritDamage, ModificationType::Percentage, bonus}}, Stance) {}
    std::string StatusEffectDescription() const override { return CharacterStatStatusEffect::StatusEffectDescription(); }
};

class FencerStatusEffect : public SkillEffect<StatusEffectId::Fencer, CharacterStatStatusEffect> {
public:
    FencerStatusEffect(Who source, Who target, float bonus)
        : SkillEffect(source, target, {{CharacterStat::DodgeChance, ModificationType::Percentage, bonus}}, Stance) {}
    std::string StatusEffectDescription() const override { return CharacterStatStatusEffect::StatusEffectDescription(); }
};

// The blow itself asks for it.
class RageStatusEffect : public SkillEffect<StatusEffectId::Rage> {
public:
    // Needs nothing beyond source and target, so HandsPassive's own GiveEffect can build it and
    // the passive needs no override. BareKnucklesStatusEffect works the same way.
    RageStatusEffect(Who source, Who target) : SkillEffect(source, target, Stance) {}
};

class BareKnucklesStatusEffect : public SkillEffect<StatusEffectId::BareKnuckles> {
public:
    BareKnucklesStatusEffect(Who source, Who target) : SkillEffect(source, target, Stance) {}
};

// At the end of each of his turns.
class HpRegenStatusEffect : public SkillEffect<StatusEffectId::HpRegen> {
public:
    HpRegenStatusEffect(Who source, Who target, float share) : SkillEffect(source, target, Stance), _share(share) {}

protected:
    // Level and maximum health are read at each tick, so changes to either count from the next
    // one. A share of 0.05 at level 2 with 150 maximum health gives 0.05 * 300 = 15. The pause
    // follows only a real gain, so a tick that heals nothing doesn't hold up the fight.
    Engine::Routine TickTurnsInternal() override {
        const float amount = _share * static_cast<float>(Level() * StatusEffectTarget()->MaxHealth());
        if (StatusEffectTarget()->Heal(RoundToInt(amount), false, true) > 0) co_await Engine::Seconds(0.5f);
    }

private:
    float _share;
};

class FpRegenStatusEffect : public SkillEffect<StatusEffectId::FpRegen> {
public:
    FpRegenStatusEffect(Who source, Who target, float share) : SkillEffect(source, target, Stance), _share(share) {}

protected:
    // The same sum on maximum focus, and again the half second passes only if RegainFocus reports
    // success.
    Engine::Routine TickTurnsInternal() override {
        const float amount = _share * static_cast<float>(Level() * StatusEffectTarget()->MaxFocus());
        if (RegainFocus(StatusEffectTarget(), RoundToInt(amount))) co_await Engine::Seconds(0.5f);
    }

private:
    float _share;
};

}

namespace Skills::Passives::Physical {

using namespace ::Battles::StatusEffects;
using namespace ::Battles::StatusEffects::PassiveSkillStatusEffects;

static bool HasNoMechanic(HandHeldType type) { return HandHeldTypeExtensions::GetMechanicType(type) == HandHeldMechanicType::None; }

// Two weapons without a mechanic.
class DoubleDown : public HandsPassive<DoubleDownStatusEffect> {
protected:
    Numbers Tells(int level) const override { return {Percent(_extraPhysicalDamagePercentPerPoint, level)}; }
    // Empty hands are ruled out by name, so the mechanic is asked only of things really held. Two
    // of the same type are fine here, unlike in DualMastery.
    bool Suits(HandHeldType left, HandHeldType right) const override {
        return left != HandHeldType::None && right != HandHeldType::None && HasNoMechanic(left) && HasNoMechanic(right);
    }
    // The effect's constructor wants a share, so this override is needed: HandsPassive's own
    // version does nothing for an effect that can't be built from source and target alone.
    void GiveEffect() const override { Give<DoubleDownStatusEffect>(Holder(), _extraPhysicalDamagePercentPerPoint); }

private:
    float _extraPhysicalDamagePercentPerPoint = 0.05f;

    REFLECTED
};

// Two weapons that differ.
class DualMastery : public HandsPassive<DualMasteryStatusEffect> {
protected:
    Numbers Tells(int level) const override {
        // front() on an empty list is undefined, hence the check. Only the first change is told,
        // though the effect receives them all.
        return {Percent(_characterStatModifications.empty() ? 0 : _characterStatModifications.front().Value, level)};
    }
    // A rapier beside another weapon type suits; two rapiers don't, and neither does a rapier with
    // a shield or an empty hand.
    bool Suits(HandHeldType left, HandHeldType right) const override {
        const auto isWeapon = [](HandHeldType type) { return type != HandHeldType::None && type != HandHeldType::Shield; };
        return left != right && isWeapon(left) && isWeapon(right);
    }
    void GiveEffect() const override { Give<DualMasteryStatusEffect>(Holder(), _characterStatModifications); }

private:
    CharacterStatStatusEffect::Modifications _characterStatModifications = PhysicalDamage(0.05f);

    REFLECTED
};

}

namespace Skills::Passives::Defensive {

using namespace ::Battles::StatusEffects::PassiveSkillStatusEffects;

// For each shield.
class Shieldstrong : public HandsPassive<ShieldstrongStatusEffect> {
protected:
    // Both ways out return two entries, a number and a stat's name, so the text gets the same
    // count even without any changes.
    Numbers Tells(int level) const override {
        if (_characterStatModifications.empty()) return {0, ""};
        const auto& first = _characterStatModifications.front();
        return {Percent(first.Value, level), ::Character::CharacterStatExtensions::GetLocalizedName(first.CharacterStat)};
    }
    // One shield is enough to have the effect; how many there are matters only in
    // ShieldstrongStatusEffect::Factor.
    bool Suits(HandHeldType left, HandHeldType right) const override {
        return left == HandHeldType::Shield || right == HandHeldType::Shield;
    }
    void GiveEffect() const override { Give<ShieldstrongStatusEffect>(Holder(), _characterStatModifications); }

private:
    std::vector<::Character::CharacterStatModification> _characterStatModifications;

    REFLECTED
};

// Blows without a weapon heal.
class BareKnuckles : public HandsPassive<BareKnucklesStatusEffect> {
protected:
    Numbers Tells(int level) const override { return {Percent(_healPercentPerPoint, level)}; }
    // One free hand is enough, even if the other holds a weapon. Whether a blow was really struck
    // without one is settled for each blow in OnCharacterTookDamage.
    bool Suits(HandHeldType left, HandHeldType right) const override { return left == HandHeldType::None || right == HandHeldType::None; }
    void Listen() override {
        // Without the base call the effect would never be given, and the handler below, which asks
        // for it, would always return early.
        HandsPassive::Listen();
        On<Core::Signals::OnCharacterTookDamage, &BareKnuckles::OnCharacterTookDamage>();
    }

private:
    void OnCharacterTookDamage(::Character::Damage damage) {
        const auto& attack = damage.AttackResult;
        // Only the holder's own melee blows against somebody else count. A bite carries no weapon
        // either, so it has to be excluded by its skill. The last test ties the healing to the
        // hands, since this subscription stays while they don't suit.
        if (damage.Source != Holder() || damage.Target == Holder() || !IsMeleeAttack(attack) || attack.weapon ||
            attack.skillId == SkillID::Bite || Holder()->GetStatusEffectCount(BareKnucklesStatusEffect::Id) == 0)
            return;
        // A share of maximum health, whatever the damage was: level 3 with 200 gives 0.005 * 600 =
        // 3. At level 1 with 80 it is 0.4, which rounds to no healing and shows no number.
        GainHealth(_healPercentPerPoint * static_cast<float>(Holder()->MaxHealth() * Level()));
    }

    float _healPercentPerPoint = 0.005f;

    REFLECTED
};

}

namespace Skills::Passives::Tactical {

using namespace ::Battles::StatusEffects::PassiveSkillStatusEffects;

// A rapier, and nothing else.
class Fencer : public HandsPassive<FencerStatusEffect> {
protected:
    Numbers Tells(int level) const override { return {Percent(_dodgeBonus, level)}; }
    bool Suits(HandHeldType left, HandHeldType right) const override {
        // Sorting both pairs makes the hand irrelevant: rapier and nothing equals nothing and
        // rapier. std::minmax returns references, here to temporaries, so the result must not be
        // kept beyond this expression.
        return std::minmax(left, right) == std::minmax(HandHeldType::None, HandHeldType::Rapier);
    }
    void GiveEffect() const override { Give<FencerStatusEffect>(Holder(), _dodgeBonus); }

private:
    float _dodgeBonus = 0.2f;

    REFLECTED
};

}

namespace Skills::Passives::Items {

using namespace ::Battles::StatusEffects::PassiveSkillStatusEffects;

// One hand is free.
class Duelist : public HandsPassive<DuelistStatusEffect> {
protected:
    Numbers Tells(int level) const override { return {Percent(_critDamagePercentPerPoint, level)}; }
    bool Suits(HandHeldType left, HandHeldType right) const override {
        // Exactly one hand is empty: two full hands fail, and so do two empty ones. What the other
        // hand holds doesn't matter, so a shield passes.
        return (left == HandHeldType::None) != (right == HandHeldType::None);
    }
    void GiveEffect() const override { Give<DuelistStatusEffect>(Holder(), _critDamagePercentPerPoint); }

private:
    // Starts at zero, so the bonus depends on a value being set through its FIELD entry.
    float _critDamagePercentPerPoint = 0;

    REFLECTED
};

// The other hand strikes, too.
class Rage : public HandsPassive<RageStatusEffect>, public INpcPassive {
    // Suits isn't overridden and accepts any hands, so the holder keeps the effect for as long as
    // the instance lives.
    REFLECTED
};

// Asks nothing of the hands and uses HandsPassive only to give the effect at the start and take it
// back at the end. A new level needs no update, because the effect reads it at each tick; the
// share, however, is copied when the effect is made.
class HpRegen : public HandsPassive<HpRegenStatusEffect> {
protected:
    Numbers Tells(int level) const override { return {Percent(_hpRegenPerTurn, level)}; }
    void GiveEffect() const override { Give<HpRegenStatusEffect>(Holder(), _hpRegenPerTurn); }

private:
    float _hpRegenPerTurn = 0.05f;

    REFLECTED
};

class FpRegen : public HandsPassive<FpRegenStatusEffect> {
protected:
    Numbers Tells(int level) const override { return {Percent(_fpRegenPerTurn, level)}; }
    void GiveEffect() const override { Give<FpRegenStatusEffect>(Holder(), _fpRegenPerTurn); }

private:
    float _fpRegenPerTurn = 0.05f;

    REFLECTED
};

}

// PassiveSkill is named as the base although HandsPassive and InstancePassive stand between.
// Neither of them has data members, so no field is passed over.
REFLECT(Skills::Passives::Physical::DoubleDown, Skills::Passives::PassiveSkill)
    FIELD(_extraPhysicalDamagePercentPerPoint)
END
REFLECT(Skills::Passives::Physical::DualMastery, Skills::Passives::PassiveSkill)
    FIELD(_characterStatModifications)
END
REFLECT(Skills::Passives::Defensive::Shieldstrong, Skills::Passives::PassiveSkill)
    FIELD(_characterStatModifications)
END
REFLECT(Skills::Passives::Defensive::BareKnuckles, Skills::Passives::PassiveSkill)
    FIELD(_healPercentPerPoint)
END
REFLECT(Skills::Passives::Tactical::Fencer, Skills::Passives::PassiveSkill)
    FIELD(_dodgeBonus)
END
REFLECT(Skills::Passives::Items::Duelist, Skills::Passives::PassiveSkill)
    FIELD(_critDamagePercentPerPoint)
END
REFLECT(Skills::Passives::Items::Rage, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Items::HpRegen, Skills::Passives::PassiveSkill)
    FIELD(_hpRegenPerTurn)
END
REFLECT(Skills::Passives::Items::FpRegen, Skills::Passives::PassiveSkill)
    FIELD(_fpRegenPerTurn)
END
