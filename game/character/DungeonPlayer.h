#pragma once
#include "engine/routine/Task.h"
#include "game/character/Player.h"

struct DungeonSaveData;

namespace Character {

// Stands in for the player during a dungeon run. He takes along his looks and the sets that he wears, begins anew with everything else,
// and his level has no end. Between two runs he owns nothing.
class DungeonPlayer : public Player {
public:
    // For a new run. Both are done when he is dressed.
    Engine::Task<> LoadFromPlayer(Engine::Ref<Player> player);
    // For one that goes on.
    Engine::Task<> LoadFromDungeonSaveData(Engine::Ref<Player> player, Engine::Shared<DungeonSaveData> record);
    void SaveDungeonData(DungeonSaveData& record) const;
    void ResetDungeonPlayer();

    int Level() const override;
    int GetUnlockedConsumableSlots() const override;
    // What he has no room for takes the place of something lesser.
    OwnedItem AddPersistentItemToInventory(const OwnedItem& item, ItemSlotType slot) override;
    // Wardrobes are a thing of the world.
    void TryDiscoverTransmogRelic(const OwnedItem&) override {}

protected:
    // The run has a record of its own.
    void LoadSaveData(Engine::Shared<SaveDataDTO>) override {}
    void SaveData(Engine::Shared<SaveDataDTO>) override {}
    // At the entrance of the room.
    Engine::Vector2 GetPlaceForLostItems() const override;

private:
    void AnnounceLevel(int) override {}  // the run's levels are its own affair
    void SetMoney(int gold, int shards, int bloodstones, int essence);
    void RefreshNumbers();
    Engine::Task<> Dress(CharacterAppearanceData look);
    void MakeRoomIn(ItemSlotType slot);

    REFLECTED
};

}
