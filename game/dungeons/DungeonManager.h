#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

#include <string>
#include <vector>

namespace World::Dungeons {

class Dungeon;
enum class DungeonModifier;
struct DungeonRunData;

// Leads a dungeon run from depth to depth.
class DungeonManager : public Engine::Component {
public:
    static Engine::Ref<DungeonManager> Instance;

    Engine::Ref<Dungeon> CurrentDungeon;            // none in the world
    Engine::Shared<DungeonRunData> CurrentRunData;  // none without a run; a paused one waits in the world

    // Loads the room of this depth, or the scene given, and goes on with the run there.
    void LoadDungeon(int depth, const std::string& scene = "");

    // A dungeon room is loaded.
    static bool IsInDungeon();
    static bool IsInSafeRoom();
    static bool IsLoadingOrUnloadingDungeon();
    // The level of a difficulty setting in the run; 0 outside one.
    static int GetModifierLevel(DungeonModifier modifier);
    // What was bought in a shop on this depth of the run.
    static std::vector<int> GetBoughtItems(const std::string& shop);

    static void Init() { Instance = nullptr; }

    REFLECTED
};

}
