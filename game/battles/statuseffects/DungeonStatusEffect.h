#pragma once
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"

namespace Battles::StatusEffects {

// What the upgrades of the dungeons make of a player there, as they stand when a run begins.
class DungeonStatusEffect : public CharacterStatStatusEffect {
public:
    DungeonStatusEffect(Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target);
    std::string StatusEffectDescription() const override;
    bool DoNotCleanUpAtEndOfBattle() const override { return true; }
    bool DoNotCleanUpAtDeath() const override { return true; }
};

}
