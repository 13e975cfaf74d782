#pragma once
#include "game/core/signals/Signals.h"

namespace Battles::StatusEffects {
class IStatusEffect;
}
namespace Character {
class Character;
class Enemy;
enum class CharacterStat;
struct Damage;
}

namespace Core::Signals {

// Damage was applied to a character.
class OnCharacterTookDamage : public ASignal<::Character::Damage> {};
// A character's stat changed.
class OnCharacterStatChanged : public ASignal<Engine::Ref<::Character::Character>, ::Character::CharacterStat> {};
// The number of a character's status effects changed.
class OnStatusEffectCountChanged : public ASignal<Engine::Ref<::Character::Character>> {};
// A character got a status effect or buildup.
class OnStatusEffectAdded : public ASignal<Engine::Shared<::Battles::StatusEffects::IStatusEffect>> {};
// The player now controls the other of his two characters, the one of the world or the one of the dungeons.
class OnCurrentPlayerChanged : public ASignal<> {};
// An enemy's spawn state changed.
class OnEnemySpawnStateChanged : public ASignal<Engine::Ref<::Character::Enemy>> {};
// The world's enemies begin to reset.
class OnEnemiesResetStart : public ASignal<> {};

}
