// What enemies look at before they choose.
#include "engine/object/Reflect.h"
#include "game/battles/StatusEffectId.h"
#include "game/character/Character.h"
#include "game/character/CharacterStat.h"
#include "game/items/HeldInHand.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/npc/BattleCondition.h"
#include "game/skills/npc/BattleConditionTarget.h"
#include "game/util/FloatExtensions.h"
#include "game/util/ValueComparison.h"

namespace Skills::Npc::Conditions {

using ::Battles::StatusEffects::StatusEffectId;
using ::Util::ExtensionMethods::FloatExtensions::Share;
using ::Util::ValueComparison;
namespace Comparisons = ::Util::ValueComparisonExtensions;
using Who = BattleCondition::Who;

// Chooses the character to look at and leaves the question itself to Holds. Evaluate is final, so
// the kinds below can't get round the choice.
class TargetCondition : public BattleCondition {
public:
    bool Evaluate(const Who& self, const Who& opponent) const final {
        // Any value other than Opponent means the asker himself.
        return Holds(_target == BattleConditionTarget::Opponent ? opponent : self);
    }

protected:
    // The argument is just a starting value; _target is a reflected field.
    explicit TargetCondition(BattleConditionTarget target = BattleConditionTarget::Self) : _target(target) {}
    virtual bool Holds(const Who& character) const = 0;

private:
    BattleConditionTarget _target;

    REFLECTED
};

// A number, or in percent of what it can be.
class ValueCondition : public TargetCondition {
protected:
    // In percentage mode the value is turned into a share of Most and multiplied by 100 before it
    // is compared: 30 out of 120 is compared as 25. Otherwise the bare number is compared and Most
    // isn't asked.
    bool Holds(const Who& character) const final {
        const float value = Value(character);
        return Comparisons::Evaluate(_comparison, _isPercentage ? Share(value, Most(character)) * 100 : value, _condition);
    }
    virtual float Value(const Who& character) const = 0;
    virtual float Most(const Who& character) const = 0;

private:
    ValueComparison _comparison{};
    // Its unit follows _isPercentage: a quarter is written as 25 with the flag set, not as 0.25.
    float _condition = 0;
    bool _isPercentage = false;

    REFLECTED
};

// Supplies the two numbers alone; choosing the character, the percentage and the comparison are
// inherited.
class HealthCondition : public ValueCondition {
    float Value(const Who& character) const override { return static_cast<float>(character->Health()); }
    float Most(const Who& character) const override { return static_cast<float>(character->MaxHealth()); }

    REFLECTED
};

// Works like HealthCondition, on focus.
class FocusCondition : public ValueCondition {
    float Value(const Who& character) const override { return static_cast<float>(character->Focus()); }
    float Most(const Who& character) const override { return static_cast<float>(character->MaxFocus()); }

    REFLECTED
};

// Buildup is kept as a character stat, a different one being looked up through the mechanic type.
// Most is the threshold of that type, so a percentage tells how near the character is to it.
class BuildupCondition : public ValueCondition {
    float Value(const Who& character) const override {
        return character->GetCharacterStat(HandHeldMechanicTypeExtensions::GetCharacterStat(_buildupType));
    }
    // The threshold is looked up by type alone, whoever the character is.
    float Most(const Who&) const override { return HandHeldMechanicTypeExtensions::GetThreshold(_buildupType); }

    HandHeldMechanicType _buildupType{};

    REFLECTED
};

// Compares the number of effects with the given id. Having none counts as 0, so a condition such
// as "fewer than 2" also holds for somebody without the effect.
class StatusEffectCountCondition : public TargetCondition {
    bool Holds(const Who& character) const override {
        return Comparisons::Evaluate(_comparison, character->GetStatusEffectCount(_statusEffectId), _condition);
    }

    StatusEffectId _statusEffectId{};
    int _condition = 0;
    ValueComparison _comparison{};

