/*
 * Holds the abilities and passives of an enemy and prepares them for one owner. A new set begins
 * with a right-hand and a left-hand blow, which designers' data can replace. A set that several
 * characters share is to be cloned first and then set up, because Setup works on the choices
 * themselves and not on copies of them. Passives are checked against the classes that enemies may
 * have.
 */
#include "game/skills/npc/NpcSkillSet.h"

#include "engine/object/Reflect.h"
#include "game/skills/SkillID.h"
#include "game/skills/npc/ConditionalNpcAbility.h"
#include "game/skills/npc/NpcAbilityData.h"
#include "game/skills/passives/PassiveSkill.h"

#include <utility>

REFLECT(Skills::Npc::NpcPassiveSkill)
    FIELD(SkillID)
    FIELD(Level)
    AFTER_READING(CheckSkill)
END
REFLECT(Skills::Npc::NpcSkillSet, Engine::SharedObject)
    FIELD_AS(PassiveSkills, "_passiveSkills")
    FIELD_AS(DefaultAbilityMain, "_defaultAbilityMain")
    FIELD_AS(DefaultAbilitySecondary, "_defaultAbilitySecondary")
    FIELD_AS(ComboAbilities, "_comboAbilities")
END
REFLECT(Skills::Npc::NpcSkillSetScriptableObject, Engine::AssetObject)
    FIELD(_npcSkillSet)
END

namespace Skills::Npc {

// Most passives ask for what only players have. A passive's class is named as its id.
void NpcPassiveSkill::CheckSkill() {
    // An object of the class is made only to see whether it is an INpcPassive, and is dropped at
    // once. FocusShift, for example, derives from it and Synergy doesn't. An id without a class
    // fails as well, and None takes its place.
    const Engine::Type* type = Engine::Type::FindNamed(Engine::EnumName(SkillID), Engine::Type::Of<::Skills::Passives::PassiveSkill>());
    if (type && std::dynamic_pointer_cast<::Skills::Passives::INpcPassive>(type->CreateShared())) return;
    throw Engine::ArgumentError("enemies can't have the passive " + Engine::EnumName(std::exchange(SkillID, ::Skills::SkillID::None)));
}

// Whoever has no tricks strikes with what he holds, mostly with the right hand.
static Engine::Shared<ConditionalNpcAbility> Blow(HeldInHand hand, int weight) {
    return Engine::MakeShared<ConditionalNpcAbility>(Engine::MakeShared<Abilities::RegularWeaponAttackNpcAbilityData>(hand), weight, 0);
}

NpcSkillSet::NpcSkillSet() : DefaultAbilityMain(Blow(HeldInHand::Right, 25)), DefaultAbilitySecondary(Blow(HeldInHand::Left, 15)) {}

Engine::Shared<NpcSkillSet> NpcSkillSet::Clone() const {
    // The copy constructor copies only the pointers, so until the loops below have run both sets
    // share their choices. Empty choices stay empty.
    const auto copy = Engine::MakeShared<NpcSkillSet>(*this);
    for (auto* choice : {&copy->DefaultAbilityMain, &copy->DefaultAbilitySecondary})
        if (*choice) *choice = (*choice)->Clone();
    for (auto& choice : copy->ComboAbilities)
        if (choice) choice = choice->Clone();
    return copy;
}

void NpcSkillSet::Setup(Engine::Ref<::Character::Character> owner) const {
    // The list holds copies of the two pointers, which is enough here because the choices behind
    // them are changed. Clone has to replace the pointers and so goes through their addresses.
    for (const auto& choice : {DefaultAbilityMain, DefaultAbilitySecondary})
        if (choice) choice->Setup(owner);
    for (const auto& choice : ComboAbilities)
        if (choice) choice->Setup(owner);
}

}
