/*
 * Runs the actions behind an interaction and finds the text of its label.
 */
#include "game/world/scripting/InteractableAction.h"

#include "engine/object/Reflect.h"
#include "game/core/LocalizationHelper.h"
#include "game/world/scripting/CustomAction.h"

REFLECT(World::InteractableAction, Engine::SharedObject)
    FIELD(_actions)
    FIELD(_label)
END

namespace World {

void InteractableAction::Invoke() {
    // Goes through a copy, so an action may add others meanwhile; those run from the next call on.
    for (const auto& action : std::vector(_actions)) action->Invoke();
}

std::string InteractableAction::GetLocalizedLabel() const {
    using ::Localization::LocalizationHelper;
    // An empty label, one of spaces only and one without a translation all end as "Interact".
    const auto label = _label.find_first_not_of(' ') == _label.npos ? std::nullopt : LocalizationHelper::TryGetLocalizedString(_label);
    return label ? *label : LocalizationHelper::GetLocalizedString("Interact");
}

}
