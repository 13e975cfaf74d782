#include "game/economy/CraftingPanel.h"

#include "engine/object/Reflect.h"
#include "game/core/save/SaveManager.h"

REFLECT(UI::Crafting::CraftingPanel, ControllerSupport::PriorityComponent)
END

namespace UI::Crafting {

void CraftingPanel::Open() {
    _isOpen = true;
    UpdateClaim();
}

void CraftingPanel::Close() {
    _isOpen = false;
    UpdateClaim();
}

bool CraftingPanel::IsCraftingUnlocked() {
    bool isUnlocked = false;
    const auto saves = ::Core::SaveManager::Instance;
    return saves && saves->TryGetValue("$craftingUnlocked", isUnlocked) && isUnlocked;
}

}
