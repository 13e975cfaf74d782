#pragma once
#include "engine/object/Ref.h"
#include "game/util/AttackResult.h"

namespace Character {

// Health that a character is about to lose, and why.
struct Damage {
    Util::AttackResult AttackResult;  // empty when it comes from no attack
    ::Character::DamageSourceType DamageSourceType = ::Character::DamageSourceType::Unspecified;
    ::DamageType DamageType{};
    int Value = 0;  // a negative one heals
    Engine::Ref<Character> Source, Target;

    Damage(const Util::AttackResult& result, Engine::Ref<Character> source, Engine::Ref<Character> target)
        : AttackResult(result),
          DamageSourceType(result.damageSourceType),
          DamageType(result.damageType),
          Value(result.damage),
          Source(source),
          Target(target) {}
    Damage(::Character::DamageSourceType sourceType, ::DamageType type, int value, Engine::Ref<Character> source,
        Engine::Ref<Character> target)
        : DamageSourceType(sourceType), DamageType(type), Value(value), Source(source), Target(target) {}
};

}
