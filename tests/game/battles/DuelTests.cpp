// A duel as one of the two games sees it. The server's messages are the test's.
#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/battles/statuseffects/StunnedStatusEffect.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/signals/BattleSignals.h"
#include "game/items/EquipmentType.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/Ability.h"
#include "tests/game/WorldTest.h"

using Backend::ActiveMatchMessage, Backend::MatchState;
using Battles::BattleController, Battles::BattlePhase;

// Plays a duel in which the test writes the messages a server would send. Match builds the state
// after a given number of turns, QueueActiveMatchMessage delivers it, and WaitForTurn runs frames
// until the duel stands at the next decision. His own turns are the odd ones: they are first
// announced by TakeTurnInActivePvpMatch and played when the message brings them back, while the
// rival's even turns come by message alone. A witness counts the abilities about to be performed,
// which tells whether a turn did anything.
class DuelTests : public WorldTest {
protected:
    DuelTests() {
        StartWorld(1, "  Fights: {template: templates/Fights}\n  Backend: {FirebaseWrapper: }\n");
        SettleWorld();
        Seconds(2);
        Me = Backend::FirebaseWrapper::Instance->UserID();
        Duel = BattleController::PVPInstance;
        // Member initialisers run before the constructor's body, so the witness exists here
        // although it is declared last.
        Core::Signals::Signals::Get<Core::Signals::PrePerformAbility>().AddListener(Engine::Bind<&Witness::See>(_witness.Get()));
    }

    // The match after so many turns, the last of which was this one.
    Engine::Shared<ActiveMatchMessage> Match(int turnIndex, std::vector<std::string> actions = {}) const {
        const auto match = Engine::MakeShared<ActiveMatchMessage>();
        match->id = "match";
        match->randomSeed = 7;
        match->turnIndex = turnIndex;
        // Index 0 is the match before any turn, which opens turn 1. The message with index 1
        // carries what was done in turn 1 and leads to turn 2.
        match->matchState = turnIndex == 0 ? MatchState::STARTED : MatchState::ACTIVE;
        match->playerA.uid = match->currentTurn = Me;
        match->playerB.uid = "rival";
        match->playerA.onlineCharacterDTO = match->playerB.onlineCharacterDTO = Services::Instance->Player->GetOnlineCharacterDTO();
        // The name carries a text tag, which the first test expects to be shown as plain letters.
        match->playerB.onlineCharacterDTO.Name = "<size=200>Rival";
        (*match->playerB.onlineCharacterDTO.LevelUpImprovements)[Character::CharacterLevelUpImprovement::None] = 3;  // nobody can choose it
        match->turnData.actions = std::move(actions);
        // Health is read at the moment of the call, so a message should be built when its turn has
        // been reached. Before the fight there is no opponent to ask.
        if (Duel->IsBattleActive()) {
            match->turnData.playerAHealthAtStart = Duel->Player->Health();
            match->turnData.playerBHealthAtStart = Duel->Opponent->Health();
        }
        return match;
    }
    // Wants exactly this turn: one that is already past is waited for in vain until 1800 frames
    // are over, and the result is false. It doesn't matter whose turn it is.
    bool WaitForTurn(int turn) {
        const auto isThere = [&] {
            return Duel->BattlePhase() == BattlePhase::Decision && Duel->TurnManager()->CurrentTurn == turn && !Duel->IsPerforming;
        };
        for (int frame = 0; frame < 60 * 30 && !isThere(); ++frame) Frames(1);
        return isThere();
    }

    std::string Me;
    Engine::Ref<BattleController> Duel;

    struct Witness : Engine::SharedObject {
        // Counts for either fighter, so the tests set the number back to zero right before the
        // turn they look at.
        void See(Engine::Shared<Skills::Abilities::Ability>) { ++Deeds; }
        int Deeds = 0;
    };
    const Engine::Shared<Witness> _witness = Engine::MakeShared<Witness>();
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
    // The same action as announced, now as the server's word; this is what plays it and leads to
    // turn 2.
    Duel->QueueActiveMatchMessage(Match(1, {"RegularWeaponAttack:Right:0"}));
    ASSERT_TRUE(WaitForTurn(2));
    Duel->QueueActiveMatchMessage(Match(1, {"SkipTurn"}));  // an old one
    Seconds(2);
    EXPECT_EQ(Duel->TurnManager()->CurrentTurn, 2);

    // Built while the duel still runs, so it carries the present health of both, and then changed
    // into the closing message.
    const auto end = Match(2);
    end->matchState = MatchState::COMPLETED;
    end->winner = Me;
    Duel->QueueActiveMatchMessage(end);
    for (int i = 0; i < 1000 && Duel->IsBattleActive(); ++i) Frames(1);
    EXPECT_FALSE(Duel->IsBattleActive());
    EXPECT_FALSE(world->IsPaused);
    // The world's own controller is the current one again, so the duel has left nothing behind
    // that would block it.
    EXPECT_EQ(BattleController::Instance, world);
    EXPECT_FALSE(BattleController::IsAnyBattleScheduled());
}

