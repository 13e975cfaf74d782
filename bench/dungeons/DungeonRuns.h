#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Ref.h"
#include "engine/object/Shared.h"

#include <map>
#include <string>
#include <vector>

class PersistentItem;
enum class Rarity;
namespace Character {
class DungeonPlayer;
class Enemy;
}
namespace Engine {
class Template;
}
namespace World::Dungeons {
class Dungeon;
enum class DungeonModifier;
enum class DungeonPermanentUpgrade;
enum class DungeonRoomType;
}

// Plays whole dungeon runs over the game's tables and items, without rooms and pictures, and tells depth by depth how they went: whoever
// changes a number sees what it does. Fights are exchanges of blows. He who plays drinks below a third of his health, wears what has
// the higher gear score, and takes the first card of three. The same options always give the same text.
//
// It needs a world with the services hub, a DungeonManager and a BattleController.
class DungeonRuns {
public:
    struct Options {
        int Runs = 10'000, FirstSeed = 1;
        std::map<World::Dungeons::DungeonPermanentUpgrade, int> Upgrades;
        std::map<World::Dungeons::DungeonModifier, int> Modifiers;
        std::vector<int> Sets;  // item ids that he wears on the way down
    };
    explicit DungeonRuns(Options options);
    ~DungeonRuns();

    void Play();
    std::string Report() const;
    // The share of runs that get as far as this depth.
    float ShareThatReaches(int depth) const;
    int MedianDepth() const;
    float MinutesToMedianDepth() const;  // until he dies there
    float MeanEssence() const;           // that a run pays

private:
    // Sums over all runs that came here.
    struct Depth {
        int Reached = 0, Ended = 0, Fights = 0;
        double Level = 0, GearScore = 0, Minutes = 0, MinutesAtEnd = 0, Gold = 0, Essence = 0, Potions = 0, Turns = 0, Cost = 0;
    };

    void PlayRun(int seed);
    bool PlayRoom();  // false: he died there
    bool Survives(const Engine::Ref<::Character::Enemy>& enemy);
    void OpenChests(World::Dungeons::DungeonRoomType kind);
    void OpenReward();
    void Trade(World::Dungeons::DungeonRoomType kind);
    void Rest();
    void Take(const std::vector<Engine::Shared<PersistentItem>>& offer);
    void Wear(const Engine::Shared<PersistentItem>& item);
    void Learn(int experience);
    void FindGold(int amount);
    void Heal(float share);
    Engine::Ref<::Character::Enemy> Enemy(const Engine::Asset<Engine::Template>& kind);

    const Options _options;
    Engine::Ref<World::Dungeons::Dungeon> _room;
    Engine::Ref<::Character::DungeonPlayer> _diver;
    std::map<std::string, Engine::Ref<::Character::Enemy>> _enemies;  // one of each kind, who comes again and again

    int _health = 0, _potions = 0;
    double _seconds = 0;

    std::vector<Depth> _depths;  // the first one is depth 1
    std::map<Rarity, int> _offered, _taken;
    int _compromises = 0, _setChests = 0;
    double _totalEssence = 0;
};
