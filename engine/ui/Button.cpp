#include "engine/ui/Button.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::Button, Engine::Selectable)
    FIELD(Clicked)
    OPERATION(Click)
END

namespace Engine {

void Button::Click() {
    if (CanBeUsed()) Clicked.Invoke();
}

void Button::OnPointerClick(const PointerEvent&) { Click(); }

}
