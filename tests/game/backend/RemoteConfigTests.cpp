/*
 * Checks how settings from the server, the copy kept in CustomPrefs and the built-in values take
 * each other's place, and that the list of blocked players survives a restart. Start() begins the
 * game anew, either puts a configuration on the simulated server or makes it unreachable, and
 * gives the manager once it is ready. Since the stored preferences last through a restart, a start
 * without a server shows what was kept from the one before.
 */
#include "game/backend/BlockedPlayersManager.h"
#include "game/backend/RemoteConfigManager.h"
#include "game/character/NpcID.h"
#include "game/core/CustomPrefs.h"
#include "tests/game/backend/BackendTest.h"

#include <fstream>

using Backend::BlockedPlayersManager;
using Backend::RemoteConfigManager;
using Character::NpcID;
using Util::CustomPrefs;

class RemoteConfigTests : public BackendTest {
protected:
    // Starts the game anew with these values on the server; none: the server can't be reached.
    RemoteConfigManager& Start(const char* serverValues) {
        Restart();
        // The file has to be there before the manager is added, and the second below gives the
        // manager time to fetch it.
        if (serverValues) std::ofstream(DataFolder / "cloud" / "remote-config.json") << serverValues;
        else Engine::Cloud::Simulated.IsUnreachable = true;
        auto manager = Engine::Object::Create("Settings")->Add<RemoteConfigManager>();
        Seconds(1);
        EXPECT_TRUE(manager->IsInitialized());
        EXPECT_FALSE(manager->Busy());
        // The manager belongs to the game that was just started, so use the reference only until
        // the next Start().
        return *manager;
    }
};

