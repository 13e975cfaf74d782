#include "engine/object/Slabs.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

namespace {

struct Thing {
    std::size_t Size;
    unsigned char Mark;
    unsigned char* Place;
};

}

TEST(SlabsTests, NobodyWritesIntoAnothersPlace) {
    static auto& slabs = *new Engine::Slabs();  // lives as long as the program, like the game's own
    std::vector<Thing> things;
    const auto take = [&](int count) {
        for (int i = 0; i < count; ++i) {
            const std::size_t size = std::vector<std::size_t>{8, 200, 208, Engine::Slabs::Largest}[static_cast<std::size_t>(i % 4)];
            things.push_back({size, static_cast<unsigned char>(i), static_cast<unsigned char*>(slabs.Take(size))});
            EXPECT_EQ(reinterpret_cast<std::uintptr_t>(things.back().Place) % 16, 0);
            std::memset(things.back().Place, i, size);
        }
    };
    // More than fit on one slab, some of which go, then newcomers, then nobody is left and all begins anew.
    for (int round = 0; round < 2; ++round) {
        take(8000);
        std::vector<Thing> staying;
        for (std::size_t i = 0; i < things.size(); ++i)
            if (i % 7 < 3 || i > 6000) slabs.GiveBack(things[i].Place);
            else staying.push_back(things[i]);
        things = std::move(staying);
        take(3000);
        for (const Thing& thing : things) {
            for (std::size_t i = 0; i < thing.Size; ++i) ASSERT_EQ(thing.Place[i], thing.Mark);
            slabs.GiveBack(thing.Place);
        }
        things.clear();
    }
}
