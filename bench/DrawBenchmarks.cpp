// What drawing 10,000 sprites costs beside filling a buffer with their corners.
#include "engine/Engine.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/SceneView.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Random.h"
#include "engine/object/Scene.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace {

constexpr int Count = 10'000;
// From -100 to 100 both ways. Sprites are placed within 90 of the middle, so none of their
// positions is outside and the full number goes through sorting and writing.
constexpr Rect Area{-100, -100, 200, 200};

// Starts the engine and stops it again at the end of the scope. Lists and targets are declared
// after it in the benchmarks, so they are destroyed while the engine still runs.
struct World {
    std::vector<Ref<SpriteRenderer>> Sprites;

    explicit World(Display display = Display::None) {
        EngineOptions options;
        options.Screen = display;
        StartEngine(options);
        const Asset<Texture> page(std::make_shared<Texture>(64, 64, TextureKind::Color));
        // Both pictures lie on the same page, so neighbours differ in their part of the texture
        // but not in the texture.
        const Asset<Sprite> pictures[] = {
            std::make_shared<Sprite>(page, Rect{0, 0, 32, 32}), std::make_shared<Sprite>(page, Rect{32, 0, 32, 32})};
        // The fixed seed gives the same layout to each benchmark and each run, so their times can
        // be compared.
        RandomGenerator random(1);
        for (int i = 0; i < Count; ++i) {
            auto sprite = Object::Create("Sprite")->Add<SpriteRenderer>();
            sprite->SetPicture(pictures[i % 2]);
            const float x = random.Range(-90.0f, 90.0f);
            sprite->Owner().SetPosition({x, random.Range(-90.0f, 90.0f)});
            Sprites.push_back(sprite);
        }
    }
    ~World() { StopEngine(); }
};

// The least that the work can cost: four corners for each thing, with no engine, no culling and no
// sorting.
void FillBuffer(benchmark::State& state) {
    struct Thing {
        Vector2 Place, Size;
        Rect Source;
        Vertex::Bytes Color;
    };
    std::vector<Thing> things(Count, {{1, 2}, {0.32f, 0.32f}, {0, 0, 0.5f, 0.5f}, {}});
    std::vector<Vertex> buffer(Count * 4);
    for (auto _ : state) {
        Vertex* to = buffer.data();
        for (const Thing& thing : things) {
            // A thing at (1, 2) of size 0.32 ends at (1.32, 2.32). Its corners are written in a
            // circle: (1, 2), (1.32, 2), (1.32, 2.32), (1, 2.32).
            const Vector2 end = thing.Place + thing.Size;
            *to++ = {thing.Place, {thing.Source.X, thing.Source.Y}, thing.Color};
            *to++ = {{end.X, thing.Place.Y}, {thing.Source.Right(), thing.Source.Y}, thing.Color};
            *to++ = {end, {thing.Source.Right(), thing.Source.Top()}, thing.Color};
            *to++ = {{thing.Place.X, end.Y}, {thing.Source.X, thing.Source.Top()}, thing.Color};
        }
        // Together these two lines make the written corners count as used; otherwise the compiler
        // might drop the writes.
        benchmark::DoNotOptimize(buffer.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(FillBuffer)->Unit(benchmark::kMicrosecond);

// Culled, sorted and written, as for each camera in each frame.
void ListStandingSprites(benchmark::State& state) {
    const World world;
    DrawList list;
    for (auto _ : state) {
        // The list is shared by the iterations, so it is emptied first, lest one pass carry the
        // sprites of those before.
        list.Clear();
        SceneView::Draw(list, Area, LayerMask::Everything());
    }
}
BENCHMARK(ListStandingSprites)->Unit(benchmark::kMicrosecond);

void ListMovingSprites(benchmark::State& state) {
    const World world;
    DrawList list;
    float step = 0.01f;
    for (auto _ : state) {
        state.PauseTiming();
        for (const auto& sprite : world.Sprites) sprite->Owner().SetPosition(sprite->Owner().Position() + Vector3{step, step});
        // There and back, so the sprites stay where they are. With a step of 0.01 always in one
        // direction, a sprite at 90 would be at the edge of the area after 1,000 iterations.
        step = -step;
        state.ResumeTiming();
        list.Clear();
        SceneView::Draw(list, Area, LayerMask::Everything());
    }
}
BENCHMARK(ListMovingSprites)->Unit(benchmark::kMicrosecond);

// With the graphics driver, here in software, on a target so small that painting it costs nothing.
void DrawStandingSprites(benchmark::State& state) {
    const World world(Display::Offscreen);
    const RenderTexture target(16, 16);
    DrawList list;
    for (auto _ : state) {
        list.Clear();
        SceneView::Draw(list, Area, LayerMask::Everything());
        // The factor 0.01 turns -100 to 100 into -1 to 1, so the whole area falls on the 16 by 16
        // pixels.
        Graphics::Draw(list, {{0.01f, 0}, {0, 0.01f}, {}, {}}, target, {0, 0, 16, 16});
    }
}
BENCHMARK(DrawStandingSprites)->Unit(benchmark::kMicrosecond);

}
