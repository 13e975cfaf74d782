#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "engine/scene/SceneLoader.h"
#include "game/character/LookDirection.h"
#include "game/core/InputBlocking.h"

#include <string>
#include <vector>

class PersistentItem;
class SaveDataDTO;
struct DungeonSaveData;
struct ItemFilter;
namespace Character {
class Player;
}
namespace Engine {
class SoundEvent;
}
namespace UI {
enum class CompareItemPopupEntryAction;
}
namespace World {
enum class ChestType;
enum class RewardType;
}
namespace World::LootBags {
struct LootBagContent;
}

namespace World::Dungeons {

class Dungeon;
class DungeonBiome;
class DungeonEnemyPool;
class DungeonManagerData;
enum class DungeonClearRewardType;
enum class DungeonEnemyType;
enum class DungeonModifier;
enum class DungeonRoomType;
struct DungeonDepthEnemyResourceDropData;
enum class DungeonPermanentUpgrade;
struct DungeonRunData;

// Leads a dungeon run from depth to depth. Each depth is a room, a scene of its own beside the world; there a second character, the
// dungeon player, stands in for the player of the world, who waits until the run ends or pauses.
//
// What the save holds is always a run together with the player who belongs to it: while a room is loaded or left, only the manager
// itself writes them. However a way in or out ends, picture, sound and input come back.
class DungeonManager : public Engine::Component {
public:
    static Engine::Ref<DungeonManager> Instance;

    // --- the run ---
    Engine::Ref<Dungeon> CurrentDungeon;            // the room that is loaded; none in the world
    Engine::Shared<DungeonRunData> CurrentRunData;  // none without a run; a paused one waits in the world
    static bool IsInDungeon();
    static bool IsInSafeRoom();
    static bool HasOngoingDungeonRun();
    static bool IsLoadingOrUnloadingDungeon();
    // He is below or on his way, or will be as soon as the game has opened: what is laid beside him in the world lies there without him.
    static bool IsPlayerAway();
    int CurrentDungeonDepth() const;  // -1 without a run
    void SetCurrentDungeonDepth(int depth);
    // What a draw of the run begins with: the same for the same run, depth and purpose.
    int GetSeedForDepth(int depth, int offset) const;

    // Goes on with the run under way, or begins one.
    void EnterDungeon();
    // Loads the room of this depth, or the scene given, and goes on with the run there.
    void LoadDungeon(int depth, const std::string& scene = "");
    // The door at the end of a room: not before enough enemies are dead, and not past an unopened reward without a question.
    void TryMoveToNextDungeon();
    void MoveToNextDungeon();
    void ConfirmLeaveDungeon();
    void LeaveDungeon();
    // The run waits until the player comes back.
    void PauseDungeon();
    // Where the dungeon player is kept while there is no room.
    Engine::Ref<Engine::Object> StagingPosition() const { return _stagingPosition; }
    // How near an enemy of a room lets him come.
    float FightTriggerRadius() const { return _fightTriggerRadius; }

    // --- what waits at a depth (DungeonDepths.cpp); enemies and chests are counted within their room ---
    DungeonRoomType GetRoomTypeForDungeonDepth(int depth) const;
    std::string RandomizeDungeonSceneForDungeonDepth(int depth) const;  // empty: there is none
    Engine::Asset<DungeonBiome> GetDungeonBiomeForDungeonDepth(int depth, const std::string& scene) const;
    Engine::Asset<Engine::SoundEvent> GetMusicForDepth(int depth) const;
    Engine::Asset<DungeonEnemyPool> GetEnemyPoolForDungeonDepth(int depth) const;
    float GetHealthScaleForDungeonDepth(int depth, int enemyIndex) const;
    float GetDamageScaleForDungeonDepth(int depth, int enemyIndex) const;
    int GetEnemyXpDropForDungeonDepth(int depth, DungeonEnemyType enemyType, int enemyIndex) const;
    int GetEnemyGoldDropForDungeonDepth(int depth, DungeonEnemyType enemyType, int enemyIndex) const;
    int GetEnemyShardDropForDungeonDepth(int depth, DungeonEnemyType enemyType, int enemyIndex) const;
    int GetEnemyBloodstoneDropForDungeonDepth(int depth, DungeonEnemyType enemyType, int enemyIndex) const;
    std::pair<::World::RewardType, int> GetChestRewardForDungeonDepth(
        int depth, ChestType chestType, int currentTotalChests, int currentChestsOfType, int chestIndex) const;
    DungeonClearRewardType GetDungeonClearRewardTypeForDungeonDepth(int depth) const;
    // Clearing such a depth brings a set chest nearer.
    bool IsSetChestValidDungeonClearRewardTypeForDungeonDepth(int depth) const;
    ItemFilter GetItemFilterForDungeonRollLoot(int depth, int rollIndex) const;
    ItemFilter GetItemFilterForSetChestSetItem(int depth, int rollIndex) const;
    ItemFilter GetItemFilterForSetChestTalisman(int depth, int rollIndex) const;
    int GetEssenceReward(int depth) const;
    // Three different ones, or none.
    std::vector<Engine::Shared<PersistentItem>> GetStartingWeapons() const;

