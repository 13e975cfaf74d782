/*
 * Opens the shrine menu by activating the object that owns it, so services, UI manager and menu
 * must exist by then.
 */
#include "game/world/scripting/OpenShrineMenuAction.h"

#include "engine/object/Reflect.h"
#include "game/core/Services.h"
#include "game/economy/ShrineMenu.h"
#include "game/presentation/UIManager.h"

REFLECT(World::Actions::OpenShrineMenuAction, World::Actions::CustomAction)
END

namespace World::Actions {

void OpenShrineMenuAction::InvokeInternal() { ::Services::Instance->UIManager()->ShrineMenu->Owner().SetActive(true); }

}
