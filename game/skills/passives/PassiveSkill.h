#pragma once
#include "engine/text/SmartText.h"
#include "game/core/signals/Subscriber.h"
#include "game/skills/Skill.h"

#include <vector>

namespace Skills::Passives {

// A skill that works by itself. Most are only numbers: the rule that they change asks for them (PassiveBonus in NumberPassives.h), or they
// change stats (CharacterStatPassiveSkill). The others need an instance, a copy for each character who has the skill, which listens to the
// game while he has it and does its work there:
//
//     class StunFinisher : public InstancePassive { ... };         // AnswerPassives.cpp
class PassiveSkill : public Skill, public Core::Signals::Subscriber {
public:
    // What its text tells, from {0} on.
    std::string GetDescription(Engine::Ref<::Character::Character> character, int level) const override;

    virtual bool NeedsInstance() const { return false; }
    Engine::Shared<PassiveSkill> GetInstance(Engine::Ref<::Character::Character> character) const;
    virtual void InitInstance(Engine::Ref<::Character::Character> character) { _instanceCharacter = character; }
    virtual void CleanUpInstance() { EndSubscriptions(); }
    // He has instances of those among his skills that need one, in this order, and of no others.
    static void SetInstances(Engine::Ref<::Character::Character> character, const std::vector<::Skills::SkillID>& skills);
    // None on the template.
    const Engine::Ref<::Character::Character>& InstanceCharacter() const { return _instanceCharacter; }

protected:
    using Who = Engine::Ref<::Character::Character>;
    using Numbers = std::vector<Engine::SmartArgument>;

    virtual Numbers Tells(int /*level*/) const { return {}; }
    static float Percent(float perLevel, int level = 1) { return perLevel * static_cast<float>(level) * 100; }
    // The instance's own level, asked anew at each use.
    int Level() const;

private:
    Who _instanceCharacter;

    REFLECTED
};

// Brought by gear: the player finds it among his effects.
template <class Passive = PassiveSkill>
class ItemPassive : public Passive {
public:
    bool ShowInEffects() const override { return true; }
};

// Those that enemies may have, too.
class INpcPassive {
public:
    virtual ~INpcPassive() = default;
};

}
