// A ray, and one more for everything that plagues the enemy.
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "game/battles/StatusEffectType.h"
#include "game/character/Character.h"
#include "game/character/statemachine/BattleAttackState.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillVisual.h"
#include "game/skills/abilities/AttackAbility.h"
#include "game/skills/abilities/SpellDamage.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/util/Formulas.h"

namespace Skills::Abilities::Magical {

using Who = Engine::Ref<::Character::Character>;

struct SunlightInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::Sunlight; }
    float _weaponDamageModifier = 0.7f;
    int _maxRays = 5;
};

class SunlightAbility : public AttackAbility {
public:
    // The range of a single ray. Both bonuses are shares of the same base, so they add up instead
    // of compounding: a base of {10, 20} with 0.5 for each becomes {15, 30}, then {20, 40}.
    std::pair<int, int> GetBaseDamageRange(Who character) const override {
        const auto weapon = character->GetHandHeld(HeldInHand::Right);
        const auto base =
            ::Util::Formulas::GetCharacterAttackDamageRangeWithHandHeld(character, weapon.Get(), 0, 0, _weaponDamageModifier, _damageType);
        const float rays = Passives::PassiveBonus(character, ::Skills::SkillID::DenseRays);
        const float control = Passives::PassiveBonus(character, ::Skills::SkillID::PowerfulControl);
        return Raised(Raised(base, base, rays), base, control);
    }
    std::string GetDescription(Who, int) const override {
        // The modifier is a factor but is shown as a percentage, so 0.7 reads as about 70.
        return Description().Get(_weaponDamageModifier * 100, DamageTypeExtensions::GetLocalizedName(_damageType), _maxRays);
    }
    std::string GetBattleDescription(Who character, int) const override {
        return BattleDescription().Get(DescribeDamage(character, GetBaseDamageRange(character), _damageType),
            DamageTypeExtensions::GetLocalizedName(_damageType), _maxRays);
    }
    Engine::Routine PerformAbilityRoutine() override {
        const Who source = InstanceData()->Source, target = InstanceData()->Target;
        // Counted once, before the first ray, so that effects which the rays themselves bring or
        // end don't change the length of the volley.
        const auto plagues = target->GetAllStatusEffectsOfType(::Battles::StatusEffects::StatusEffectType::Negative, false).size();
        PlayAbilityAudio();
        // One ray needs no effect, and _maxRays caps the sum: with a cap of 5, no effects give 1
        // ray, 2 give 3, and 7 give 5.
        for (int ray = 0; ray < std::min(_maxRays, 1 + static_cast<int>(plagues)); ++ray)
            if (source->Health() > 0 && target->Health() > 0)
                co_await Strike(GenerateAttackResultFromInstanceData(), GetAttackAnimation(),
                    {0.2f, [visual = _skillVisual, source, target] { ::Skills::SkillVisual::Show(visual, source, target); }});
    }

private:
    float _weaponDamageModifier = 1;
    int _maxRays = 5;
    Engine::Asset<Engine::Template> _skillVisual;

    REFLECTED
};

}

REFLECT(Skills::Abilities::Magical::SunlightAbility, Skills::Abilities::AttackAbility)
    FIELD(_weaponDamageModifier)
    FIELD(_maxRays)
    FIELD(_skillVisual)
END
REFLECT(Skills::Abilities::Magical::SunlightInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_weaponDamageModifier)
    FIELD(_maxRays)
END
