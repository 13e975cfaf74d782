#pragma once
#include "engine/object/Enum.h"
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"
#include "game/character/Character.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/signals/Subscriber.h"
#include "game/skills/Skill.h"

namespace Battles::StatusEffects {

struct SkillEffectTraits {
    StatusEffectType Type = StatusEffectType::Positive;
    bool IsRemovable = true;
    bool OutlivesBattle = false, OutlivesDeath = false;
};

// The ability or passive that an effect is named after.
Engine::Asset<::Skills::Skill> SkillOf(StatusEffectId id);

// What an ability leaves on somebody, or by which a passive works. Name and picture are the skill's of the same name. Derived effects begin
// to hear in Listen; all of it ends with them. One that changes stats derives from SkillEffect<StatusEffectId::Snowball,
// CharacterStatStatusEffect>.
template <StatusEffectId TheId, class Base = StatusEffect>
class SkillEffect : public Base, public ::Core::Signals::Subscriber {
public:
    static constexpr StatusEffects::StatusEffectId Id = TheId;
    using Who = Engine::Ref<::Character::Character>;

    StatusEffects::StatusEffectId StatusEffectId() const override { return Id; }
    StatusEffects::StatusEffectType StatusEffectType() const override { return _traits.Type; }
    Engine::Asset<Engine::Sprite> StatusEffectIcon() const override {
        const auto skill = SkillOf(Id);
        return skill ? skill->Icon() : Engine::Asset<Engine::Sprite>();
    }
    std::string StatusEffectName() const override { return StatusEffectIdExtensions::GetLocalizedName(Id); }
    // What the skill tells its holder, unless the effect has a text of its own.
    std::string StatusEffectDescription() const override { return SkillText(); }
    bool IsRemovable() const override { return _traits.IsRemovable; }
    bool DoNotCleanUpAtEndOfBattle() const override { return _traits.OutlivesBattle; }
    bool DoNotCleanUpAtDeath() const override { return _traits.OutlivesDeath; }

protected:
    SkillEffect(Who source, Who target, SkillEffectTraits traits = {}, int turns = -1)
        requires std::same_as<Base, StatusEffect>
        : Base(source, target, turns), _traits(traits) {}
    SkillEffect(
        Who source, Who target, CharacterStatStatusEffect::Modifications modifications, SkillEffectTraits traits = {}, int turns = -1)
        requires std::same_as<Base, CharacterStatStatusEffect>
        : Base(source, target, Id, traits.Type, std::move(modifications), turns), _traits(traits) {}

    virtual void Listen() {}
    void SetupInternal() override {
        Base::SetupInternal();
        Listen();
    }
    void CleanUpInternal() override {
        EndSubscriptions();
        Base::CleanUpInternal();
    }
    int Level() const {
        const auto skill = SkillOf(Id);
        return skill ? this->StatusEffectTarget()->GetSkillLevel(skill->SkillID()) : 0;
    }
    std::string SkillText() const {
        const auto skill = SkillOf(Id);
        return skill ? skill->GetDescription(this->StatusEffectTarget(), Level()) : "";
    }
    template <class... Numbers>
    static std::string Text(const Numbers&... numbers) {
        return ::Localization::LocalizationHelper::GetLocalizedString("StatusEffects/Description/" + Engine::EnumName(Id), numbers...);
    }

private:
    SkillEffectTraits _traits;
};

// Its changes grow while it lasts, each up to the same limit.
template <StatusEffectId TheId>
class GrowingStatEffect : public SkillEffect<TheId, CharacterStatStatusEffect> {
public:
    using SkillEffect<TheId, CharacterStatStatusEffect>::SkillEffect;

    std::optional<::Character::CharacterStatModification> GetCharacterStatModification(::Character::CharacterStat stat) const override {
        auto change = CharacterStatStatusEffect::GetCharacterStatModification(stat);
        const float factor = Factor();
        if (!change || factor <= 0) return std::nullopt;
        change->Value = std::min(change->Value * factor, Most);
        return change;
    }

protected:
    // By now so many times what it began with; 0: nothing at all.
    virtual float Factor() const { return static_cast<float>(this->Level()); }
    void Grow() {
        ++Steps;
        this->UpdateStats();
    }
    float CurrentPercent(::Character::CharacterStat stat) const {
        const auto change = GetCharacterStatModification(stat);
        return change ? change->Value * 100 : 0;
    }

    int Steps = 1;
    float Most = std::numeric_limits<float>::max();
};

// The effect that he has already lasts so many turns longer, or at least so long from now on. False: he has none.
bool Prolong(const Engine::Ref<::Character::Character>& character, StatusEffectId id, int turns);
bool KeepFor(const Engine::Ref<::Character::Character>& character, StatusEffectId id, int turns);

// With the number that he really gained; false when his focus was full.
bool RegainFocus(const Engine::Ref<::Character::Character>& character, int amount);

// Changes of damage, all by the same share.
CharacterStatStatusEffect::Modifications PhysicalDamage(float share);
CharacterStatStatusEffect::Modifications MagicalDamage(float share);
CharacterStatStatusEffect::Modifications AllDamage(float share);

}
