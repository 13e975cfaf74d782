// Bats that bite at each of the enemy's turns.
#include "engine/object/Reflect.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/abilities/CastAbility.h"
#include "game/skills/abilities/SpellDamage.h"
#include "game/skills/passives/NumberPassives.h"

namespace Skills::Abilities::Magical {

using ::Battles::StatusEffects::AbilityStatusEffects::BatSwarmStatusEffect;
using Passives::PassiveBonus;

struct BatSwarmInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::BatSwarm; }
    float _weaponDamageModifierPerTurn = 0.5f;
    int _turns = 6;
};

// Deals no damage by itself: the cast only leaves a status effect on the target, or lengthens one
// that is there. It has no movement of its own, and waits half a second before the visual and
// again at the end unless the data say otherwise.
class BatSwarmAbility : public CastAbility {
public:
    BatSwarmAbility() : CastAbility(0.5f, 0.5f) { _attackAnimation = ::Battles::AttackAnimation::None; }
    float GetWeaponDamageModifierPerTurn(const Who& character) const {
        return _weaponDamageModifierPerTurn + PassiveBonus(character, ::Skills::SkillID::ViciousSwarm);
    }
    int GetTotalTurns(const Who& character) const {
        // The bonus is a fraction cut down to whole turns, so 1.9 adds one turn, not two.
        return _turns + static_cast<int>(PassiveBonus(character, ::Skills::SkillID::PersistentSwarm));
    }
    std::string GetDescription(Who character, int) const override {
        const int turns = GetTotalTurns(character);
        // Shows the sum over all turns, in percent: 0.5 a turn for 6 turns gives 300.
        return Description().Get(GetWeaponDamageModifierPerTurn(character) * static_cast<float>(turns) * 100,
            DamageTypeExtensions::GetLocalizedName(::DamageType::Dark), turns);
    }
    std::string GetBattleDescription(Who character, int) const override {
        const int turns = GetTotalTurns(character);
        // Again the whole swarm and not one bite, so the range is worked out with the modifier of
        // all turns together.
        const float modifier = GetWeaponDamageModifierPerTurn(character) * static_cast<float>(turns);
        const auto range = GetSpellDamageRange(character, character->GetHandHeld(HeldInHand::Right).Get(), modifier, ::DamageType::Dark);
        return BattleDescription().Get(
            DescribeDamage(character, range, ::DamageType::Dark), DamageTypeExtensions::GetLocalizedName(::DamageType::Dark), turns);
    }

protected:
    void Affect(const Who& source, const Who& target) override {
        constexpr std::size_t MostSwarms = 3;
        const auto swarms = target->GetStatusEffects<BatSwarmStatusEffect>();
        // A fourth swarm is never added. The one with the fewest turns left gets the new turns on
        // top: with 2, 4 and 5 left and 6 to add, the 2 becomes 8. Only its turns change. The list
        // cannot be empty here, so min_element has something to point at.
        if (swarms.size() >= MostSwarms) {
            const auto shortest = *std::ranges::min_element(swarms, {}, [](const auto& swarm) { return swarm->TurnsLeft(); });
            return shortest->SetTurnsLeft(shortest->TurnsLeft() + GetTotalTurns(source));
        }
        // Turns and modifier are worked out from the source's passives now, at the cast, and
        // handed over as plain numbers.
        target->AddStatusEffect(Engine::MakeShared<BatSwarmStatusEffect>(source, target, GetTotalTurns(source),
            source->GetHandHeld(HeldInHand::Right), GetWeaponDamageModifierPerTurn(source), _skillVisual));
    }

private:
    float _weaponDamageModifierPerTurn = 0.5f;
    int _turns = 6;

    REFLECTED
};

}

REFLECT(Skills::Abilities::Magical::BatSwarmAbility, Skills::Abilities::CastAbility)
    FIELD(_weaponDamageModifierPerTurn)
    FIELD(_turns)
END
REFLECT(Skills::Abilities::Magical::BatSwarmInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_weaponDamageModifierPerTurn)
    FIELD(_turns)
END
