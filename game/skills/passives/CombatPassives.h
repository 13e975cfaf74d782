/*
 * Keeps the tunable numbers of many passives together with the text that shows them at a given
 * level. Apart from StalwartRevive, which sets up a status effect, the classes apply nothing
 * themselves. PassiveBonus at the end takes a pointer to one of the public members and multiplies
 * it by the character's level in the skill. Shares are stored as fractions, 0.05 for 5 percent,
 * and multiplied by 100 only for the text. Changing a default therefore changes both the bonus and
 * its description.
 */
#pragma once
#include "game/items/DamageType.h"
#include "game/skills/Skill.h"

namespace Battles {
// Declared without its values, which is enough to hold members of this type, as Claws does, and
// spares this header an include.
enum class AttackAnimation;
}

// Passives that are nothing but numbers: the rules of fights multiply them by a character's level in them.
namespace Skills::Passives {

// Its description names one number: so much for all levels together.
class NumberPassive : public Skill {
protected:
    // The number must arrive ready to show: the callers have already multiplied it by the level
    // and, for shares, by 100.
    std::string Describe(float number) const { return Description().Get(number); }
};

namespace Physical {

class HardHitter : public NumberPassive {
public:
    // Whole points, not a share: level 3 gives 6.
    int _extraDamagePerLevel = 2;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        // Goes to Get directly, since Describe would turn the whole number into a float.
        return Description().Get(_extraDamagePerLevel * level);
    }

    REFLECTED
};

// With weapons that have no mechanic.
class Simpleton : public NumberPassive {
public:
    // A fraction despite its name: 0.1 at level 3 is 0.3 and is shown as 30.
    float _extraDamagePercentPerPoint = 0.1f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_extraDamagePercentPerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

// For blows that take all focus.
class Charge : public NumberPassive {
public:
    // The part on top of the normal damage, as a fraction: at level 4 it comes to 0.2, shown as
    // 20.
    float _extraDamageMultiplierPerLevel = 0.05f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_extraDamageMultiplierPerLevel * static_cast<float>(level) * 100);
    }

    REFLECTED
};

// With daggers, axes and katanas.
class Tormentor : public NumberPassive {
public:
    // At level 5 this is 0.15, shown as 15.
    float _extraDamagePercentPerPoint = 0.03f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_extraDamagePercentPerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

class RendMastery : public NumberPassive {
public:
    // One hundredth is one percent here: level 5 gives 0.05 and the text says 5.
    float _extraCritChancePercentPerPoint = 0.01f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_extraCritChancePercentPerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

class BleedExpert : public NumberPassive {
public:
    // A fraction for each level: level 2 gives 0.12, shown as 12.
    float _extraBleedDamagePercentPerPoint = 0.06f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_extraBleedDamagePercentPerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

class BleedMastery : public NumberPassive {
public:
    // Added up over the levels: level 3 gives 0.06, shown as 6.
    float _extraBleedCritChancePerPoint = 0.02f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_extraBleedCritChancePerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

class PoisonExpert : public NumberPassive {
public:
    // A little more than BleedExpert has: level 2 gives 0.14, shown as 14.
    float _extraPoisonDamagePercentPerPoint = 0.07f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_extraPoisonDamagePercentPerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

class PoisonMastery : public NumberPassive {
public:
    float _extraPoisonCritChancePerPoint = 0.02f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_extraPoisonCritChancePerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

}

namespace Magical {

// Has no GetDescription of its own, so the one it inherits is used and the reduction isn't filled
// in here.
class SpellFocus : public NumberPassive {
public:
    float _costReductionPerPoint = 0.02f;

    REFLECTED
};

class DenseRays : public NumberPassive {
public:
    // Gain and price are separate numbers that start out equal: multiplied by level 3, each comes
    // to 0.15. Either can be tuned without the other.
    float _extraDamagePercentPerPoint = 0.05f, _extraFocusCostPerPoint = 0.05f;

    REFLECTED
};

class ComboMastery : public NumberPassive {
public:
    // Whole focus points, so the text multiplies by the level but not by 100: level 3 shows 3.
    int _focusRegenPerPoint = 1;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Description().Get(_focusRegenPerPoint * level);
    }

    REFLECTED
};

// For who skips a turn.
class Patience : public NumberPassive {
public:
    int _fpPerPoint = 1;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Description().Get(_fpPerPoint * level);
    }

