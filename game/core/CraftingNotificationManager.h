#pragma once
#include "engine/object/Component.h"
#include "engine/text/Localization.h"

namespace UI::Crafting {
class CraftingEntry;
}

// Tells a player who left the game when his potions and stones are done.
class CraftingNotificationManager : public Engine::Component {
public:
    // Made at first use in each scene.
    static Engine::Ref<CraftingNotificationManager> Instance();

    // Also one that an earlier run of the game had scheduled.
    void CancelCraftingNotification(int slotIndex);

protected:
    void OnCreated() override;
    void OnApplicationPaused(bool paused) override;

private:
    void ScheduleCraftingNotification(const ::UI::Crafting::CraftingEntry& entry);

    static Engine::Ref<CraftingNotificationManager> _instance;

    Engine::LocalizedString _potionCompletionTitleLocalized{"Game", "Notifications/PotionTitle"};
    Engine::LocalizedString _bloodstoneCompletionTitleLocalized{"Game", "Notifications/BloodstoneTitle"};
    Engine::LocalizedString _healthPotionMessageLocalized{"Game", "Notifications/HealthPotion"};
    Engine::LocalizedString _focusPotionMessageLocalized{"Game", "Notifications/FocusPotion"};
    Engine::LocalizedString _bloodstoneMessageLocalized{"Game", "Notifications/Bloodstone"};
    Engine::LocalizedString _multipleItemsMessageLocalized{"Game", "Notifications/SeveralCrafted"};

    REFLECTED
};
