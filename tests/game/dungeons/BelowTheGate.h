/*
 * Gives dungeon tests short ways to the running dungeon manager, its room, the player in it and
 * the interface, and ends a fight by signal instead of blows. Each accessor looks its object up
 * anew, so a test that has loaded another room gets the new one by asking again.
 */
#pragma once
#include "game/backend/MatchType.h"
#include "game/battles/BattleController.h"
#include "game/character/DungeonPlayer.h"
#include "game/core/Services.h"
#include "game/core/signals/BattleSignals.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManager.h"
#include "game/presentation/UIManager.h"
#include "game/world/characters/Enemy.h"

// What tests of a dungeon run speak of.
struct BelowTheGate {
    static World::Dungeons::DungeonManager& Dungeons() { return *World::Dungeons::DungeonManager::Instance; }
    static World::Dungeons::Dungeon& Room() { return *Dungeons().CurrentDungeon; }
    static Engine::Ref<Character::DungeonPlayer> Diver() { return Services::Instance->DungeonPlayer; }
    static UIManager& Interface() { return *Services::Instance->UIManager(); }

    // A fight ends, without one: so many enemies of the room are dead.
    static void WinAgainst(std::size_t enemies) {
        const auto fight = Engine::FindFirst<Battles::BattleController>();
        fight->Player = Diver();
        // The enemies have to be dead before the signal goes out, since its listeners meet the
        // room as it is then. The count may be at most the size of Enemies.
        for (std::size_t i = 0; i < enemies; ++i) Room().Enemies[i]->SetHealth(0);
        Core::Signals::Signals::Get<Core::Signals::OnBattleFinished>().Dispatch(fight, Backend::MatchType::FRIENDLY);
    }
};