// His level follows from his experience, whatever else he says.
TEST_F(DuelTests, AnInventedCharacterHasNoMoreThanHisLevelGives) {
    using Character::CharacterLevelUpImprovement;
    const auto match = Match(0);
    auto& rival = match->playerB.onlineCharacterDTO;
    // Experience for level 3 against a claimed level of 50: the former has to win.
    rival.Experience = Character::Experience::GetCumulativeXpForLevel(3);
    rival.Level = 50;
    // A fresh map, so the entry that Match put in is gone and just the claims below are tested.
    rival.LevelUpImprovements = NewSaveMap<CharacterLevelUpImprovement, int>();
    for (const auto improvement : {CharacterLevelUpImprovement::Armor, CharacterLevelUpImprovement::MaxHealth})
        (*rival.LevelUpImprovements)[improvement] = 2;
    (*rival.LevelUpImprovements)[CharacterLevelUpImprovement::MaxDamage] = 1'000'000;
    rival.Skills = NewSaveMap<Skills::SkillID, int>();
    // Far more of each skill than any level pays for, so the cut must end exactly at the points he
    // has.
    for (const auto& skill : Skills::SkillRepository::GetInstance()->Skills()) (*rival.Skills)[skill->SkillID()] = 1'000'000;
    Duel->StartPvpFight(match);
    ASSERT_TRUE(WaitForTurn(1));
    // Three points are there to spend. Max health takes its 2, max damage gets the 1 that is left
    // of its million, and armor goes without. The order in which the claims were entered above
    // plays no part.
    const std::map<CharacterLevelUpImprovement, int> first{
        {CharacterLevelUpImprovement::MaxHealth, 2}, {CharacterLevelUpImprovement::MaxDamage, 1}, {CharacterLevelUpImprovement::Armor, 0}};
    const auto opponent = Engine::RefCast<Character::Player>(Duel->Opponent);
    EXPECT_EQ(opponent->LevelUpImprovements, first);
    EXPECT_EQ(opponent->GetSpentSkillPoints(), opponent->GetTotalSkillPoints());
}

// Whatever a stranger sends: both games do the same, and the fight goes on.
TEST_F(DuelTests, EachTurnIsDoneAsFarAsItCanBe) {
    // The struct has no name, so the rows reach its enumerators through the array itself. They are
    // constants, which makes this possible inside its own initialiser.
    static constexpr struct {
        std::initializer_list<const char*> Actions;
        // Blow means that at least one ability was performed; how many isn't compared. The two
        // columns differ for the pair of blows, which does something in a combo alone.
        enum { Nothing, Blow } InRegularTurn, InComboTurn;
    } Cases[] = {
        {{"SkipTurn", "RegularWeaponAttack:Right:0"}, Cases->Nothing, Cases->Nothing},
        {{"RegularWeaponAttack:Right:0"}, Cases->Blow, Cases->Blow},
        {{"RegularWeaponAttack:Left:0", "RegularWeaponAttack:Right:0"}, Cases->Nothing, Cases->Blow},
        {{"RegularWeaponAttack:Right:999"}, Cases->Nothing, Cases->Nothing},
        {{"RegularWeaponAttack:Right:-20"}, Cases->Nothing, Cases->Nothing},
        {{"RegularWeaponAttack:None:0"}, Cases->Nothing, Cases->Nothing},
        {{"RegularWeaponAttack:Right"}, Cases->Nothing, Cases->Nothing},
        {{"RegularSword", "Nonsense", "", "RegularWeaponAttack:Right:0"}, Cases->Blow, Cases->Blow},
        {{"RegularSword"}, Cases->Nothing, Cases->Nothing},
        {{"ConsumeConsumable"}, Cases->Nothing, Cases->Nothing},
        {{"BatSwarm"}, Cases->Nothing, Cases->Nothing},
        {{"Consume:Consumable5"}, Cases->Nothing, Cases->Nothing},
        {{"Consume:Everything"}, Cases->Nothing, Cases->Nothing},
        {{"Consume:"}, Cases->Nothing, Cases->Nothing},
        {{"Consume:A:B"}, Cases->Nothing, Cases->Nothing},
        {{}, Cases->Nothing, Cases->Nothing},
    };
    Duel->StartPvpFight(Match(0));
    // The last turn that was played, so the next one is turn + 1.
    int turn = 0;
    const auto play = [&](std::vector<std::string> actions) {
        ASSERT_TRUE(WaitForTurn(++turn));
        // The actions are still needed for the message, so they are copied here and moved only in
        // the line below.
        if (turn % 2 == 1) Duel->TakeTurnInActivePvpMatch(actions);
        Duel->QueueActiveMatchMessage(Match(turn, std::move(actions)));
    };
    // Each case is played in both kinds of turn. Turns are skipped until the next is his own and
    // of the wanted kind: after turn 2 that could be 3, and if 3 is of the other kind, 3 and 4 are
    // skipped and 5 is looked at.
    for (const auto& [actions, regular, combo] : Cases)
        for (const bool isCombo : {false, true}) {
            while (turn % 2 != 0 || Battles::BattleTurnManager::IsComboTurn(turn + 1) != isCombo) play({"SkipTurn"});
            ASSERT_TRUE(WaitForTurn(turn + 1));
            Duel->Player->SetCharacterStat(Character::CharacterStat::Focus, 60);
            // Healed before each case, or the blows of all the cases would add up and might end
            // the duel early.
            Duel->Opponent->SetHealth(Duel->Opponent->MaxHealth());
            _witness->Deeds = 0;
            play({actions.begin(), actions.end()});
            // Reaching the next turn is half of the test: even nonsense must not stop the fight.
            // It also makes sure that the turn is played out before the deeds are counted.
            ASSERT_TRUE(WaitForTurn(turn + 1));
            EXPECT_EQ(_witness->Deeds > 0, (isCombo ? combo : regular) == Cases->Blow)
                << (actions.size() > 0 ? *actions.begin() : "no action") << (isCombo ? " in a combo" : "");
        }
}