    REFLECTED
};

// A spell may come twice.
class SpellEcho : public NumberPassive {
public:
    float _percentChancePerPoint = 0.01f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_percentChancePerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

class Hammertime : public NumberPassive {
public:
    // A fraction like the damage shares above: level 5 gives 0.1, shown as 10.
    float _extraStunBuildupPerPoint = 0.02f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_extraStunBuildupPerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

class SeekerOfShards : public NumberPassive {
public:
    float _extraChancePerPoint = 0.05f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_extraChancePerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

class SeekerOfBloodstones : public NumberPassive {
public:
    float _extraChancePerPoint = 0.05f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_extraChancePerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

class SeekerOfItems : public NumberPassive {
public:
    // A fraction for each level: level 2 gives 0.1, shown as 10.
    float _premiumChestChanceIncreasePerPoint = 0.05f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_premiumChestChanceIncreasePerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

}

namespace Defensive {

class RefreshingDodge : public NumberPassive {
public:
    int _fpPerPoint = 1;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Description().Get(_fpPerPoint * level);
    }

    REFLECTED
};

class HealingDodge : public NumberPassive {
public:
    // Half a percent a level: level 4 gives 0.02, shown as 2. Entering 0.5 here would mean 50
    // percent.
    float _healPercentOfMaxHealthPerPoint = 0.005f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_healPercentOfMaxHealthPerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

// Armour for who skips a turn.
class IronWill : public NumberPassive {
public:
    float _armorPercent = 0.05f, _maxArmorPercent = 0.5f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        // Two numbers go in, so Describe with its single one won't do. The limit isn't multiplied
        // by the level: level 3 shows 15 and 50.
        return Description().Get(_armorPercent * static_cast<float>(level) * 100, _maxArmorPercent * 100);
    }

    REFLECTED
};

// Now and then death passes by.
class DodgingDeath : public NumberPassive {
public:
    float _chancePerPoint = 0.01f, _healthPercentToRestore = 0.25f;

    REFLECTED
};

}

namespace Items {

class Symbiosis : public NumberPassive {
public:
    float _extraFocusCostPerPoint = 0.2f;

    REFLECTED
};

// Who was just revived stands firm for a while.
class StalwartRevive : public NumberPassive {
public:
    // SetupStatusEffect multiplies this and the armour share by the level, though their names
    // don't say so; _turns is used as it is.
    int _fpRegen = 5;
    float _extraArmorPercent = 0.25f;
    int _turns = 5;
    // Reads the level itself, so it may be called for a character without the passive and then
    // does nothing.
    void SetupStatusEffect(Engine::Ref<::Character::Character> character) const;

    REFLECTED
};

// Bare hands strike like a part of the weapon in the other one.
class Claws : public NumberPassive {
public:
    Claws();
    float _weaponDamagePercent = 0.5f;
    ::DamageType _damageType = ::DamageType::Slashing;
    ::Battles::AttackAnimation _rightAttackAnimation, _leftAttackAnimation;

    REFLECTED
};

class Focused : public NumberPassive {
public:
    // Five times the share of SpellFocus: level 3 gives 0.3, shown as 30.
    float _costReductionPerPoint = 0.1f;
    std::string GetDescription(Engine::Ref<::Character::Character>, int level) const override {
        return Describe(_costReductionPerPoint * static_cast<float>(level) * 100);
    }

    REFLECTED
};

}

}

// --- what they add up to ---

#include "game/character/Character.h"
#include "game/skills/SkillRepository.h"

namespace Skills::Passives {

// A passive's number times the character's level in it; 0 for nobody.
template <class Passive, class Number>
float PassiveBonus(const Engine::Ref<::Character::Character>& character, SkillID skill, Number Passive::* perLevel) {
    // For a null character the level is 0, and the repository isn't asked at all.
    const int level = character ? character->GetSkillLevel(skill) : 0;
    // Passive has to be the class that belongs to the skill ID, and the skill has to exist, since
    // the result is dereferenced at once. Number is deduced, so int and float members both work:
    // HardHitter's 2 at level 3 gives 6.
    return level > 0 ? static_cast<float>(level) * static_cast<float>((*SkillRepository::GetInstance()->GetSkill<Passive>(skill)).*perLevel)
                     : 0;
}

}
