/*
 * Sets up the small world that the fight tests share and gives them the means to steer a fight.
 * The constructor writes the wolves into the world's text, lets the world settle and then fetches
 * the controller and the player. A test starts a fight itself and then alternates between waiting
 * for the player's turn and striking. Time passes only while waiting, so a blow shows no result
 * before the next wait.
 */
#pragma once
#include "engine/object/Scene.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/world/characters/Enemy.h"
#include "tests/game/WorldTest.h"

// A small world with both battles, the player and as many wolves as a test wants.
class FightTest : public WorldTest {
protected:
    explicit FightTest(int wolves = 1, const std::string& hero = {}) {
        if (!hero.empty()) Hero = hero;
        std::string world = "  Fights: {template: templates/Fights}\n  People: {NPCManager: }\n";
        for (int i = 1; i <= wolves; ++i) {
            const std::string number = std::to_string(i);
            // The number is the x coordinate as well: Wolf 3 stands at 3 1, and no two share a
            // place.
            world += "  Wolf " + number + ": {position: " + number + " 1, Body: {_gravityScale: 0}, Enemy: {_name: Wolf " + number +
                ", _npcID: Wolf, _characterStats: {_maxHealth: 30, _experience: 5, _primaryCurrency: 7}}}\n";
        }
        StartWorld(1, world);
        SettleWorld();
        Seconds(2);
        for (int i = 1; i <= wolves; ++i) Wolves.push_back(FindWolf("Wolf " + std::to_string(i)));
        Fight = Battles::BattleController::PVEInstance;
        Player = Services::Instance->Player;
    }

    static Engine::Ref<Character::Enemy> FindWolf(const std::string& name) {
        for (const auto& wolf : Engine::FindAll<Character::Enemy>(true))
            if (wolf->Owner().Name() == name) return wolf;
        return {};
    }
    // Counts from 1, like the names; at() throws for a number beyond those made.
    Engine::Ref<Character::Enemy> Wolf(int number = 1) { return Wolves.at(static_cast<std::size_t>(number - 1)); }

    // Until somebody may decide, or the fight is over.
    bool WaitForPlayersTurn() {
        // Gives up after 3600 frames, so false can also mean a fight that hangs.
        for (int frame = 0; frame < 60 * 60 && Fight->IsBattleActive(); ++frame) {
            // A turn that is already ending doesn't count, even while the phase still reads
            // Decision.
            if (Fight->BattlePhase() == Battles::BattlePhase::Decision && !Fight->PlayerHasChosenActionThisTurn && !Fight->IsPerforming &&
                Fight->LastTurnThatEndedOrIsEnding != Fight->TurnManager()->CurrentTurn &&
                Fight->TurnManager()->GetTurnCharacter() == Player)
                return true;
            Frames(1);
        }
        return false;
    }
    void Strike(HeldInHand hand = HeldInHand::Right) { Fight->ChooseAttack(hand, 0); }
    // Strikes until the end.
    void FightOn() {
        while (WaitForPlayersTurn()) Strike();
    }

    Engine::Ref<Battles::BattleController> Fight;
    Engine::Ref<Character::Player> Player;
    std::vector<Engine::Ref<Character::Enemy>> Wolves;
};