// His own game would never have let him.
TEST_F(DuelTests, WhoIsStunnedOrRootedStrikesNobody) {
    using namespace Battles::StatusEffects;
    using Effect = Engine::Shared<StatusEffect>;
    // Functions and not finished effects, because the fighters they need are there only after the
    // duel has started. The free case gives an empty one, and nothing is added.
    const std::pair<const char*, std::function<Effect()>> cases[] = {
        {"free", [] { return Effect(); }},
        {"stunned", [&] { return Engine::MakeShared<StunnedStatusEffect>(Duel->Player, Duel->Opponent); }},
        {"rooted", [&] { return Engine::MakeShared<AbilityStatusEffects::RootStatusEffect>(Duel->Player, Duel->Opponent, 1); }},
    };
    Duel->StartPvpFight(Match(0));
    // Here it is the turn to be played next, not the last one played as in the test above.
    int turn = 1;
    const auto play = [&](const char* action) {
        ASSERT_TRUE(WaitForTurn(turn));
        if (turn % 2 == 1) Duel->TakeTurnInActivePvpMatch({action});
        Duel->QueueActiveMatchMessage(Match(turn++, {action}));
    };
    // Skips to a turn of his own that is followed by a regular turn of the rival, so the blow
    // below is the rival's.
    for (const auto& [how, make] : cases) {
        while (turn % 2 == 0 || Battles::BattleTurnManager::IsComboTurn(turn + 1)) play("SkipTurn");
        ASSERT_TRUE(WaitForTurn(turn));
        // Given in the turn before the rival's, so that it is in force when his blow arrives.
        if (const Effect effect = make()) Duel->Opponent->AddStatusEffect(effect);
        play("SkipTurn");
        _witness->Deeds = 0;
        play("RegularWeaponAttack:Right:0");
        ASSERT_TRUE(WaitForTurn(turn));
        // Compared as a string, because two plain character pointers would be compared by address.
        EXPECT_EQ(_witness->Deeds > 0, how == std::string("free")) << how;
    }
}

TEST_F(DuelTests, ARecordBringsOnlyWhatOneCanHave) {
    const auto ring = [] {
        // Takes the first ring there is. Each call makes a new item for the same finger, so two
        // calls give two claims to one slot.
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
    const auto potions = Engine::MakeShared<PersistentItem>(Services::Instance->ItemRepository()->GetItem(34));
    potions->equippedInSlot = ItemSlotType::Consumable1;
    potions->StackCount = 1000;
    *rival.Equipment = {ring(), ring(), potions, Engine::MakeShared<PersistentItem>()};
    Duel->StartPvpFight(match);
    ASSERT_TRUE(WaitForTurn(1));
    const auto opponent = Engine::RefCast<Character::Player>(Duel->Opponent);
    // Of four entries two are left: one ring and the potion. The second ring finds its finger
    // taken, and the last entry names no item.
    ASSERT_EQ(opponent->Inventory.size(), 2u);
    // The potion has kept its place behind the ring, and of the claimed 1000 a single one remains.
    EXPECT_EQ(opponent->Inventory[1]->StackCount, 1);
    EXPECT_EQ(opponent->Health(), opponent->MaxHealth());
}
