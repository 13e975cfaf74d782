/*
 * Hangs its object higher up in the hierarchy when it starts.
 */
#include "game/presentation/rig/MoveOutsideOnStart.h"

#include "engine/object/Reflect.h"

REFLECT(MoveOutsideOnStart, Engine::Component)
    FIELD(jumpOutLevels)
END

void MoveOutsideOnStart::OnStarted() {
    Component::OnStarted();
    auto parent = Owner().Parent();
    // With 1 it climbs once, to the grandparent; past the top, parent ends as null.
    for (int level = 0; parent && level < jumpOutLevels; ++level) parent = parent->Parent();
    Owner().SetParent(parent);
}
