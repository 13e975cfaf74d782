#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Ref.h"
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"

#include <vector>

namespace Character {
class Character;
}
namespace Skills {
enum class SkillID;
}

namespace Skills::Npc {

class ConditionalNpcAbility;

struct NpcPassiveSkill {
    ::Skills::SkillID SkillID;
    int Level = 1;

    // A designer's mistake: only an INpcPassive works for enemies.
    void CheckSkill();
};

// What somebody of the world can do in a fight: passives, two blows that he always has, and what he adds to a combo.
class NpcSkillSet : public Engine::SharedObject {
public:
    NpcSkillSet();

    std::vector<NpcPassiveSkill> PassiveSkills;
    Engine::Shared<ConditionalNpcAbility> DefaultAbilityMain, DefaultAbilitySecondary;
    std::vector<Engine::Shared<ConditionalNpcAbility>> ComboAbilities;

    // With choices of its own, which count their uses.
    Engine::Shared<NpcSkillSet> Clone() const;
    // They are his from now on, and unused.
    void Setup(Engine::Ref<::Character::Character> owner) const;

    REFLECTED
};

// A designer's skill set, for many.
class NpcSkillSetScriptableObject : public Engine::AssetObject {
public:
    Engine::Shared<NpcSkillSet> GetSkillSetCopy() const { return _npcSkillSet ? _npcSkillSet->Clone() : nullptr; }

private:
    Engine::Shared<NpcSkillSet> _npcSkillSet;

    REFLECTED
};

}
