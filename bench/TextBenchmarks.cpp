// What a hundred labels cost, each with a text of eighty letters and a few tags.
#include "engine/Engine.h"
#include "engine/text/Label.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <vector>

namespace Benchmarks {

class BoxedLabel final : public Engine::Label {
    Engine::Vector2 BoxSize() const override { return {420, 160}; }
};

struct Labels {
    // The labels are members, so they are built before the constructor's body starts the engine
    // and destroyed after the destructor's body has stopped it. SetItemsProcessed below repeats
    // the 100, so both must change together.
    std::vector<BoxedLabel> All = std::vector<BoxedLabel>(100);

    Labels() {
        // The link leads to the running program, so its content is found beside it from whatever
        // folder it is started. /proc exists on Linux; read_symlink throws where the link is
        // missing.
        const auto built = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
        Engine::StartEngine({Engine::Display::None, "", {"content", built.string()}});
        int number = 0;
        for (auto& label : All)
            label.SetText("<b>Item " + std::to_string(++number) +
                "</b> keeps you <color=#b43338>warm</color> in the cold nights above the old mill, +5.5% armour");
    }
    ~Labels() { Engine::StopEngine(); }
};

static void NewTexts(benchmark::State& state) {
    Labels labels;
    for (auto _ : state)
        for (auto& label : labels.All) {
            label.LayOutAnew();
            label.LayOutNow();
        }
    state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(NewTexts);

static void AutomaticSizes(benchmark::State& state) {
    Labels labels;
    for (auto& label : labels.All) label.SetAutoSized(true);
    bool isLarge = false;
    for (auto _ : state) {
        // The limit goes 72, 71, 72 and so on, so no pass sets the one its labels already have.
        isLarge = !isLarge;
        for (auto& label : labels.All) {
            label.SetMaxFontSize(isLarge ? 72 : 71);
            label.LayOutNow();
        }
    }
    state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(AutomaticSizes);

static void FadingTexts(benchmark::State& state) {
    Labels labels;
    float alpha = 0;
    for (auto _ : state) {
        // Alpha climbs from 0.01 to about 0.9, then falls back to 0.1, so two passes in a row
        // never ask for the same colour.
        alpha = alpha < 0.9f ? alpha + 0.01f : 0.1f;
        for (auto& label : labels.All) benchmark::DoNotOptimize(label.Mesh({1, 1, 1, alpha}, 1).Letters.data());
    }
    state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(FadingTexts);

static void UnchangedTexts(benchmark::State& state) {
    Labels labels;
    for (auto _ : state)
        for (auto& label : labels.All) benchmark::DoNotOptimize(label.Mesh(Engine::Color::White, 1).Letters.data());
    state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(UnchangedTexts);

}
