#pragma once
#include "engine/object/Shared.h"
#include "engine/routine/Tween.h"
#include "game/character/Character.h"
#include "game/character/CharacterAppearanceData.h"

#include <vector>

class PersistentItem;
class Redeem;
class SaveDataDTO;

namespace Character {

enum class LookDirection;

// The character that the player controls, with all that belongs to him.
class Player : public Character {
public:
    std::vector<Engine::Shared<PersistentItem>> Inventory;
    std::vector<Engine::Shared<PersistentItem>> Storage;
    // Item ids in the order of their discovery.
    std::vector<int> DiscoveredSetItems;
    // Over the character's whole life.
    int TotalShardsSpent = 0, TotalBloodstonesSpent = 0, TotalEssenceSpent = 0;

    // What a new character looks like when nobody chose.
    ::Character::CharacterAppearanceData _defaultCharacterAppearance;

    // Level-up choices and skill points that wait for the player.
    int UnspentLevelUpImprovements = 0;
    int AvailableSkillPoints = 0;
    int GetAvailableSkillPoints() const { return AvailableSkillPoints; }

    // Caves and the like have no map.
    bool IsInNoMapArea = false;
    bool IsRestingAtShrine() const { return _isRestingAtShrine; }
    void SetIsRestingAtShrine(bool isResting);
    // Through a dark screen. An end to wait for.
    Engine::Sequence TeleportTo(Engine::Vector3 position, bool makeCameraFollowPlayer, LookDirection lookDirection);
    // What a redeemed code grants, and what to tell the player about it.
    std::string GrantRewards(const Redeem& redeem);

    bool HasItemInInventory(int itemId) const;
    bool HasItemInStorage(int itemId) const;

    // The one of the world, or the one of the dungeons while he is there; none outside the world.
    static Engine::Ref<Player> Current();

protected:
    void OnCreated() override;
    void OnDestroyed() override;
    // Between him and the character's one save document.
    virtual void LoadSaveData(Engine::Shared<SaveDataDTO> save);
    virtual void SaveData(Engine::Shared<SaveDataDTO> save);

private:
    std::string GrantCurrency(CharacterStat stat, const char* currency, int amount);

    bool _isRestingAtShrine = false;

    REFLECTED
};

}
