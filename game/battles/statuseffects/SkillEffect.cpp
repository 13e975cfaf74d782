/*
 * Helpers for effects that are tied to skills. They find the skill behind an effect, lengthen an
 * effect that is already running, give back focus and build lists of damage changes.
 */
#include "game/battles/statuseffects/SkillEffect.h"

#include "game/battles/DamageNumbersManager.h"
#include "game/character/CharacterStat.h"
#include "game/character/ModificationType.h"
#include "game/character/PuppetTransform.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"

namespace Battles::StatusEffects {

using ::Character::CharacterStat;
using Modifications = CharacterStatStatusEffect::Modifications;

Engine::Asset<::Skills::Skill> SkillOf(StatusEffectId id) {
    const auto repository = ::Skills::SkillRepository::GetInstance();
    // The two enums are matched by the names of their entries, so renaming one alone cuts the
    // effect off from its skill. It would then have no icon, level 0 and an empty text.
    const auto skill = Engine::EnumTypeOf<::Skills::SkillID>().Parse(Engine::EnumName(id));
    return repository && skill ? repository->GetSkill(static_cast<::Skills::SkillID>(*skill)) : Engine::Asset<::Skills::Skill>();
}

bool Prolong(const Engine::Ref<::Character::Character>& character, StatusEffectId id, int turns) {
    const auto running = character->GetStatusEffect(id);
    // Adds to what is left: 2 turns and 3 more make 5.
    if (running) running->SetTurnsLeft(running->TurnsLeft() + turns);
    return static_cast<bool>(running);
}

bool KeepFor(const Engine::Ref<::Character::Character>& character, StatusEffectId id, int turns) {
    const auto running = character->GetStatusEffect(id);
    // Keeps the longer time and never shortens it: for 3 turns, 2 left become 3, but 5 stay 5.
    if (running) running->SetTurnsLeft(std::max(running->TurnsLeft(), turns));
    return static_cast<bool>(running);
}

bool RegainFocus(const Engine::Ref<::Character::Character>& character, int amount) {
    const int before = character->Focus();
    character->SetCharacterStat(CharacterStat::Focus, static_cast<float>(before + amount));
    // Reads the focus back, since he may gain less than was asked: at 95 of 100, an amount of 10
    // counts as 5.
    const int gain = character->Focus() - before;
    if (gain > 0)
        DamageNumbersManager::DoFocusNumber(
            static_cast<float>(gain), character->GetTransform(::Character::PuppetTransform::Above)->Position());
    return gain > 0;
}

// Gives each listed stat its own percentage entry with the same share.
static Modifications Changes(std::initializer_list<CharacterStat> stats, float share) {
    Modifications changes;
    for (const CharacterStat stat : stats) changes.emplace_back(stat, ::Character::ModificationType::Percentage, share);
    return changes;
}

Modifications PhysicalDamage(float share) {
    return Changes({CharacterStat::SlashingDamage, CharacterStat::PiercingDamage, CharacterStat::BluntDamage}, share);
}

Modifications MagicalDamage(float share) {
    return Changes({CharacterStat::ArcaneDamage, CharacterStat::HolyDamage, CharacterStat::DarkDamage}, share);
}

// Puts the physical changes first and the magical ones after them, six entries in all.
Modifications AllDamage(float share) {
    Modifications changes = PhysicalDamage(share);
    for (const auto& change : MagicalDamage(share)) changes.push_back(change);
    return changes;
}

}
