#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

#include <string>
#include <vector>

class PersistentItem;

namespace World::Dungeons {

class Dungeon;
enum class DungeonClearRewardType;
enum class DungeonModifier;
enum class DungeonPermanentUpgrade;
struct DungeonRunData;

// To be built: leads a dungeon run from depth to depth.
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

    // --- rewards ---
    void OpenRoomClearReward(DungeonClearRewardType type);
    // Three to choose from, or none.
    std::vector<Engine::Shared<PersistentItem>> GetWeaponChestItems(int depth) const;
    // What was bought in a shop on this depth of the run.
    static std::vector<int> GetBoughtItems(const std::string& shop);

    // --- settings and upgrades ---
    // The level of a difficulty setting in the run; 0 outside one.
    static int GetModifierLevel(DungeonModifier modifier);
    float GetRewardBonusFromModifiers() const;
    int GetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade upgrade) const;
    void SetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade upgrade, int level);
    bool HasAnyPermanentUpgradesThatRequireDungeonStatusEffect() const;

    REFLECTED
};

}
