#include "game/title/FirebaseAuthenticationPopup.h"

#include "engine/object/Reflect.h"

REFLECT(UI::FirebaseAuthenticationPopup, Engine::Component)
END
