// Writing and reading a save document of half a megabyte, beside the JSON library alone.
#include "engine/store/Value.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/items/PersistentItem.h"

#include <benchmark/benchmark.h>
#include <nlohmann/json.hpp>

namespace Benchmarks {

// A character who has been everywhere and owns a lot.
static const SaveDataDTO& Document() {
    static const SaveDataDTO document = [] {
        SaveDataDTO made;
        made.CreateMissingContainers();
        int number = 0;
        const auto id = [&number] {
            ++number;
            return Engine::Guid{static_cast<std::uint64_t>(number) * 0x9E3779B97F4A7C15u, static_cast<std::uint64_t>(number)};
        };
        for (int i = 0; i < 1000; ++i) {
            auto item = Engine::MakeShared<PersistentItem>();
            item->Guid = id();
            item->ItemID = i;
            item->index = i;
            (i % 2 ? made.inventory : made.storage)->push_back(item);
        }
        for (int i = 0; i < 2000; ++i)
            made.AddEnemySaveData(id(), Engine::MakeShared<EnemySaveDataDTO>(EnemySaveDataDTO{true, i % 3 == 0, i}));
        for (int i = 0; i < 400; ++i) {
            auto villager = Engine::MakeShared<NpcSaveDataDTO>();
            villager->position = {static_cast<float>(i) * 0.37f, -12.5f};
            made.AddNpcSaveData(id(), villager);
        }
        for (int i = 0; i < 1000; ++i) {
            made.SetChestOpened(id());
            made.visitedNodes->push_back("Milena-" + std::to_string(i));
            (*made.YarnFloats)["$favours" + std::to_string(i)] = static_cast<float>(i) / 3;
        }
        return made;
    }();
    return document;
}

static void WriteWithLibraryAlone(benchmark::State& state) {
    const auto tree = nlohmann::ordered_json::parse(Document().GetRawJson());
    for (auto _ : state) benchmark::DoNotOptimize(tree.dump());
}
BENCHMARK(WriteWithLibraryAlone)->Unit(benchmark::kMillisecond);

static void WriteSave(benchmark::State& state) {
    std::size_t size = 0;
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

}
