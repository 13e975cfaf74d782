#include "game/economy/CraftingPanel.h"

#include "engine/object/Reflect.h"
#include "game/core/save/SaveManager.h"

REFLECT(UI::Crafting::CraftingPanel, Engine::Component)
END

namespace UI::Crafting {

bool CraftingPanel::IsCraftingUnlocked() {
    bool isUnlocked = false;
    const auto saves = ::Core::SaveManager::Instance;
    return saves && saves->TryGetValue("$craftingUnlocked", isUnlocked) && isUnlocked;
}

}
