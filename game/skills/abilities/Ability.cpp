/*
 * Holds what abilities have in common: the price, the conditions of use, the numbers in their
 * texts, the copy made for each use, and the sounds. A use begins with GenerateAbilityData, which
 * settles source, target and price; GetInstance then clones the ability and gives the clone that
 * data. An instance data override can be laid only over such a clone, so it has to come after
 * GetInstance. The sounds are played from the data of the use and not from the state of the fight,
 * so they follow the source and target that were settled at the start.
 */
#include "game/skills/abilities/Ability.h"

#include "engine/object/Pooled.h"
#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"
#include "game/battles/AttackAnimationSettings.h"
#include "game/battles/BattleController.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/character/CharacterSoundType.h"
#include "game/character/CharacterStat.h"
#include "game/character/GenderedCharacterSounds.h"
#include "game/character/Player.h"
#include "game/character/PuppetTransform.h"
#include "game/core/HelperMethods.h"
#include "game/skills/SkillRepository.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"

REFLECT_ENUM(Skills::Abilities::AbilityType, None, Melee, Ranged, Attack, Heal, Buff, Debuff)

REFLECT(Skills::Abilities::AbilityAudio)
    FIELD(Time)
    FIELD(IsCharacterAudio)
    FIELD(SoundEvent)
    FIELD(UseTargetPosition)
    FIELD(CharacterSoundType)
    FIELD(PlayOnTarget)
    FIELD(PuppetPosition)
END

REFLECT(Skills::Abilities::AbilityInstanceDataOverride, Engine::SharedObject)
END

REFLECT(Skills::Abilities::Ability, Skills::Skill)
    FIELD(_abilityType)
    FIELD(_focusCost)
    FIELD(_useAttackPosition)
    FIELD(_abilityAudio)
    FIELD(_localizedBattleDescription)
END

