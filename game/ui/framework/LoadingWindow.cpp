#include "game/ui/framework/LoadingWindow.h"

#include "engine/object/Reflect.h"
#include "engine/ui/UiText.h"

REFLECT(UI::LoadingWindow, ControllerSupport::PriorityComponent)
    FIELD(_text)
    FIELD(_defaultLocalizedString)
END

namespace UI {

// Dots that aren't there yet are drawn without colour, so that the text keeps its width.
static constexpr const char* Suffixes[] = {".<#00000000>..", "..<#00000000>.", "..."};

void LoadingWindow::OnEnabled() {
    PriorityComponent::OnEnabled();
    StartRoutine(DotRoutine());
}

Engine::Routine LoadingWindow::DotRoutine() {
    std::string usual;
    for (std::size_t frame = 0;; frame = (frame + 1) % std::size(Suffixes)) {
        if (!BaseText && usual.empty()) usual = _defaultLocalizedString.Get();
        _text->SetText((BaseText ? *BaseText : usual) + Suffixes[frame]);
        co_await Engine::Seconds(0.5f);
    }
}

}
