#pragma once
#include "tests/game/WorldTest.h"

#include "game/items/ItemSlotType.h"
#include "game/world/characters/Enemy.h"

#include <functional>
#include <set>

// Somebody who plays the real world, as long as it takes: he walks its roads, talks, answers, wears what he finds, and leaves fights to
// the game's own auto-battler. What a screen asks of him meanwhile, he does. A test tells him where his way leads:
//
//     Begin();
//     TalkTo("Ludwig");
//     Until("the pipe is wanted", [] { return Quests::IsQuestPartActive(1001, 2); });
//
// Where he can't go on the test fails, and says where he stood and what he saw.
class PlayerByHimself : public WorldTest {
protected:
    explicit PlayerByHimself(Engine::Display display = Engine::Display::None);

    // A new character, in the world for the first time.
    void Begin();
    // Somebody who has come far already, and is well armed.
    void BeginAt(int level);

    // --- time ---
    // Lets the game run until it is so; whatever comes up is answered. Seconds of the game.
    void Until(const std::string& what, const std::function<bool()>& isSo, double seconds = 60);
    void Wait(double seconds);
    // The world is his: nobody talks, fights or shows him anything.
    static bool IsFree();

    // --- ways ---
    static Engine::Vector2 Place();
    // Along the valley's roads, or straight inside a room. Fights on the way are fought, and lost ones don't stop him.
    void GoTo(Engine::Vector2 goal, float near = 0.6f);
    // Through a door, or whatever else the interact button offers at this place.
    void UseAt(Engine::Vector2 place, float near = 0.9f);

    // --- people ---
    // Walks there, talks to the end. Each answer is given once; among several, first those whose text ids are named.
    void TalkTo(const std::string& name, std::vector<std::string> answers = {});
    // Looks for so many of them, the nearest first; a fight that was lost is fought again after a rest.
    void Hunt(Character::NpcID kind, int count = 1);
    // Walks up to this one, until the fight that comes of it is over.
    void Fight(const Engine::Ref<Character::Enemy>& enemy);
    // On whoever is worth it, until he has this level.
    void GrowTo(int level);

    // --- himself ---
    // Something that he carries.
    void Equip(int itemId, ItemSlotType slot);
    void Rest();  // at the village's shrine, and he takes bread along

    bool WaitsToBeShown = false;                    // how he grows, the first time
    std::function<void()> LooksAtQuestion = [] {};  // before he answers

    struct FightNote {
        std::string Opponent;
        int Turns, Level, HealthPercent;  // afterwards
        bool IsWon;
        double Seconds = 0;  // how long it took
    };
    // What there is to tell of his fights, for whoever tunes them.
    const std::vector<FightNote>& Fights() const { return _fights; }
    void PrintFights() const;

private:
    static constexpr double FrameTime = 0.05;        // long ones: nobody looks
    static constexpr double Patience = 3 * 60 * 60;  // seconds of the game

    void Step();
    void React();
    bool Answer();
    bool Learn();
    static bool ChooseOne();
    static void Brew();
    static void TakeUp(ItemSlotType slot);
    void FightByHand();
    void NoteFight();
    void Grow();
    static void EatWhenWeak();
    static void MakeRoom();
    void Walk(Engine::Vector2 goal, float near);
    [[noreturn]] void GiveUp(const std::string& what);

    std::vector<std::string> _answers;
    std::set<std::string> _given;
    std::vector<FightNote> _fights;
    bool _isFighting = false;
    double _played = 0;
};
