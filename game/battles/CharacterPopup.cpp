#include "game/battles/CharacterPopup.h"

#include "engine/object/Reflect.h"

REFLECT(Battles::UI::CharacterPopup, Engine::Component)
END
