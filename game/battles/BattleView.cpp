#include "game/battles/BattleView.h"

#include "engine/object/Reflect.h"
#include "game/input/GameInput.h"

REFLECT(Battles::UI::BattleView, ::UI::Views::View)
    FIELD(_playerRegularTurnPanel)
    FIELD(_playerComboTurnPanel)
    FIELD(_autoBattleToggle)
    FIELD(_statusEffectPanel)
    FIELD(_inputPriority)
END

namespace Battles::UI {

void BattleView::OnEnabled() {
    View::OnEnabled();
    ControllerSupport::GameInput::RegisterPriorityController(this);
}

void BattleView::OnDisabled() {
    ControllerSupport::GameInput::UnregisterPriorityController(this);
    View::OnDisabled();
}

}
