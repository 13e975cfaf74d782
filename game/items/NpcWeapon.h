#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"

class Item;
class ItemVisuals;
class PersistentItem;

// The weapon of an enemy or villager: a look with a level and damage of its own. Its owned item is made on the fly, of a
// definition that belongs to this weapon alone.
class NpcWeapon {
public:
    int ItemLevel() const { return _itemLevel; }
    void SetItemLevel(int level);
    int UpgradeLevel() const { return _upgradeLevel; }
    void SetUpgradeLevel(int level);
    int WeaponDamage() const { return _weaponDamage; }
    void SetWeaponDamage(int damage);

    // The item that shows these visuals; none without visuals.
    Engine::Shared<::PersistentItem> GetPersistentItem(const Engine::Asset<ItemVisuals>& visuals);
    const Engine::Shared<::PersistentItem>& PersistentItem() const { return _persistentItem; }

private:
    void Update();

    int _itemLevel = 1, _upgradeLevel = 0, _weaponDamage = 0;
    Engine::Shared<::Item> _definition;
    Engine::Shared<::PersistentItem> _persistentItem;

    REFLECTED
};
