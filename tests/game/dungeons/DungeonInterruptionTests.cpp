// A run in which something comes between: the game is closed, or a thing on the way is broken.
#include "engine/draw/DrawList.h"
#include "engine/draw/SceneView.h"
#include "engine/object/Loop.h"
#include "engine/object/Object.h"
#include "engine/object/Scene.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/dungeons/DungeonEndScreen.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/dungeons/DungeonSaveData.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/PuppetController.h"
#include "game/ui/framework/DiceRollPopup.h"
#include "game/world/objects/Chest.h"
#include "tests/game/PlayerByHimself.h"
#include "tests/game/dungeons/BelowTheGate.h"

#include <malloc.h>
#include <limits>
#include <sanitizer/allocator_interface.h>

using namespace World::Dungeons;
using Core::SaveManager;

// A second StartGame stands for closing the game: nothing is saved before it, so what the world
// held in memory is given up and the last save alone must bring the run back. The tests wait for
// loading to end and then compare Belongings, or the run data itself, before and after.
class DungeonInterruptionTests : public PlayerByHimself, protected BelowTheGate {
protected:
    // A small world above the game's own rooms.
    void StartGame() {
        StartWorldWithInterface(std::string(WayBelow) + "  Fight: {BattleController: }\n");
        Services::Instance->DungeonPlayer = Engine::FindFirst<Character::DungeonPlayer>(true);
        // Added anew at each StartGame, so that saves the game makes by itself are noted as well
        // as those a test asks for.
        Core::Signals::Signals::Get<Core::Signals::OnGameSaved>().AddListener(Engine::Bind<&NoteSave>());
        Frames(2);
    }
    void Arrive() {
        // IsInDungeon alone doesn't say that loading has ended or that he can act, so the three
        // must hold together before a test touches the room.
        Until("he has arrived", [] { return DungeonManager::IsInDungeon() && HasStopped() && IsFree(); });
    }
    void GoDown() {
        Dungeons().EnterDungeon();
        Arrive();
        // The 30 gold makes a loss visible: after a mishap exactly these 30 must be above if the
        // run was paid out, and 0 if it was not.
        Diver()->SetPrimaryCurrency(Diver()->PrimaryCurrency() + 30);
    }
    static void ClearRoom() { WinAgainst(Room().Enemies.size()); }
    void OpenReward() {
        ClearRoom();
        Room().ExitDoor->Chest()->Open();
        Frames(2);
    }
    void Choose() {
        Until("he has chosen", [] { return !UI::Dungeon::DungeonLootPopup::IsChoicePending(); });
    }
    static bool HasStopped() { return !DungeonManager::IsLoadingOrUnloadingDungeon(); }

    // All that is his, above and below.
    static std::string Belongings() {
        const auto describe = [](const Character::Player& player) {
            std::string text = std::to_string(player.PrimaryCurrency()) + " gold, " + std::to_string(player.Essence()) + " essence,";
            for (const auto& item : player.Inventory) text += " " + std::to_string(item->ItemID);
            return text;
        };
        const auto& run = Dungeons().CurrentRunData;
        std::string text = "above " + describe(*Services::Instance->Player);
        // The part below is added only while there is a run, so a run that was lost, or came back
        // by mistake, changes the text even if his things above agree.
        if (run)
            text += "; at depth " + std::to_string(run->CurrentDepth) + " of " + std::to_string(run->Seed) + " " + describe(*Diver()) +
                ", opened " + std::to_string(run->OpenedChests->size());
        return text;
    }

    static void Save() { SaveManager::Instance->SaveData(true, false); }
    static void NoteSave() { saved = Belongings(); }
    // Static because NoteSave is bound without an object. It outlives StartGame, so a test must
    // let a save happen before it reads the text, or it would get an earlier one.
    static inline std::string saved;  // what was his when the game saved last
};