TEST_F(RemoteConfigTests, WhatTheServerSaidHoldsWithoutItToo) {
    EXPECT_EQ(
        Start(
            R"({"chat_enabled":false,"gold_drop_multiplier":2,"shard_drop_multiplier":-3.0,"low_memory_threshold":512.5,"start_scene_info_text":"Hello"})")
            .GetTestValue(),
        "server");
    // The second start can't reach the server, so the values come from the copy the first one
    // left. pvp_enabled was not in it and keeps its built-in value.
    auto& offline = Start(nullptr);
    EXPECT_FALSE(offline.IsChatEnabled());
    EXPECT_TRUE(offline.IsPvpEnabled());
    EXPECT_EQ(offline.GetGoldMultiplier(), 2);
    EXPECT_EQ(offline.GetShardMultiplier(), 0) << "a fight never costs anything";
    // 512.5 loses its fraction.
    EXPECT_EQ(offline.GetLowMemoryThreshold(), 512);
    EXPECT_EQ(offline.GetTestValue(), "server");

    EXPECT_TRUE(offline.ShouldShowStartSceneInfo());
    offline.MarkStartSceneInfoAsShown();
    // The mark outlasts the restart, and the text is still "Hello". A new text, as in the next
    // line, is shown again.
    EXPECT_FALSE(Start(nullptr).ShouldShowStartSceneInfo());
    EXPECT_TRUE(Start(R"({"start_scene_info_text":"News","low_memory_threshold":1e300})").ShouldShowStartSceneInfo());
    // 1e300 fits into no integer. It must end as a large threshold, not wrap around to a small or
    // negative one.
    EXPECT_GT(RemoteConfigManager::Instance->GetLowMemoryThreshold(), 100'000);
}

TEST_F(RemoteConfigTests, WithoutAnyWordTheBuiltInValuesHold) {
    auto& manager = Start(nullptr);
    EXPECT_TRUE(manager.IsChatEnabled());
    EXPECT_EQ(manager.GetBloodstoneMultiplier(), 1);
    EXPECT_EQ(manager.GetLowMemoryThreshold(), 500);
    EXPECT_EQ(manager.GetTestValue(), "local");
    // A damaged copy, or one of another time, spoils nothing.
    CustomPrefs::SetString("CachedRemoteConfig", R"({"chat_enabled":false,"pvp_enabled":"no","low_memory_threshold":7})");
    // The copy is judged value by value. false is taken for the chat, "no" is not a boolean, and 7
    // gives way to the built-in 500.
    auto& later = Start(nullptr);
    EXPECT_FALSE(later.IsChatEnabled());
    EXPECT_TRUE(later.IsPvpEnabled());
    EXPECT_EQ(later.GetLowMemoryThreshold(), 500);
    // Text that is no JSON at all is dropped as a whole, so the chat is on again.
    CustomPrefs::SetString("CachedRemoteConfig", "{broken");
    EXPECT_TRUE(Start(nullptr).IsChatEnabled());

    auto second = Engine::Object::Create("Second");
    second->Add<RemoteConfigManager>();
    // Read after the second manager was added: had that one taken over the instance, this
    // reference would die with its object and the last check would fail.
    const auto first = RemoteConfigManager::Instance;
    Frames(2);
    EXPECT_FALSE(second);
    EXPECT_TRUE(first && first == RemoteConfigManager::Instance);
}

TEST_F(RemoteConfigTests, EnemiesChangeWithinLimits) {
    // The overrides are a string with JSON inside, hence the double escaping. Goblin's 50 and 0
    // are brought to the limits 10 and 0.1. "5" names an enemy by number, and its missing damage
    // counts as 1. "goblin" in small letters and the unknown "Nobody" change nothing.
    auto& manager = Start(
        R"({"enemy_stat_overrides":"{\"Goblin\":{\"maxHealth\":50,\"damage\":0},\"5\":{\"maxHealth\":2},\"goblin\":{\"damage\":3},\"Nobody\":{\"damage\":3}}"})");
    const auto goblin = manager.GetEnemyOverrides(NpcID::Goblin), other = manager.GetEnemyOverrides(static_cast<NpcID>(5));
    EXPECT_EQ(goblin.ToString(), "EnemyOverrideData(maxHealth: 10, damage: 0.1)");
    EXPECT_EQ(other.ToString(), "EnemyOverrideData(maxHealth: 2, damage: 1)");
    EXPECT_FALSE(manager.HasEnemyOverrides(NpcID::Wolf));
    EXPECT_EQ(manager.GetEnemyOverrides(NpcID::Wolf).damage, 1);
    // A string that isn't JSON gives no overrides at all.
    EXPECT_FALSE(Start(R"({"enemy_stat_overrides":"all of them"})").HasEnemyOverrides(NpcID::Goblin));
}

TEST_F(RemoteConfigTests, WhatThePlayerHasSetStays) {
    CustomPrefs::SetBool("TapToMove", false);
    CustomPrefs::Save();
    Start(R"({"default_tap_to_move":true,"default_auto_battle_enabled":true})");
    // The fallback is true, so false can only come from the stored value. Auto battle was not set
    // by the player and takes the server's default.
    EXPECT_FALSE(CustomPrefs::GetBool("TapToMove", true));
    EXPECT_TRUE(CustomPrefs::GetBool("Auto Battle Setting"));
}

TEST_F(RemoteConfigTests, BlockedPlayersStayBlocked) {
    // Init() empties the list in memory and Load() reads the stored one, so that afterwards only
    // what was written counts.
    const auto restart = [] {
        BlockedPlayersManager::Init();
        BlockedPlayersManager::Load();
    };
    restart();
    BlockedPlayersManager::BlockPlayer("Ann");
    BlockedPlayersManager::BlockPlayer("Ann");
    BlockedPlayersManager::BlockPlayer("bob");
    BlockedPlayersManager::UnblockPlayer("bob");
    // Blocking Ann twice leaves one entry, and bob is gone again.
    EXPECT_EQ(CustomPrefs::GetString("BlockedPlayers"), R"(["Ann"])");
    restart();
    EXPECT_TRUE(BlockedPlayersManager::IsPlayerBlocked("Ann"));
    EXPECT_FALSE(BlockedPlayersManager::IsPlayerBlocked("ann"));
    // A null, a list that breaks off and a map in place of a list each give an empty list instead
    // of an error.
    for (const char* damaged : {"null", "[1", R"({"a":1})"}) {
        CustomPrefs::SetString("BlockedPlayers", damaged);
        restart();
        EXPECT_FALSE(BlockedPlayersManager::IsPlayerBlocked("Ann")) << damaged;
    }
}
