/*
 * Turns collecting a chest into a healing drink. On start it hooks HealAction into the chest's
 * collect action, and HealAction takes its strength from the permanent upgrades.
 */
#include "game/dungeons/DungeonHealthFountainHelper.h"

#include "engine/object/Reflect.h"
#include "game/character/Player.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/items/KnownItems.h"
#include "game/util/FloatExtensions.h"
#include "game/world/objects/Chest.h"

REFLECT(World::Dungeons::DungeonHealthFountainHelper, Engine::Component)
    FIELD(_healthFountainChest)
END

namespace World::Dungeons {

void DungeonHealthFountainHelper::OnStarted() {
    Component::OnStarted();
    // An assigned chest has precedence over the one on the same object.
    if (!_healthFountainChest) _healthFountainChest = Owner().Get<::World::Chest>();
    if (_healthFountainChest) _healthFountainChest->onCollectAction = {this, &DungeonHealthFountainHelper::HealAction};
}

void DungeonHealthFountainHelper::HealAction() {
    const auto player = ::Character::Player::Current();
    const auto dungeons = DungeonManager::Instance;
    if (!dungeons) return;
    const float share = dungeons->GetUpgradeValue(DungeonPermanentUpgrade::BloodFountainHeal);
    // The upgrade value is a share of full health, not of what is missing: 0.3 with a maximum of
    // 200 heals 60.
    player->Heal(::Util::ExtensionMethods::FloatExtensions::RoundToInt(share * static_cast<float>(player->MaxHealth())), false, true);
    if (dungeons->GetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::BloodFountainPotion) > 0)
        Reward::OfItem(KnownItems::HealthPotion).GiveReward(player);
}

}