// The loop plays up to one moment, restarts the game and expects what the last save knew, not what
// he had when the game was closed. Progress since that save may be lost, but nothing may be half
// there.
TEST_F(DungeonInterruptionTests, TheGameMayBeClosedAtAnyMoment) {
    const std::pair<const char*, std::function<void()>> moments[] = {
        {"the first fall", [this] { Dungeons().EnterDungeon(), Frames(30); }},
        {"arrival",
            [this] {
                Dungeons().EnterDungeon();
                Until("he is there", [] { return Services::Instance->CurrentPlayer == Diver(); });
                Frames(5);
            }},
        {"a fight",
            [this] {
                GoDown();
                const auto fight = Engine::FindFirst<Battles::BattleController>();
                // The controller travels with the signal, so its Player must be set before the
                // dispatch for the listeners to see the right one.
                fight->Player = Diver();
                Core::Signals::Signals::Get<Core::Signals::OnBattleInit>().Dispatch(fight);
            }},
        {"defeat", [this] { GoDown(), Diver()->SetHealth(0), WinAgainst(0), Frames(20); }},
        {"the die", [this] { GoDown(), OpenReward(); }},
        {"an offer",
            [this] {
                GoDown(), OpenReward();
                // One step further than the die: the roll is started and the popup awaited, so the
                // game is closed with an offer made and nothing chosen.
                Interface().DiceRollPopup->StartRoll();
                while (!Interface().DungeonLootPopup->Owner().IsActive()) Frames(1);
            }},
        {"the choice", [this] { GoDown(), OpenReward(), Choose(), Frames(3); }},
        {"the exit", [this] { GoDown(), ClearRoom(), Dungeons().MoveToNextDungeon(), Frames(1); }},
        {"between two rooms",
            [this] {
                GoDown(), ClearRoom(), Dungeons().MoveToNextDungeon();
                while (DungeonManager::IsInDungeon()) Frames(1);
                Save();
            }},
        {"a safe room",
            [this] {
                GoDown();
                Dungeons().LoadDungeon(10);
                Arrive();
                SettleWorld();
                // The first save puts 12 essence on record. Then it is set to 0 as if spent, the
                // roll is made, and a save must be refused, since it would keep the price without
                // the prize. The note still says 12, so the restarted game has to give those 12
                // back.
                Diver()->SetEssence(12);
                EXPECT_TRUE(SaveManager::Instance->SaveData(false, false));
                Diver()->SetEssence(0);
                Interface().DungeonLootPopup->PerformRoll();
                EXPECT_FALSE(SaveManager::Instance->SaveData(false, false)) << "paid for, and not yet his";
            }},
        {"a pause",
            [this] {
                GoDown();
                // A paused run doesn't take him down by itself after the restart; the loop below
                // calls EnterDungeon for this case.
                Dungeons().PauseDungeon();
                Until("he is home", &HasStopped);
            }},
        {"the way home",
            [this] {
                GoDown();
                Dungeons().LeaveDungeon();
                while (DungeonManager::IsInDungeon()) Frames(1);
                Save();
            }},
        {"the end screen",
            [this] {
                GoDown();
                Dungeons().LeaveDungeon();
                while (!Interface().AccessView<UI::Dungeon::DungeonEndScreen>()->IsOpen()) Frames(1);
                Frames(30);
            }},
    };
    for (const auto& [name, reach] : moments) {
        SCOPED_TRACE(name);
        SaveManager::TryToDeleteLocalSaveData(1);
        StartGame();
        Save();
        reach();
        // Copied before the restart, because a save made by the new game would overwrite the
        // static text.
        const std::string expected = saved;

        StartGame();
        // With no run left, his things above are compared alone. A paused run has to be entered by
        // hand, while one in another state must go on without a call.
        if (DungeonManager::HasOngoingDungeonRun()) {
            if (Dungeons().CurrentRunData->State == DungeonState::Paused) Dungeons().EnterDungeon();
            Until("he goes on", [] { return DungeonManager::IsInDungeon() && Services::Instance->CurrentPlayer == Diver(); });
        }
        EXPECT_EQ(Belongings(), expected);
    }
}

