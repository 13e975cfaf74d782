/*
 * Shows by a candle whether one fighter of a duel lives: the flame is on while he has health, the
 * wisp once he has none. It listens to stat changes only while enabled, and sets both objects anew
 * at each change of his health.
 */
#include "game/battles/ArenaCandle.h"

#include "engine/object/Reflect.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/signals/CharacterSignals.h"

REFLECT(Battles::ArenaCandle, Engine::Component)
    FIELD(_isOpponents)
    FIELD(_flame)
    FIELD(_wisp)
END

namespace Battles {

using ::Core::Signals::OnCharacterStatChanged;
using ::Core::Signals::Signals;

void ArenaCandle::OnEnabled() { Signals::Get<OnCharacterStatChanged>().AddListener(Engine::Bind<&ArenaCandle::OnStatChanged>(this)); }

void ArenaCandle::OnDisabled() { Signals::Get<OnCharacterStatChanged>().RemoveListener(Engine::Bind<&ArenaCandle::OnStatChanged>(this)); }

// Some come back from the dead.
void ArenaCandle::OnStatChanged(Engine::Ref<::Character::Character> character, ::Character::CharacterStat stat) {
    const auto duel = BattleController::PVPInstance;
    // Other stats, and changes outside a running duel, leave the candle as it was.
    if (stat != ::Character::CharacterStat::Health || !duel || !duel->IsBattleActive()) return;
    const BattleController::Fighter own = _isOpponents ? duel->Opponent : BattleController::Fighter(duel->Player);
    if (character != own) return;
    _flame->SetActive(own->Health() > 0);
    _wisp->SetActive(own->Health() <= 0);
}

}
