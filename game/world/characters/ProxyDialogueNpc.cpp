#include "game/world/characters/ProxyDialogueNpc.h"

#include "engine/animate/Animator.h"
#include "engine/object/Reflect.h"

REFLECT(Character::ProxyDialogueNpc, Engine::Component)
    FIELD(_name)
    FIELD(_lookAtTransform)
    FIELD(_animator)
    FIELD(_isImportant)
END