// He stands somewhere, sees, hears, walks, and is saved.
TEST_F(DungeonInterruptionTests, WhateverBreaksOnTheWayHeIsFree) {
    AddContent("scenes/NoRoom.yaml", "objects: {Nothing: }\n");
    AddContent("scenes/NoDoor.yaml", "objects: {Room: {Dungeon: }}\n");
    struct Mishap {
        const char* Name;
        std::function<void()> Break;
        // True where he was leaving: the run is over and its gold goes home. False where a room
        // failed to load: the run remains and keeps its gold.
        bool IsPaid;
    };
    // The comma operator keeps the order: the damage is done first, and then LeaveDungeon runs
    // into it.
    const Mishap mishaps[] = {
        {"a scene that is no room", [] { Dungeons().LoadDungeon(2, "NoRoom"); }, false},
        {"a room without doors", [] { Dungeons().LoadDungeon(2, "NoDoor"); }, false},
        {"a record that can't be written", [] { Dungeons().CurrentRunData->AbilitiesUsed = nullptr, Dungeons().LeaveDungeon(); }, true},
        {"no end screen", [] { Interface().AccessView<UI::Dungeon::DungeonEndScreen>()->Owner().Destroy(), Dungeons().LeaveDungeon(); },
            true},
    };
    for (const auto& [name, breakIt, isPaid] : mishaps) {
        SCOPED_TRACE(name);
        SaveManager::TryToDeleteLocalSaveData(1);
        StartGame();
        GoDown();
        breakIt();
        Until("he is free", [] { return HasStopped() && IsFree(); });
        const auto player = Services::Instance->Player;
        EXPECT_EQ(Services::Instance->CurrentPlayer, player);
        EXPECT_TRUE(player->Owner().IsActiveInHierarchy());
        EXPECT_EQ(player->PrimaryCurrency(), isPaid ? 30 : 0);
        EXPECT_EQ(DungeonManager::HasOngoingDungeonRun(), !isPaid);
        // A cover left active would hide the world from him although the other checks pass.
        for (const char* const cover : {"Fader", "Seen/Splash"}) EXPECT_FALSE(Interface().Owner().ChildByName(cover)->IsActive()) << cover;
        EXPECT_TRUE(SaveManager::Instance->CanSave());
        // Without an AudioManager this compares 1 with 1 and passes; with one, the volume must be
        // full again.
        EXPECT_FLOAT_EQ(Audio::AudioManager::Instance ? Audio::AudioManager::Instance->GetMasterVolumePercent() : 1, 1);
    }
}

TEST_F(DungeonInterruptionTests, ARoomThatCannotBeEnteredCostsNothing) {
    AddContent("scenes/NoRoom.yaml", "objects: {Nothing: }\n");
    AddContent("scenes/NoDoor.yaml", "objects: {Room: {Dungeon: }}\n");
    StartGame();
    GoDown();
    Diver()->AddItemToInventory(34, ItemSlotType::None);
    Dungeons().PauseDungeon();
    Until("he is home", &HasStopped);
    // The note holds depth, seed, gold and items, so what he enters after a failed attempt must be
    // the same run and not merely a similar one.
    const std::string owned = saved;
    for (const char* const scene : {"NoRoom", "NoDoor"}) {
        SCOPED_TRACE(scene);
        Dungeons().LoadDungeon(1, scene);
        Until("he is home again", [] { return HasStopped() && IsFree(); });
        Save();
        Dungeons().EnterDungeon();
        Arrive();
        EXPECT_EQ(Belongings(), owned);
        Dungeons().PauseDungeon();
        Until("he is home", &HasStopped);
    }
}

TEST_F(DungeonInterruptionTests, ASetChestGivesOnce) {
    StartGame();
    GoDown();
    Dungeons().LoadDungeon(7);
    Arrive();
    OpenReward();
    Choose();
    Dungeons().PauseDungeon();
    Until("he is home", &HasStopped);
    // Coming back sets up the room again, so the chest can count as opened only if the run
    // remembered it.
    Dungeons().EnterDungeon();
    Arrive();
    ASSERT_TRUE(Room().ExitDoor->Chest());
    EXPECT_TRUE(Room().ExitDoor->Chest()->HasBeenOpened()) << "a set, and not another reward in its place";
}

