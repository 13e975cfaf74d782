#pragma once
#include "tests/fixture/GameTest.h"

// A test inside the game: start-up hooks have run, the whole-run objects exist, and StartWorld opens a small world scene with the
// services hub and the player.
class WorldTest : public GameTest {
protected:
    explicit WorldTest(Engine::Display display = Engine::Display::None);
    // As the title screen does: the chosen slot is loaded, or gets a new character. More objects, and those of them that are views
    // of the interface, come in the form of a scene file.
    void StartWorld(int slot = 1, const std::string& moreObjects = {}, const std::string& views = {});
    // The same with the whole interface as designers made it; `manager`: fields of its UIManager.
    void StartWorldWithInterface(const std::string& moreObjects = {}, const std::string& manager = {}, int slot = 1);
    // The world as players get it, with a newcomer, or with whom the slot holds.
    void EnterWorld();
    // The same, and he has left the bakery's door.
    void EnterSquare();
    // What the player is. The usual one is nobody to look at; "template: characters/Player" has a figure, and can do what takes hands.
    std::string Hero = "tag: Player, Body: {_gravityScale: 0}, Player: ";
    // Frames until the world has started and saving is allowed.
    void SettleWorld() { Frames(140); }
    // With LODESTAR_PAGES=folder tests that walk through pages draw them, and save a picture of each there.
    static bool SavesPictures();
    static void SavePicture(const std::string& name);
    // More objects: all that it takes to go down into the dungeons, and to come back.
    static constexpr const char* WayBelow = R"(
  Diver: {active: false, template: characters/DungeonPlayer}
  Pools: {PoolManager: {_parentlessTransform: Loose}, children: {Loose: }}
  Bags: {LootBagManager: {_lootBagPrefabs: [{Prefab: world/LootBag}]}}
  Dungeons:
    DungeonManager: {_dungeonData: dungeons/tables, _dungeonExitPosition: Gate}
    children:
      Gate: {position: 7 -2}
)";
};
