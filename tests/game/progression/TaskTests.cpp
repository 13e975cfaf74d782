// The papers that ask something of a day: whoever does what one says sees it done, and is paid.
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/AutoBattler.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePhase.h"
#include "game/battles/BattleTurnManager.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/progression/Challenge.h"
#include "game/progression/ChallengeManager.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestSolutionQuality.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/Ability.h"
#include "game/world/characters/NPCManager.h"
#include "tests/game/PlayerByHimself.h"

using Battles::BattleController;
using Challenges::ChallengeManager;
using QuestSystem::QuestManager, QuestSystem::QuestSolutionQuality;

// Lets the clock run from day to day until the wanted task is drawn, does the deed in the real
// game and checks the pay and the save.
class TaskTests : public PlayerByHimself {
protected:
    // The values are the ids of the challenges, 1 to 5. They are compared with ID() and used to
    // look up both the challenge and its saved state, so their order matters.
    enum Task { Beasts = 1, Men, Sword, Smite, Quest };

    static Engine::Ref<Character::Player> Self() { return Services::Instance->CurrentPlayer; }
    static QuestManager& Quests() { return *Services::Instance->QuestManager; }
    static int Asked() { return ChallengeManager::Instance->GetTodaysChallengeFromMutuallyExclusiveGroup("daily")->ID(); }
    void NextDay() {
        Clock.SetUtcTicks(Engine::DateTime::UtcNow().AddDays(1).Ticks());
        Wait(1);
    }
    // The limit of 100 days keeps a task that is never drawn from looping forever. A failed ASSERT
    // leaves only this helper, not the test that called it.
    void WaitForTheDayOf(Task task) {
        for (int days = 0; Asked() != task; ++days) {
            ASSERT_LT(days, 100) << "nobody ever asks for " << task;
            NextDay();
        }
    }
    void StrikeWithSmite() {
        const auto fight = BattleController::PVEInstance;
        const auto smite = Skills::SkillRepository::GetInstance()->GetSkill<Skills::Abilities::Ability>(Skills::SkillID::Smite);
        // The test has to choose the ability itself, so the automatic fighter is off until the
        // fight is over.
        Util::CustomPrefs::SetBool(Battles::AutoBattler::SwitchKey, false);
        const auto& npcs = Character::NPCManager::Instance->AllNpcs();
        // The cast gives null for an NPC that isn't an enemy, hence the check before its id and
        // spawn state are read.
        const auto rat = std::ranges::find_if(npcs, [](const auto& npc) {
            const auto enemy = Engine::RefCast<Character::Enemy>(npc);
            return enemy && enemy->NpcID() == Character::NpcID::Rat && enemy->EnemySpawnState() == Character::EnemySpawnState::Spawned;
        });
        ASSERT_NE(rat, npcs.end());
        // Standing where the rat stands is enough to begin the fight; nothing here starts it
        // directly.
        Self()->Owner().SetPosition((*rat)->Owner().Position());
        Until("a fight", [&] { return fight->IsBattleActive(); });
        while (fight->IsBattleActive()) {
            if (fight->BattlePhase() == Battles::BattlePhase::Decision && fight->TurnManager()->GetTurnCharacter() == Self()) {
                // With one health left, the next Smite is the blow that kills. It is chosen only
                // in the decision phase of the player's own turn; otherwise the loop looks again
                // after 0.2.
                fight->Opponent->SetHealth(1);
                fight->ChooseAbility(smite);
            }
            Wait(0.2);
        }
        Util::CustomPrefs::SetBool(Battles::AutoBattler::SwitchKey, true);
        Until("the end of it", &PlayerByHimself::IsFree);
    }
};

TEST_F(TaskTests, WhoeverDoesWhatAPaperSaysIsPaid) {
    BeginAt(12);  // with a sword
    Engine::Object::Create("Backend")->Add<Backend::FirebaseWrapper>();
    const std::pair<Task, std::function<void()>> deeds[] = {
        {Beasts, [&] { Hunt(Character::NpcID::Rat); }},
        {Men, [&] { Hunt(Character::NpcID::Bandit); }},
        {Sword, [&] { Hunt(Character::NpcID::Rat); }},
        {Smite, [&] { StrikeWithSmite(); }},
        {Quest, [&] { Quests().CompleteQuest(2001, QuestSolutionQuality::Common); }},
    };
    for (const auto& [task, deed] : deeds) {
        SCOPED_TRACE(task);
        WaitForTheDayOf(task);
        const auto paper = ChallengeManager::Instance->GetChallenge(task);
        ASSERT_EQ(paper->State, Challenges::ChallengeState::Ongoing) << paper->GetDescription();
        // One deed may not be enough, so it is repeated up to six times. The first needs no rest
        // before it.
        for (int times = 0; !paper->AreRequirementsMet(); ++times) {
            ASSERT_LT(times, 6) << paper->GetDescription();
            if (times > 0) Rest();  // and whoever fell is back
            deed();
        }
        // Nothing in the test claims the reward: it has to come by itself once the requirements
        // are met.
        Until("its pay", [&] { return paper->IsClaimed(); });
        Wait(0.5);
        EXPECT_TRUE(Core::SaveManager::Instance->LastSavedDataDTO()->challengesSaveData->Get(task)) << "a phone may end the game now";
    }
}

TEST_F(TaskTests, NobodyIsAskedForAQuestWhenNoneIsLeft) {
    Begin();
    WaitForTheDayOf(Quest);
    // The last one ends on such a day: it still counts.
    for (const auto& quest : Quests().Quests()) {
        // Finishing quests, even the very last, must not exchange the paper that was drawn for the
        // day.
        Quests().CompleteQuest(quest, QuestSolutionQuality::Common);
        ASSERT_EQ(Asked(), Quest) << quest->id;
    }
    // With every quest completed the draw has to pass over this task, and each of the 60 days is a
    // new draw that could bring it back.
    for (int day = 0; day < 60; ++day) {
        NextDay();
        ASSERT_NE(Asked(), Quest) << day;
    }
}