namespace Skills::Abilities {

using Who = Engine::Ref<::Character::Character>;

AbilityAudio::AbilityAudio() : PuppetPosition(::Character::PuppetTransform::Center) {}

bool Ability::HasAllFlags(::Skills::Abilities::AbilityType flags) const { return ::Skills::Abilities::HasAllFlags(_abilityType, flags); }

// --- whether and at what price ---

int Ability::GetFocusCost(Who character) const {
    return ::Util::Formulas::GetAbilityFocusCost(SkillID(), SkillCategory(), _focusCost, character);
}

bool Ability::CanAffordAbility(Who source, int focusCost) const {
    // Reserved focus counts as spent: with 50 focus and 20 reserved, a cost of 30 passes and 31
    // does not. A negative cost asks for the ability's own price, while 0 is taken as given and
    // means free.
    return source->Focus() - source->ReservedFocus() >= (focusCost < 0 ? GetFocusCost(source) : focusCost);
}

bool Ability::CanUseAbility(Who source, int focusCost) const {
    // Both flags of a pair must be present: being rooted stops what is Melee and Attack together,
    // but not something that is Melee alone. Silence works in the same way on Ranged and Attack.
    return CanAffordAbility(source, focusCost) && !(HasAllFlags(MeleeAttack) && source->IsRooted()) &&
        !(HasAllFlags(RangedAttack) && source->IsSilenced());
}

std::string Ability::GetBattleDescription(Who character, int level) const { return GetDescription(character, level); }

std::string Ability::DescribePassive(const Who& character, ::Skills::SkillID passive) {
    const int level = character->GetSkillLevel(passive);
    if (level == 0) return "";
    const auto skill = SkillRepository::GetInstance()->GetSkill(passive);
    return ::Battles::StatusEffects::AbilityStatusEffects::PassiveLine(passive, skill->GetDescription(character, level));
}

std::string Ability::DescribeDamage(const Who& character, std::pair<int, int> range, ::DamageType damageType) {
    const auto fight = ::Battles::BattleController::Instance;
    // Outside a fight, or without an opponent, the range is shown as it came in, before armor and
    // resistances.
    if (const Who opponent = fight ? fight->GetOpponentTo(character) : Who())
        range = ::Util::Formulas::GetDamageRangeWithArmorAndResistances(character, opponent, range, damageType, false, true, true);
    return ::Util::HelperMethods::GetRangeString(range);
}

// --- a use ---

Engine::Shared<AbilityData> Ability::GenerateAbilityData(Who source) const {
    const auto fight = ::Battles::BattleController::Instance;
    const auto data = Engine::MakeShared<AbilityData>();
    data->SkillID = SkillID();
    data->Source = source;
    data->Target = fight ? fight->GetOpponentTo(source) : Who();
    // The price is settled here, with the character taken into account, and travels with the data
    // from now on.
    data->FocusCost = GetFocusCost(source);
    return data;
}

Engine::Shared<Ability> Ability::GetInstance(Engine::Shared<AbilityData> data) const {
    // Cloned through its reflected type, because this method knows it only as an Ability while the
    // copy must keep the fields of the derived kind.
    const auto copy = Engine::SharedCast<Ability>(Engine::Shared<Engine::SharedObject>(Engine::Type::Of(*this).CloneShared(*this)));
    // The clone may come from another instance, so the state that belongs to one use is set anew.
    // SetInstanceData comes last because it is virtual: an overriding version finds the copy
    // already marked as an instance.
    copy->_isInstance = true;
    copy->_isSpellEcho = false;
    copy->_instanceData = nullptr;
    copy->SetInstanceData(std::move(data));
    return copy;
}

void Ability::SetInstanceData(Engine::Shared<AbilityData> data) {
    _instanceData = std::move(data);
    // From here on FocusCost() of the copy gives the price of this use. Null data leaves the old
    // cost standing.
    if (_instanceData) _focusCost = _instanceData->FocusCost;
}

void Ability::ApplyInstanceDataOverride(const Engine::Shared<AbilityInstanceDataOverride>& dataOverride) {
    // The original is shared by all who use the ability, so writing to it would change the numbers
    // for each of them.
    if (!_isInstance) throw Engine::InvalidOperationError("Can not apply Instance Data Overrides on the original Ability.");
    if (!dataOverride || dataOverride->ValidSkill() != SkillID()) return;
    const Engine::Type& type = Engine::Type::Of(*this);
    // Fields are paired by name, so _turns of the override replaces _turns of the ability. Each
    // field registered for the override needs a namesake of the same type in the ability, as the
    // result of FindField is used at once. The casts to void pointers yield the start of the
    // complete object, from which the field addresses are reckoned.
    for (const Engine::Field* own : Engine::Type::Of(*dataOverride).Fields())
        own->Value->Assign(
            type.FindField(own->Name)->Address(dynamic_cast<void*>(this)), own->AddressIn(dynamic_cast<const void*>(dataOverride.Get())));
}

void Ability::SetNature(::Skills::Abilities::AbilityType type, std::vector<AbilityAudio> audio) {
    _abilityType = type;
    _abilityAudio = std::move(audio);
}

float Ability::GetAttackPositionOffset(std::optional<bool> isFlipped) const {
    const auto fight = ::Battles::BattleController::Instance;
    const auto settings = fight ? fight->AttackAnimationSettings() : Engine::Asset<::Battles::AttackAnimationSettings>();
    // Without a fight or its settings the offset is 0.
    return settings ? settings->GetOffset(GetAttackAnimation(isFlipped)) : 0;
}

// --- its sounds ---

static void Play(const AbilityAudio& audio, const AbilityData& data) {
    if (!audio.IsCharacterAudio) {
        // UseTargetPosition chooses the place of a plain sound, PlayOnTarget further down chooses
        // whose voice is heard; neither flag affects the other kind. An empty place or sound skips
        // this entry only, and the rest are still played.
        const Who place = audio.UseTargetPosition ? data.Target : data.Source;
        if (!audio.SoundEvent || !place) return;
        Engine::Sound::PlayAt(audio.SoundEvent, place->GetTransform(audio.PuppetPosition), {}, audio.Time);
        return;
    }
    const Who speaker = audio.PlayOnTarget ? data.Target : data.Source;
    if (!speaker || !speaker->CharacterSounds()) return;
    const Engine::PooledList<Engine::Asset<Engine::SoundEvent>> sounds;
    // The sounds depend on the speaker's gender and the sound type, and are gathered in a borrowed
    // list before they are played together.
    speaker->CharacterSounds()->GetSoundEvent(speaker->Gender, audio.CharacterSoundType, *sounds);
    Engine::Sound::PlayAll(*sounds, speaker->GetTransform(audio.PuppetPosition));
}

void Ability::PlayAbilityAudio(const AbilityData& data) const {
    for (const AbilityAudio& audio : _abilityAudio) Play(audio, data);
    for (const AbilityAudio& audio : data.AdditionalAudio) Play(audio, data);
}

}
