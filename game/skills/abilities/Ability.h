#pragma once
#include "engine/routine/Routine.h"
#include "game/skills/Skill.h"
#include "game/skills/abilities/AbilityAudio.h"
#include "game/skills/abilities/AbilityData.h"
#include "game/skills/abilities/AbilityType.h"
#include "game/util/AttackResult.h"

#include <optional>
#include <vector>

namespace Battles {
enum class AttackAnimation;
}

namespace Skills::Abilities {

// Numbers of an ability that an enemy uses in his own way. Each ability that allows it has a kind of its own, whose fields have the names of
// those that they replace.
struct AbilityInstanceDataOverride : Engine::SharedObject {
    virtual ::Skills::SkillID ValidSkill() const = 0;

    REFLECTED
};

// Something that a fighter can do in a turn. The template is never performed: each use is a copy that knows who does it to whom.
//
//     fight->PerformAbilities({smite->GetInstance(smite->GenerateAbilityData(player))});
class Ability : public Skill {
public:
    ::Skills::Abilities::AbilityType AbilityType() const { return _abilityType; }
    bool HasAllFlags(::Skills::Abilities::AbilityType flags) const;
    // Before what its user's passives make of it.
    int FocusCost() const { return _focusCost; }
    void SetFocusCost(int cost) { _focusCost = cost; }
    // Its user runs up to his target first.
    bool UseAttackPosition() const { return _useAttackPosition; }
    void SetUseAttackPosition(bool uses) { _useAttackPosition = uses; }

    // --- whether and at what price ---
    int GetFocusCost(Engine::Ref<::Character::Character> character) const;
    // Without a cost: its own.
    bool CanAffordAbility(Engine::Ref<::Character::Character> source, int focusCost = -1) const;
    virtual bool CanUseAbility(Engine::Ref<::Character::Character> source, int focusCost = -1) const;
    // In numbers for the present opponent.
    virtual std::string GetBattleDescription(Engine::Ref<::Character::Character> character, int level) const;

    static std::string DescribeDamage(
        const Engine::Ref<::Character::Character>& character, std::pair<int, int> range, ::DamageType damageType);

    // --- a use ---
    virtual Engine::Shared<AbilityData> GenerateAbilityData(Engine::Ref<::Character::Character> source) const;
    Engine::Shared<Ability> GetInstance(Engine::Shared<AbilityData> data) const;
    bool IsInstance() const { return _isInstance; }
    const Engine::Shared<AbilityData>& InstanceData() const { return _instanceData; }
    virtual void SetInstanceData(Engine::Shared<AbilityData> data);
    // One for another ability changes nothing.
    void ApplyInstanceDataOverride(const Engine::Shared<AbilityInstanceDataOverride>& dataOverride);
    // A free repetition.
    bool IsSpellEcho() const { return _isSpellEcho; }
    void SetIsSpellEcho(bool isEcho) { _isSpellEcho = isEcho; }
    // The fight waits for its end.
    virtual Engine::Routine PerformAbilityRoutine() = 0;

    // Mirrored with its user's figure, unless told.
    virtual ::Battles::AttackAnimation GetAttackAnimation(std::optional<bool> isFlipped = {}) const = 0;
    virtual float GetAttackPositionOffset(std::optional<bool> isFlipped = {}) const;

protected:
    Ability() = default;
    explicit Ability(bool useAttackPosition) : _useAttackPosition(useAttackPosition) {}

    // For one that is made without a template.
    void SetNature(::Skills::Abilities::AbilityType type, std::vector<AbilityAudio> audio);
    void PlayAbilityAudio() const { PlayAbilityAudio(*_instanceData); }
    void PlayAbilityAudio(const AbilityData& data) const;
    const Engine::LocalizedString& BattleDescription() const { return _localizedBattleDescription; }
    // What a passive of his adds, for the end of a text; empty when he lacks it.
    static std::string DescribePassive(const Engine::Ref<::Character::Character>& character, ::Skills::SkillID passive);

private:
    ::Skills::Abilities::AbilityType _abilityType{};
    int _focusCost = 0;
    bool _useAttackPosition = true;
    std::vector<AbilityAudio> _abilityAudio;
    Engine::LocalizedString _localizedBattleDescription;

    bool _isSpellEcho = false, _isInstance = false;
    Engine::Shared<AbilityData> _instanceData;

    REFLECTED
};

}
