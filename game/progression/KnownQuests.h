#pragma once

// Quests that rules name by their id, called as their folders in content/quests.
namespace KnownQuests {

inline constexpr int LightInTheWindow = 1001, WhatMends = 1002, ThreeKnocks = 1003, TheHuntingBoard = 2024;
// The part of LightInTheWindow in which the player takes up something with each hand.
inline constexpr int Arming = 3;

}
