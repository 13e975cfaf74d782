/*
 * Registers the answer component for reflection, with no fields of its own.
 */
#include "game/dialogue/OptionView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::OptionView, Engine::Component)
END
