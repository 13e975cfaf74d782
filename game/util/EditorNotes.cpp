/*
 * Makes the note's text known to reflection; no code here reads it.
 */
#include "game/util/EditorNotes.h"

#include "engine/object/Reflect.h"

REFLECT(Util::EditorNotes, Engine::Component)
    FIELD(_notes)
END