TEST_F(DungeonInterruptionTests, ASetChestThatWasLongDueWaitsForHim) {
    StartGame();
    GoDown();
    Dungeons().CurrentRunData->Seed = 1;  // by luck there would be none
    // Seed and count are set before LoadDungeon because the chest at depth 6 depends on them; set
    // afterwards they would come too late.
    SaveManager::Instance->SaveDataDTO->dungeonSaveData->ValidDepthsClearedSinceLastSetChestDropped = 101;
    Dungeons().LoadDungeon(6);
    Arrive();
    const auto chest = [] { return Room().ExitDoor->Chest()->Owner().Name(); };
    const std::string due = chest();
    Dungeons().PauseDungeon();
    Until("he is home", &HasStopped);
    Dungeons().EnterDungeon();
    Arrive();
    EXPECT_EQ(chest(), due);
    ClearRoom();
    // He moves on twice, the second time without clearing the room between. If the count were not
    // set back after the due chest, the same kind would turn up again here.
    Dungeons().MoveToNextDungeon();
    Arrive();
    Dungeons().MoveToNextDungeon();
    Arrive();
    EXPECT_NE(chest(), due) << "and the next is a matter of luck again";
}

// Counts the objects and their descendants; an empty list of children gives 0, which ends the
// recursion.
static std::size_t CountObjects(const std::vector<Engine::Ref<Engine::Object>>& objects) {
    std::size_t count = objects.size();
    for (const auto& object : objects) count += CountObjects(object->Children());
    return count;
}

// AddressSanitizer puts its own allocator in place of malloc, so the figure has to come from
// there; mallinfo2 knows just the heap of the C library.
static std::size_t MemoryInUse() {
#if __has_feature(address_sanitizer)
    return __sanitizer_get_current_allocated_bytes();
#else
    return mallinfo2().uordblks;
#endif
}

