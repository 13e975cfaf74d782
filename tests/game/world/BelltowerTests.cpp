/*
 * Rings each bell tower of the entered world with the player placed one unit below it, and expects
 * five different blessings in all; they are gathered in a set, so two towers with the same one
 * count once.
 */
#include "engine/object/Scene.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/world/areas/Belltower.h"
#include "game/world/areas/BelltowerBuff.h"
#include "tests/game/WorldTest.h"

class BelltowerTests : public WorldTest {};

TEST_F(BelltowerTests, TheValleysBellsGiveAllBlessings) {
    EnterWorld();
    const auto player = Services::Instance->Player;
    std::set<World::BelltowerBuff> blessings;
    for (const auto& tower : Engine::FindAll<World::Belltower>()) {
        player->Owner().SetPosition(tower->Owner().Position() - Engine::Vector3(0, 1, 0));
        player->SetBelltowerBuff(World::BelltowerBuff::None);  // else he is asked whether he wants another one
        tower->RingBell();
        Seconds(10);
        blessings.insert(player->BelltowerBuff);
    }
    EXPECT_EQ(blessings.size(), 5u);
}
