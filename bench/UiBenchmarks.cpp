/*
 * Measures laying out and painting a list of 50 rows with 9 items each, beside the same arithmetic
 * and quads done without any objects. TestScreen starts the engine without a display, builds the
 * tree and stops the engine at its end; each benchmark that needs elements makes its own outside
 * the timed loop. Rows and ItemsInRow are shared by both sides, but the spacing of 4, the height
 * of 20 and the widths from 40 to 48 are written out again in LayOutBareArrays and must be changed
 * in both places.
 */
#include "engine/Engine.h"
#include "engine/draw/DrawList.h"
#include "engine/object/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiWalk.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace {

constexpr int Rows = 50, ItemsInRow = 9;  // with the rows themselves 500 elements

struct TestScreen {
    Ref<RectTransform> List;

    TestScreen() {
        EngineOptions options;
        options.Screen = Display::None;
        StartEngine(options);
        List = &Object::Create("List", &Object::Create("Canvas")->Add<Canvas>()->Owner())->Add<VerticalLayoutGroup>()->Rectangle();
        List->Fill();
        for (int row = 0; row < Rows; ++row) {
            auto group = Object::Create("Row", &List->Owner())->Add<HorizontalLayoutGroup>();
            group->SetSpacing(4);
            for (int item = 0; item < ItemsInRow; ++item) {
                auto element = Object::Create("Item", &group->Owner())->Add<LayoutElement>();
                element->SetPreferredWidth(static_cast<float>(40 + item));
                element->SetPreferredHeight(20);
                // Only the fourth item of a row is flexible, so it alone takes the width that the
                // others leave.
                element->SetFlexibleWidth(item == 3 ? 1.0f : 0.0f);
            }
        }
    }
    ~TestScreen() { StopEngine(); }
};

// The same sizes and places, computed over plain arrays.
void LayOutBareArrays(benchmark::State& state) {
    struct Item {
        float Preferred, Flexible, X, Width, Y;
    };
    std::vector<Item> items(Rows * ItemsInRow);
    for (std::size_t i = 0; i < items.size(); ++i)
        items[i] = {static_cast<float>(40 + i % ItemsInRow), i % ItemsInRow == 3 ? 1.0f : 0.0f, 0, 0, 0};
    for (auto _ : state) {
        for (int row = 0; row < Rows; ++row) {
            Item* first = &items[static_cast<std::size_t>(row * ItemsInRow)];
            float preferred = 4 * (ItemsInRow - 1), flexible = 0;
            for (int i = 0; i < ItemsInRow; ++i) preferred += first[i].Preferred, flexible += first[i].Flexible;
            float x = 0;
            for (int i = 0; i < ItemsInRow; ++i) {
                // The widths 40 to 48 add up to 396, the eight gaps to 32: of 1920 there remain
                // 1492. The fourth item becomes 43 + 1492 = 1535 wide, and the last one ends
                // exactly at 1920. Without a flexible item this would divide by zero.
                first[i].Width = first[i].Preferred + first[i].Flexible * (1920 - preferred) / flexible;
                first[i].X = x;
                first[i].Y = static_cast<float>(row * 20);
                x += first[i].Width + 4;
            }
        }
        benchmark::DoNotOptimize(items.data());
        // Makes the compiler treat the results as read, or it could drop stores that the next pass
        // overwrites.
        benchmark::ClobberMemory();
    }
}
BENCHMARK(LayOutBareArrays);

// Everything anew, as after filling a list.
void LayOut500Elements(benchmark::State& state) {
    const TestScreen screen;
    for (auto _ : state) Layout::RebuildNow(*screen.List);
}
BENCHMARK(LayOut500Elements);

// The width changes every time, so that every element moves.
void LayOut500MovingElements(benchmark::State& state) {
    const TestScreen screen;
    // The first pass sets 1200, since this is only the value to switch away from.
    float width = 1000;
    for (auto _ : state) {
        screen.List->SetWidth(width = width == 1000 ? 1200 : 1000);
        Layout::UpdateAll();
    }
}
BENCHMARK(LayOut500MovingElements);

// The same quads, straight into the list.
void PaintBareQuads(benchmark::State& state) {
    DrawList list;
    for (auto _ : state) {
        list.Clear();
        for (int i = 0; i < Rows * ItemsInRow; ++i) list.AddQuad(nullptr, {static_cast<float>(i), 0, 40, 20}, {0, 0, 1, 1}, Color::White);
        benchmark::DoNotOptimize(list.Vertices().data());
    }
}
BENCHMARK(PaintBareQuads);

void Paint450Pictures(benchmark::State& state) {
    const TestScreen screen;
    // TestScreen gives a LayoutElement to the items but not to the rows, hence 450 pictures and
    // not 500.
    for (const auto& element : FindAll<LayoutElement>()) element->Owner().Add<Image>();
    Layout::UpdateAll();
    DrawList list;
    for (auto _ : state) {
        list.Clear();
        UiWalk::Paint(list);
        benchmark::DoNotOptimize(list.Vertices().data());
    }
}
BENCHMARK(Paint450Pictures);

// What a frame costs when nothing changed.
void LayOutNothing(benchmark::State& state) {
    const TestScreen screen;
    // Does the work left over from building the screen, so that the loop finds nothing to do.
    Layout::UpdateAll();
    for (auto _ : state) Layout::UpdateAll();
}
BENCHMARK(LayOutNothing);

}
