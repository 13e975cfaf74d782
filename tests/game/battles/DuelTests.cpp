// A duel as one of the two games sees it. The server's messages are the test's.
#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/items/EquipmentType.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "tests/game/WorldTest.h"

using Backend::ActiveMatchMessage, Backend::MatchState;
using Battles::BattleController, Battles::BattlePhase;

class DuelTests : public WorldTest {
protected:
    DuelTests() {
        StartWorld(1, "  Fights: {template: templates/Fights}\n  Backend: {FirebaseWrapper: }\n");
        SettleWorld();
        Seconds(2);
        Me = Backend::FirebaseWrapper::Instance->UserID();
        Duel = BattleController::PVPInstance;
    }

    // The match after so many turns, the last of which was this one.
    Engine::Shared<ActiveMatchMessage> Match(int turnIndex, std::vector<std::string> actions = {}) const {
        const auto match = Engine::MakeShared<ActiveMatchMessage>();
        match->id = "match";
        match->randomSeed = 7;
        match->turnIndex = turnIndex;
        match->matchState = turnIndex == 0 ? MatchState::STARTED : MatchState::ACTIVE;
        match->playerA.uid = match->currentTurn = Me;
        match->playerB.uid = "rival";
        match->playerA.onlineCharacterDTO = match->playerB.onlineCharacterDTO = Services::Instance->Player->GetOnlineCharacterDTO();
        match->playerB.onlineCharacterDTO.Name = "<size=200>Rival";
        match->turnData.actions = std::move(actions);
        if (Duel->IsBattleActive()) {
            match->turnData.playerAHealthAtStart = Duel->Player->Health();
            match->turnData.playerBHealthAtStart = Duel->Opponent->Health();
        }
        return match;
    }
    bool WaitForTurn(int turn) {
        const auto isThere = [&] {
            return Duel->BattlePhase() == BattlePhase::Decision && Duel->TurnManager()->CurrentTurn == turn && !Duel->IsPerforming;
        };
        for (int frame = 0; frame < 60 * 30 && !isThere(); ++frame) Frames(1);
        return isThere();
    }

    std::string Me;
    Engine::Ref<BattleController> Duel;
};

TEST_F(DuelTests, BothGamesPlayWhatTheServerSays) {
    const auto world = BattleController::PVEInstance;
    Duel->StartPvpFight(Match(0));
    ASSERT_TRUE(WaitForTurn(1));
    EXPECT_TRUE(world->IsPaused);
    EXPECT_EQ(Duel->Opponent->Name(), "<noparse><size=200>Rival</noparse>");

    Duel->TakeTurnInActivePvpMatch({"RegularWeaponAttack:Right:0"});
    Seconds(3);
    EXPECT_EQ(Duel->TurnManager()->CurrentTurn, 1) << "nothing is done before it comes back";
    Duel->QueueActiveMatchMessage(Match(1, {"RegularWeaponAttack:Right:0"}));
    ASSERT_TRUE(WaitForTurn(2));
    Duel->QueueActiveMatchMessage(Match(1, {"SkipTurn"}));  // an old one
    Seconds(2);
    EXPECT_EQ(Duel->TurnManager()->CurrentTurn, 2);

    const auto end = Match(2);
    end->matchState = MatchState::COMPLETED;
    end->winner = Me;
    Duel->QueueActiveMatchMessage(end);
    for (int i = 0; i < 1000 && Duel->IsBattleActive(); ++i) Frames(1);
    EXPECT_FALSE(Duel->IsBattleActive());
    EXPECT_FALSE(world->IsPaused);
    EXPECT_EQ(BattleController::Instance, world);
    EXPECT_FALSE(BattleController::IsAnyBattleScheduled());
}

TEST_F(DuelTests, NobodyDoesWhatHeCanNot) {
    Duel->StartPvpFight(Match(0));
    ASSERT_TRUE(WaitForTurn(1));
    Duel->TakeTurnInActivePvpMatch({"SkipTurn"});
    Duel->QueueActiveMatchMessage(Match(1, {"SkipTurn"}));
    ASSERT_TRUE(WaitForTurn(2));
    const int health = Duel->Player->Health();
    for (const char* action : {"RegularWeaponAttack:Right:999", "RegularSword", "Consume:Consumable5", "Consume:Everything"}) {
        Duel->QueueActiveMatchMessage(Match(2, {action}));
        Seconds(2);
        EXPECT_EQ(Duel->TurnManager()->CurrentTurn, 2) << action;
        EXPECT_EQ(Duel->Player->Health(), health) << action;
    }
    const auto desync = Match(2, {"SkipTurn"});
    desync->turnData.playerAHealthAtStart += 1;
    Duel->QueueActiveMatchMessage(desync);
    Seconds(2);
    EXPECT_EQ(Duel->TurnManager()->CurrentTurn, 2);
    Duel->QueueActiveMatchMessage(Match(2, {"SkipTurn"}));
    EXPECT_TRUE(WaitForTurn(3));
}

TEST_F(DuelTests, ARecordBringsOnlyWhatOneCanHave) {
    const auto ring = [] {
        for (const auto& item : Services::Instance->ItemRepository()->Items())
            if (item->ItemType == ItemType::Equipment && item->GetEquipmentType() == EquipmentType::Ring) {
                const auto worn = Engine::MakeShared<PersistentItem>(item);
                worn->equippedInSlot = ItemSlotType::Finger1;
                return worn;
            }
        throw Engine::ArgumentError("there is no ring");
    };
    const auto match = Match(0);
    auto& rival = match->playerB.onlineCharacterDTO;
    rival.Equipment = NewSaveList<Engine::Shared<PersistentItem>>();
    *rival.Equipment = {ring(), ring(), Engine::MakeShared<PersistentItem>()};
    Duel->StartPvpFight(match);
    ASSERT_TRUE(WaitForTurn(1));
    const auto opponent = Engine::RefCast<Character::Player>(Duel->Opponent);
    EXPECT_EQ(opponent->Inventory.size(), 1u);
    EXPECT_EQ(opponent->Health(), opponent->MaxHealth());
}
