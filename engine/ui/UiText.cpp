#include "engine/ui/UiText.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::UiText, Engine::Graphic)
    FIELD(_text)
END

namespace Engine {

void UiText::SetText(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    MarkLayout();
}

}