    // --- rewards and the save (DungeonRewards.cpp) ---
    void OpenRoomClearReward(DungeonClearRewardType type);
    // A fight of the run begins or ends: the file remembers it, and whoever leaves the game meanwhile.
    static void MarkInBattle(bool isInBattle);
    // Three to choose from, or none.
    std::vector<Engine::Shared<PersistentItem>> GetWeaponChestItems(int depth) const;
    // What was bought in a shop on this depth of the run.
    static std::vector<int> GetBoughtItems(const std::string& shop);

    // --- settings and upgrades (DungeonUpgrades.cpp) ---
    // The level of a difficulty setting in the run; 0 outside one.
    static int GetModifierLevel(DungeonModifier modifier);
    float GetRewardBonusFromModifiers() const;
    int GetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade upgrade) const;
    void SetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade upgrade, int level);
    bool HasAnyPermanentUpgradesThatRequireDungeonStatusEffect() const;
    // What an upgrade does at the level that was bought.
    float GetUpgradeValue(DungeonPermanentUpgrade upgrade) const;

    Engine::Asset<DungeonManagerData> _dungeonData;

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnDestroyed() override;

private:
    static constexpr int MusicPriority = 333;

    // --- the way in and out (DungeonTravel.cpp) ---
    bool CanTravel() const;  // not while he is on his way, nor in a fight
    void BeginTravel();
    void EndTravel();
    Engine::Routine LoadDungeonRoutine(std::string scene);
    Engine::Routine EnterRoom(std::string scene);
    Engine::Routine LoadRoom(std::string scene);
    Engine::Routine BecomeDungeonPlayer();
    Engine::Routine UnloadRoom();
    Engine::Routine LeaveDungeonRoutine(bool isPause);
    Engine::Routine ReturnToWorld(bool isPause);
    void ShowWorldPlayer();
    Engine::Routine ShowInMenus(Engine::Ref<::Character::Player> player);
    void SetCurrentPlayer(Engine::Ref<::Character::Player> player);
    void PlayMusic(const Engine::Asset<Engine::SoundEvent>& music);
    bool NeedsStartingWeapon() const;
    void OfferStartingWeapons();
    void StartingWeaponChosen(::UI::CompareItemPopupEntryAction action, Engine::Shared<PersistentItem> item);

    void SaveData(Engine::Shared<SaveDataDTO> save);
    void LoadSaveData(Engine::Shared<SaveDataDTO> save);
    void WriteRun(bool withPlayer);
    void SaveNow();
    ::World::LootBags::LootBagContent CollectRewards(float& eventBonus, std::string& eventName) const;
    // Paid, counted and forgotten at once, whatever comes after it.
    static void PayOut(::World::LootBags::LootBagContent rewards);
    void EndRun();
    void UpdateDungeonRecord();
    Engine::Routine ForceOpenLootBoxes();
    const DungeonManagerData& Data() const;
    int QuitPenalty() const;
    int GetEnemyDrop(
        const std::vector<DungeonDepthEnemyResourceDropData>& rows, int depth, DungeonEnemyType enemyType, int seedOffset) const;

    Engine::Ref<Engine::Object> _stagingPosition, _dungeonExitPosition;
    ::Character::LookDirection _dungeonExitLookDirection{};
    float _fightTriggerRadius = 5;

    Engine::Shared<DungeonSaveData> _dungeonSaveData;
    Engine::SceneHandle _room;
    Engine::Asset<Engine::SoundEvent> _music;
    bool _isLoadingOrLeavingDungeon = false, _isSavingItself = false;
    bool _isNewRun = false;  // nobody has gone down for it yet
    ::Util::InputBlocking::Scope _worldInput;

    REFLECTED
};

}
