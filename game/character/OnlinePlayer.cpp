#include "game/character/OnlinePlayer.h"

#include "engine/object/Reflect.h"
#include "game/backend/OnlineCharacterDTO.h"
#include "game/character/CharacterArchetype.h"

REFLECT(Character::OnlinePlayer, Character::Player)
END

namespace Character {

Engine::Routine OnlinePlayer::LoadFromOnlineCharacterDTO(::Backend::OnlineCharacterDTO) { co_return; }

Engine::Routine OnlinePlayer::ResetOnlinePlayer() { co_return; }

}
