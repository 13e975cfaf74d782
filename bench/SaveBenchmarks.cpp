// Writing and reading a save document of half a megabyte, beside the JSON library alone.
#include "bench/GameRun.h"
#include "engine/object/JobPool.h"
#include "engine/store/Value.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/items/PersistentItem.h"

#include <benchmark/benchmark.h>
#include <nlohmann/json.hpp>

#include <algorithm>
#include <chrono>
#include <thread>

namespace Benchmarks {

// The same number gives the same id in each run. The product may overflow, which for unsigned
// numbers simply wraps, and the second half holds the number itself, so ids differ whenever
// numbers do. Items use 1 to 1,000, enemies start at 10,000, villagers at 20,000 and chests at
// 30,000, so none of them meet.
static Engine::Guid Id(int number) {
    return {static_cast<std::uint64_t>(number) * 0x9E3779B97F4A7C15u, static_cast<std::uint64_t>(number)};
}

// Of a character who has been everywhere.
static void FillWithDeeds(SaveDataDTO& document) {
    for (int i = 0; i < 2000; ++i)
        document.AddEnemySaveData(Id(10'000 + i), Engine::MakeShared<EnemySaveDataDTO>(EnemySaveDataDTO{true, i % 3 == 0, i}));
    for (int i = 0; i < 400; ++i) {
        auto villager = Engine::MakeShared<NpcSaveDataDTO>();
        villager->position = {static_cast<float>(i) * 0.37f, -12.5f};
        document.AddNpcSaveData(Id(20'000 + i), villager);
    }
    for (int i = 0; i < 1000; ++i) {
        document.SetChestOpened(Id(30'000 + i));
        document.visitedNodes->push_back("Milena-" + std::to_string(i));
        (*document.YarnFloats)["$favours" + std::to_string(i)] = static_cast<float>(i) / 3;
    }
}

// And owns a lot.
static const SaveDataDTO& Document() {
    // Made at the first call and then shared, unchanged, by the benchmarks that write and read, so
    // all of them work on the same content.
    static const SaveDataDTO document = [] {
        SaveDataDTO made;
        // Has to come first: the lists and maps are reached through pointers, both here and in
        // FillWithDeeds.
        made.CreateMissingContainers();
        for (int i = 0; i < 1000; ++i) {
            auto item = Engine::MakeShared<PersistentItem>();
            item->Guid = Id(i + 1);
            item->ItemID = i;
            // Odd numbers go to the inventory and even ones to the storage, 500 each.
            item->index = i;
            (i % 2 ? made.inventory : made.storage)->push_back(item);
        }
        FillWithDeeds(made);
        return made;
    }();
    return document;
}

static void WriteWithLibraryAlone(benchmark::State& state) {
    // The tree comes from the document's own text and the ordered kind keeps its keys in that
    // order, so the library writes the same content. Parsing isn't timed.
    const auto tree = nlohmann::ordered_json::parse(Document().GetRawJson());
    for (auto _ : state) benchmark::DoNotOptimize(tree.dump());
}
BENCHMARK(WriteWithLibraryAlone)->Unit(benchmark::kMillisecond);

static void WriteSave(benchmark::State& state) {
    std::size_t size = 0;
    // Keeping the size uses the result and tells how much text the time was spent on.
    for (auto _ : state) size = Document().GetRawJson().size();
    state.counters["bytes"] = static_cast<double>(size);
}
BENCHMARK(WriteSave)->Unit(benchmark::kMillisecond);

static void ReadWithLibraryAlone(benchmark::State& state) {
    const std::string text = Document().GetRawJson();
    for (auto _ : state) benchmark::DoNotOptimize(nlohmann::json::parse(text));
}
BENCHMARK(ReadWithLibraryAlone)->Unit(benchmark::kMillisecond);

static void ReadSave(benchmark::State& state) {
    const std::string text = Document().GetRawJson();
    for (auto _ : state) benchmark::DoNotOptimize(SaveDataDTO::FromJson(text));
}
BENCHMARK(ReadSave)->Unit(benchmark::kMillisecond);

// A copy from the cloud comes as a tree of values first.
static void ReadCloudValue(benchmark::State& state) {
    const std::string text = Document().GetRawJson();
    for (auto _ : state) benchmark::DoNotOptimize(Engine::Value::FromJson(text));
}
BENCHMARK(ReadCloudValue)->Unit(benchmark::kMillisecond);

// What a player feels: the longest frame from the wish for a save until the file is there. "usual" is the longest of as many without one.
static void LongestFrameWhileSaving(benchmark::State& state) {
    GameRun game;
    game.OpenWorld();
    // One worker beside the main thread. It is stopped at the end of this function, before the
    // game's destructor stops the engine.
    Engine::JobPool::Start(1);
    // Goes on top of what the new character's document already holds, so that the running game has
    // much to save.
    FillWithDeeds(*::Core::SaveManager::Instance->SaveDataDTO);
    // The longest of 30 frames. The sleep is outside the measured span but gives the worker at
    // least 60 ms in all to get on with a save.
    const auto longestFrame = [&game] {
        double longest = 0;
        for (int i = 0; i < 30; ++i) {
            const auto start = std::chrono::steady_clock::now();
            game.Frame();
            longest = std::max(longest, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
            std::this_thread::sleep_for(std::chrono::milliseconds(2));  // until the next picture; meanwhile others work
        }
        return longest;
    };
    // 300 frames to settle, whose times are thrown away.
    for (int i = 0; i < 10; ++i) longestFrame();
    double usual = 1;
    for (auto _ : state) {
        // Starts at a whole second and only falls: rounds whose longest frames took 3, 2.5 and 4
        // ms give 2.5. One disturbed round thus doesn't raise the value to compare with.
        usual = std::min(usual, longestFrame());
        ::Core::SaveManager::Instance->AutoSave();
        // The time reported is one frame, the longest, not the sum of the thirty.
        state.SetIterationTime(longestFrame());
    }
    state.counters["usual"] = usual;
    Engine::JobPool::Stop();
}
BENCHMARK(LongestFrameWhileSaving)->UseManualTime()->Iterations(20)->Unit(benchmark::kMillisecond);

}
