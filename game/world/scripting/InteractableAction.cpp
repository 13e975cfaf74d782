#include "game/world/scripting/InteractableAction.h"

#include "engine/object/Reflect.h"
#include "game/core/LocalizationHelper.h"
#include "game/world/scripting/CharacterTrigger.h"

REFLECT(World::InteractableAction, Engine::Component)
    FIELD(_label)
    FIELD(_characterTrigger)
END

namespace World {

void InteractableAction::Invoke() { _onInvoked.Invoke(); }

std::string InteractableAction::GetLocalizedLabel() const {
    using ::Localization::LocalizationHelper;
    const auto label = _label.empty() ? std::nullopt : LocalizationHelper::TryGetLocalizedString(_label);
    return label ? *label : LocalizationHelper::GetLocalizedString("Interact");
}

}