// Objects, assets, listeners, routines: whatever stays behind takes memory.
TEST_F(DungeonInterruptionTests, AHundredDepthsLeaveNothingBehind) {
    StartGame();
    GoDown();
    std::size_t objects = 0, memory = 0;
    // The object count starts from 0 as it is summed over the open scenes. The draw list is still
    // alive when the memory is read, so both compared readings contain one and it doesn't look
    // like something left behind.
    const auto measure = [&] {
        Engine::DrawList pictures;
        Engine::SceneView::Draw(pictures, {}, Engine::LayerMask::Everything());  // tidies up as well
        objects = 0;
        for (const auto& scene : Engine::Scene::Open()) objects += CountObjects(scene->Roots());
        memory = MemoryInUse();
    };
    std::size_t objectsBefore = 0, memoryBefore = 0;
    // The depths go round 2, 3, 1. Change 4 loads depth 2, and so does change 103, since 103 % 3
    // is 1, so like is compared with like. By change 4 each depth has been loaded once, and what a
    // first visit keeps is in the starting figures. The 99 changes after it must add less than
    // 150,000 bytes, about 1,515 for each.
    for (int change = 1; change <= 103; ++change) {
        Dungeons().LoadDungeon(1 + change % 3);
        while (!HasStopped()) Clock.Advance(0.25), Engine::Loop::RunFrame();
        measure();
        if (change == 4) objectsBefore = objects, memoryBefore = memory;
    }
    EXPECT_EQ(objects, objectsBefore);
    EXPECT_LT(memory, memoryBefore + 150'000) << "no more than reports remember";
}

// Files are written to by others than the game.
TEST_F(DungeonInterruptionTests, AStrangeSaveLetsHimPlay) {
    const std::pair<const char*, void (*)(DungeonSaveData&)> changes[] = {
        {"a depth below zero", [](DungeonSaveData& saved) { saved.CurrentRunData->CurrentDepth = -7; }},
        {"the deepest of all",
            [](DungeonSaveData& saved) {
                saved.CurrentRunData->CurrentDepth = saved.Level = saved.TotalXp = std::numeric_limits<int>::max();
            }},
        {"more loot boxes than anybody has", [](DungeonSaveData& saved) { saved.CurrentRunData->LootBoxesUsedBeforeSave = 2'000'000'000; }},
        {"numbers below zero",
            [](DungeonSaveData& saved) {
                saved.Health = saved.Focus = saved.PrimaryCurrency = saved.Essence = saved.TotalXp = saved.Level = -5;
                saved.CurrentRunData->TimesQuitDuringBattle = saved.CurrentRunData->RerollsUsed = -5;
                (*saved.DungeonModifiers)[DungeonModifier::EnemyPassives] = -5;
            }},
        {"numbers beyond all limits",
            [](DungeonSaveData& saved) {
                constexpr int most = std::numeric_limits<int>::max();
                // Adding to such values or multiplying them can overflow, which is why enemy
                // health and his gold are checked below for falling under 1 and under 0.
                saved.Health = saved.Focus = saved.PrimaryCurrency = saved.Essence = saved.ExtraSkillPoints = most;
                saved.CurrentRunData->TimesQuitDuringBattle = saved.CurrentRunData->Kills = saved.TotalKills = most;
                for (const auto modifier : {DungeonModifier::EnemyShield, DungeonModifier::EnemyPassives, DungeonModifier::EnemyHealth})
                    (*saved.DungeonModifiers)[modifier] = most;
            }},
        {"things and dangers that nobody knows",
            [](DungeonSaveData& saved) {
                for (const auto& items : {saved.Inventory, saved.Storage, saved.Relics}) items->push_back(nullptr);
                (*saved.DungeonModifiers)[static_cast<DungeonModifier>(99)] = 1;
                (*saved.PermanentUpgrades)[static_cast<DungeonPermanentUpgrade>(99)] = 1;
                (*saved.Skills)[static_cast<Skills::SkillID>(987654)] = 1;
                (*saved.LevelUpImprovements)[static_cast<Character::CharacterLevelUpImprovement>(99)] = 1;
                saved.BelltowerBuff = static_cast<World::BelltowerBuff>(99);
            }},
        {"nothing where lists were",
            [](DungeonSaveData& saved) {
                saved.Inventory = saved.Storage = saved.Relics = nullptr;
                saved.LevelUpImprovements = nullptr;
                saved.Skills = nullptr;
                saved.DungeonModifiers = nullptr;
                saved.CurrentRunData->OpenedChests = nullptr;
                saved.CurrentRunData->ShopBoughtInventory = nullptr;
                saved.CurrentRunData->AbilitiesUsed = nullptr;
            }},
    };
    for (const auto& [name, change] : changes) {
        SCOPED_TRACE(name);
        SaveManager::TryToDeleteLocalSaveData(1);
        StartGame();
        GoDown();
        Save();
        // The last saved record is changed, not the running game, and then written back. Another
        // Save here would put sound data from the game over the damage.
        change(*SaveManager::Instance->LastSavedDataDTO()->dungeonSaveData);
        ASSERT_TRUE(SaveManager::Instance->TryToResaveLastSavedData());
        StartGame();
        Arrive();
        EXPECT_GE(Diver()->Health(), 1);
        EXPECT_LE(Diver()->Health(), Diver()->MaxHealth());
        // One change sets this list to null, so loading must have made a new one. Levels must end
        // up within 0 to 3: -5 has to be raised and the greatest int cut down.
        for (const auto& [danger, level] : *SaveManager::Instance->SaveDataDTO->dungeonSaveData->DungeonModifiers)
            EXPECT_TRUE(level >= 0 && level <= 3) << "the gate shows it";
        for (const auto& enemy : Room().Enemies) EXPECT_GE(enemy->Health(), 1);
        Dungeons().LeaveDungeon();
        Until("he is home", &HasStopped);
        EXPECT_FALSE(DungeonManager::HasOngoingDungeonRun());
        EXPECT_GE(Services::Instance->Player->PrimaryCurrency(), 0);
        EXPECT_GE(Services::Instance->Player->Essence(), 0);
    }
}

TEST_F(DungeonInterruptionTests, HeGoesDownEvenWithoutAFigure) {
    StartGame();
    Diver()->PuppetController()->Owner().Destroy();
    Frames(1);
    Dungeons().EnterDungeon();
    Until("he is somewhere", [] { return HasStopped() && IsFree(); });
    // Either result will do, that he gets down or that he is sent back, as long as the current
    // player fits the place. Leaving must then work in both cases.
    EXPECT_EQ(DungeonManager::IsInDungeon(), Services::Instance->CurrentPlayer == Diver());
    Dungeons().LeaveDungeon();
    Until("he is home", [] { return HasStopped() && IsFree(); });
    EXPECT_EQ(Services::Instance->CurrentPlayer, Services::Instance->Player);
    EXPECT_TRUE(Services::Instance->Player->Owner().IsActiveInHierarchy());
}

TEST_F(DungeonInterruptionTests, WhoLeavesInTheMiddleOfFightsIsExpected) {
    StartGame();
    GoDown();
    Save();
    // Begins a fight and leaves it open. The loop below doesn't save before it restarts, so the
    // fight must get on record as it begins.
    const auto beginFight = [] {
        const auto fight = Engine::FindFirst<Battles::BattleController>();
        fight->Player = Diver();
        Core::Signals::Signals::Get<Core::Signals::OnBattleInit>().Dispatch(fight);
        return fight->OpponentActsFirst;
    };
    const int health = Room().Enemies.front()->MaxHealth();
    // With 0 or 1 times left the first enemy has its plain health; with 2 it has twice that, and
    // the opponent acts first. The last restart makes the count 3, and the fight that is won
    // afterwards must leave it at 3.
    for (int timesLeft = 0; timesLeft <= 2; ++timesLeft) {
        EXPECT_EQ(Dungeons().CurrentRunData->TimesQuitDuringBattle, timesLeft);
        // The tolerance of 1 covers rounding: 10.4 becomes 10, and twice that is 20, while 20.8
        // becomes 21.
        EXPECT_NEAR(Room().Enemies.front()->MaxHealth(), health * std::max(timesLeft, 1), 1);  // rounded once
        EXPECT_EQ(beginFight(), timesLeft == 2);
        StartGame();
        Arrive();
    }
    // A fight that ends is forgotten.
    beginFight();
    WinAgainst(1);
    StartGame();
    Arrive();
    EXPECT_EQ(Dungeons().CurrentRunData->TimesQuitDuringBattle, 3);
    // Nobody escapes his death by closing the game.
    const auto die = [&] {
        beginFight();
        Diver()->SetHealth(0);
        WinAgainst(0);
    };
    die();
    // The game is closed before the run has been wound up, so the restart finds it ongoing with
    // one more departure: 3 becomes 4. After the second death the end is waited for, and no run
    // may come back.
    Frames(20);
    StartGame();
    Arrive();
    EXPECT_EQ(Dungeons().CurrentRunData->TimesQuitDuringBattle, 4);
    die();
    Until("the run is over", &HasStopped);
    StartGame();
    EXPECT_FALSE(DungeonManager::HasOngoingDungeonRun());
}

TEST_F(DungeonInterruptionTests, ALootBoxIsOpenedOnceWhateverHeLikesOfIt) {
    StartGame();
    GoDown();
    const auto& items = Services::Instance->ItemRepository()->Items();
    const auto box = std::ranges::find_if(items, [](const auto& item) { return item->GetConsumableType() == ConsumableType::LootBox; });
    ASSERT_NE(box, items.end());
    const auto boxes = [&] {
        return std::ranges::count_if(Diver()->Inventory, [&](const auto& item) { return item->ItemID == (*box)->ID; });
    };
    Diver()->AddItemToInventory(*box, ItemSlotType::None, true);
    Save();
    // The box is still in this number. Later it is gone and one thing has come for it, so the size
    // must be the same.
    const std::size_t owned = Diver()->Inventory.size();
    Diver()->ConsumeItem(Diver()->GetItemInInventory((*box)->ID));
    while (!Interface().DiceRollPopup->Owner().IsActive()) Frames(1);
    EXPECT_FALSE(IsFree()) << "nobody attacks him below the board";

    // The roll doesn't please him, so he leaves the game.
    StartGame();
    // Asked before Arrive, because by the end of the arrival the box is settled and the count is 0
    // again; left at 1, it could be settled a second time.
    ASSERT_EQ(Dungeons().CurrentRunData->LootBoxesUsedBeforeSave, 1);
    Arrive();
    EXPECT_EQ(boxes(), 0);
    EXPECT_EQ(Diver()->Inventory.size(), owned) << "and one thing out of it";
    EXPECT_EQ(Dungeons().CurrentRunData->LootBoxesUsedBeforeSave, 0);
}
