#pragma once
#include "engine/object/Shared.h"
#include "engine/routine/Tween.h"
#include "game/character/Character.h"
#include "game/character/CharacterAppearanceData.h"

#include <vector>

class PersistentItem;
class Redeem;

namespace Character {

enum class CharacterLevelUpImprovement;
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

    // Enemies leave him alone, and he takes his time.
    bool IsInSafeArea = false;
    // Caves and the like have no map.
    bool IsInNoMapArea = false;
    bool IsRestingAtShrine() const { return _isRestingAtShrine; }
    void SetIsRestingAtShrine(bool isResting);
    // How often he chose each at a level-up.
    std::map<CharacterLevelUpImprovement, int> LevelUpImprovements;
    int GetLevelUpImprovementsCountForType(CharacterLevelUpImprovement type) const;
    // How much faster than usual he walks.
    float GetMovementSpeedMultiplier() const;
    // Lies where a tap sends him; may be missing.
    Engine::Ref<Engine::Object> PathingMarker() const { return _pathingMarker; }
    // He never becomes scenery.
    void SetRigidbodyType(Engine::BodyKind type) override;
    Engine::Shared<PersistentItem> GetHandHeld(::HeldInHand hand, bool ignoreEnabledState = false) const override;
    float GetFistDamage() const override { return 2; }
    // Through a dark screen. An end to wait for.
    Engine::Sequence TeleportTo(Engine::Vector3 position, bool makeCameraFollowPlayer, LookDirection lookDirection);
    // What a redeemed code grants, and what to tell the player about it.
    std::string GrantRewards(const Redeem& redeem);

    bool HasItemInInventory(int itemId) const;
    bool HasItemInStorage(int itemId) const;

    // The one of the world, or the one of the dungeons while he is there; none outside the world.
    static Engine::Ref<Player> Current();

protected:
    void SetupStates() override;
    void LoadSaveData(Engine::Shared<SaveDataDTO> save) override;
    void SaveData(Engine::Shared<SaveDataDTO> save) override;
    // What he is, gives him nothing; his lineage does.
    void AddCharacterArchetypeModifiers(CharacterStat, std::vector<CharacterStatModification>&) const override {}

private:
    std::string GrantCurrency(CharacterStat stat, const char* currency, int amount);

    Engine::Ref<Engine::Object> _pathingMarker;
    bool _isRestingAtShrine = false;

    REFLECTED
};

}
