#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"

namespace Character {
class Character;
}

namespace Skills::Abilities {

// A fighter who was pushed away runs back to his place and faces his enemy again. Held up on the way, he is put there after a while, so
// that no fight waits for ever.
Engine::Routine RunHome(Engine::Ref<::Character::Character> fighter, Engine::Vector3 home, Engine::Vector2 look);

}
