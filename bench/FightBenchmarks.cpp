// What fills a fight: the numbers that rise from its blows. They cost at most twice what as many texts cost that only move, and once there
// were enough of them nothing new is allocated. Nothing is drawn. Run from the project's folder, since their looks are content.
#include "bench/GameRun.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/text/FloatingNumber.h"
#include "engine/text/TextRenderer.h"

#include <benchmark/benchmark.h>

#include <vector>

using namespace Engine;

namespace {

constexpr int Count = 100;

void MovingTexts(benchmark::State& state) {
    Benchmarks::GameRun run;
    run.Start();
    std::vector<Ref<Object>> texts;
    for (int i = 0; i < Count; ++i) {
        const auto text = Object::Create("Text")->Add<TextRenderer>();
        text->SetText(std::to_string(i));
        texts.emplace_back(&text->Owner());
    }
    float step = 0.01f;
    for (auto _ : state) {
        for (const auto& text : texts) text->SetPosition(text->Position() + Vector3{0, step});
        step = -step;
        run.Frame();
    }
}
BENCHMARK(MovingTexts)->Unit(benchmark::kMicrosecond);

// As soon as one is over the next one rises.
void FloatingNumbers(benchmark::State& state) {
    Benchmarks::GameRun run;
    run.Start();
    const auto look = LoadAsset<Template>("effects/numbers/Blunt");
    std::vector<Ref<FloatingNumber>> numbers(Count);
    const auto frame = [&] {
        for (std::size_t i = 0; i < numbers.size(); ++i)
            if (!numbers[i] || !numbers[i]->Owner().IsActive())
                numbers[i] = FloatingNumber::Spawn(look, {static_cast<float>(i % 10), 0}, static_cast<float>(i));
        run.Frame();
    };
    for (int i = 0; i < 200; ++i) frame();
    for (auto _ : state) frame();
}
BENCHMARK(FloatingNumbers)->Unit(benchmark::kMicrosecond);

}
