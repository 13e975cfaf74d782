/*
 * Lets one holder use up the shared memory again and again, and checks what others still get.
 */
#include "engine/cloud/HeldMemory.h"

#include <gtest/gtest.h>

using Engine::HeldMemory;

TEST(HeldMemoryTests, WhateverTheGreedyHadIsThereForOthersOnceTheyAreGone) {
    constexpr std::size_t Much = 8'000'000;
    for (int attack = 0; attack < 1000; ++attack) {
        HeldMemory greedy, other, small;
        while (greedy.Take(Much)) {}
        EXPECT_FALSE(other.Take(Much));
        EXPECT_TRUE(small.Take(1000)) << "who holds little is always served";
        // A refused Take is given back like a granted one.
        other.GiveBack(Much);
        greedy.GiveBack(greedy.Bytes());
        EXPECT_TRUE(other.Take(Much));
        // Left full, so the next round depends on the destructors giving everything back.
        while (greedy.Take(Much)) {}
    }
    EXPECT_TRUE(HeldMemory().Take(Much));

    const auto ofAddress = std::make_shared<HeldMemory::Sum>();
    HeldMemory greedy(ofAddress), neighbour(ofAddress), other;
    while (greedy.Take(Much)) {}
    EXPECT_FALSE(neighbour.Take(Much));
    EXPECT_TRUE(other.Take(Much)) << "no address holds all there is";
}
