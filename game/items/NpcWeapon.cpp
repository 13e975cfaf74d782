/*
 * Keeps a level, an upgrade level and a damage, and hands them to an item that is built only once
 * visuals are asked for. The setters store a number and run Update, which writes all three
 * through; without an item they are just kept until one is made.
 */
#include "game/items/NpcWeapon.h"

#include "engine/object/Reflect.h"
#include "game/items/Item.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"

REFLECT(NpcWeapon)
    FIELD(_itemLevel)
    FIELD(_upgradeLevel)
    FIELD(_weaponDamage)
END

void NpcWeapon::Update() {
    if (!_persistentItem) return;
    _definition->ItemLevel = _itemLevel;
    _persistentItem->weaponDamageOverride = _weaponDamage;
    // This call also drops the item's cached bonuses, which may come from the definition just
    // changed.
    _persistentItem->SetItemUpgradeLevel(_upgradeLevel);
}

void NpcWeapon::SetItemLevel(int level) {
    _itemLevel = level;
    Update();
}
void NpcWeapon::SetUpgradeLevel(int level) {
    _upgradeLevel = level;
    Update();
}
void NpcWeapon::SetWeaponDamage(int damage) {
    _weaponDamage = damage;
    Update();
}

Engine::Shared<::PersistentItem> NpcWeapon::GetPersistentItem(const Engine::Asset<ItemVisuals>& visuals) {
    if (!visuals) {
        _persistentItem = nullptr;
        _definition = nullptr;
        return {};
    }
    // Asking again with the same visuals gives the same piece, GUID included.
    if (_persistentItem && _definition->ItemVisuals == visuals) return _persistentItem;
    _definition = Engine::MakeShared<::Item>();
    _definition->ID = -1;
    _definition->Name = _definition->Description = "Npc Generated Item";
    _definition->ItemType = ItemType::Equipment;
    _definition->Rarity = Rarity::None;
    _definition->ItemVisuals = visuals;
    _persistentItem = Engine::MakeShared<::PersistentItem>(Engine::Shared<const ::Item>(_definition));
    Update();
    return _persistentItem;
}
