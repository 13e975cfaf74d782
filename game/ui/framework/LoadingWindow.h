#pragma once
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"
#include "game/input/PriorityComponent.h"

#include <optional>

namespace Engine {
class UiText;
}

namespace UI {

// "Please wait...": a small window with dots that come and go. It takes all input while it is shown.
class LoadingWindow : public ControllerSupport::PriorityComponent {
public:
    std::optional<std::string> BaseText;  // none: the usual text

protected:
    void OnEnabled() override;

private:
    Engine::Routine DotRoutine();

    Engine::Ref<Engine::UiText> _text;
    Engine::LocalizedString _defaultLocalizedString;

    REFLECTED
};

}