    REFLECTED
};

// A shorter form of StatusEffectCountCondition for the plain question whether there is at least
// one.
class HasStatusEffectCondition : public TargetCondition {
    bool Holds(const Who& character) const override { return character->GetStatusEffectCount(_statusEffectId) > 0; }

    StatusEffectId _statusEffectId{};

    REFLECTED
};

// The exact opposite of HasStatusEffectCondition for the same id and target.
class HasNoStatusEffectCondition : public TargetCondition {
    bool Holds(const Who& character) const override { return character->GetStatusEffectCount(_statusEffectId) == 0; }

    StatusEffectId _statusEffectId{};

    REFLECTED
};

// Whatever GetHandHeld returns for the hand counts; its kind isn't looked at.
class HasWeaponInHandCondition : public TargetCondition {
    bool Holds(const Who& character) const override { return static_cast<bool>(character->GetHandHeld(_hand)); }

    HeldInHand _hand{};

    REFLECTED
};

// The exact opposite of HasWeaponInHandCondition, and it must ask GetHandHeld in the same way to
// remain so.
class HandIsEmptyCondition : public TargetCondition {
    bool Holds(const Who& character) const override { return !character->GetHandHeld(_hand); }

    HeldInHand _hand{};

    REFLECTED
};

// Unlike the other kinds here it starts out looking at the opponent, because its constructor
// replaces the base's default of Self.
class HasSkillCondition : public TargetCondition {
public:
    HasSkillCondition() : TargetCondition(BattleConditionTarget::Opponent) {}

private:
    // A level of 0 means that he doesn't have the skill; how high the level is makes no
    // difference.
    bool Holds(const Who& character) const override { return character->GetSkillLevel(_skillId) > 0; }

    ::Skills::SkillID _skillId{};

    REFLECTED
};

}

// Each entry names its parent and its own fields. HealthCondition and FocusCondition therefore
// list none: what they use is registered with ValueCondition and TargetCondition. A new field
// needs its line here as well as its declaration.
REFLECT(Skills::Npc::Conditions::BattleCondition, Engine::SharedObject)
END
REFLECT(Skills::Npc::Conditions::TargetCondition, Skills::Npc::Conditions::BattleCondition)
    FIELD(_target)
END
REFLECT(Skills::Npc::Conditions::ValueCondition, Skills::Npc::Conditions::TargetCondition)
    FIELD(_comparison)
    FIELD(_condition)
    FIELD(_isPercentage)
END
REFLECT(Skills::Npc::Conditions::HealthCondition, Skills::Npc::Conditions::ValueCondition)
END
REFLECT(Skills::Npc::Conditions::FocusCondition, Skills::Npc::Conditions::ValueCondition)
END
REFLECT(Skills::Npc::Conditions::BuildupCondition, Skills::Npc::Conditions::ValueCondition)
    FIELD(_buildupType)
END
REFLECT(Skills::Npc::Conditions::StatusEffectCountCondition, Skills::Npc::Conditions::TargetCondition)
    FIELD(_statusEffectId)
    FIELD(_condition)
    FIELD(_comparison)
END
REFLECT(Skills::Npc::Conditions::HasStatusEffectCondition, Skills::Npc::Conditions::TargetCondition)
    FIELD(_statusEffectId)
END
REFLECT(Skills::Npc::Conditions::HasNoStatusEffectCondition, Skills::Npc::Conditions::TargetCondition)
    FIELD(_statusEffectId)
END
REFLECT(Skills::Npc::Conditions::HasWeaponInHandCondition, Skills::Npc::Conditions::TargetCondition)
    FIELD(_hand)
END
REFLECT(Skills::Npc::Conditions::HandIsEmptyCondition, Skills::Npc::Conditions::TargetCondition)
    FIELD(_hand)
END
REFLECT(Skills::Npc::Conditions::HasSkillCondition, Skills::Npc::Conditions::TargetCondition)
    FIELD(_skillId)
END
