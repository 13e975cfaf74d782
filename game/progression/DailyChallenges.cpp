/*
 * Gives the day's challenges their numbers: progress comes from the daily stats in the save, and
 * the kill challenges also supply the localized name of what they count. No progress is kept in
 * these classes, so an answer is as current as the save itself. The header ties each kind to the
 * signal of its counter, and that signal calls UpdateState.
 */
#include "game/progression/DailyChallenges.h"

#include "engine/object/Reflect.h"
#include "game/character/CharacterArchetype.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/items/HandHeldType.h"
#include "game/items/TypeTables.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestType.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/world/objects/Reward.h"

// A kill challenge has one reflected field that says what to count. The other three follow a
// counter without a key and have no fields of their own.
REFLECT(Challenges::ArchetypeKillsChallenge, Challenges::Challenge)
    FIELD(_characterArchetype)
END
REFLECT(Challenges::WeaponKillsChallenge, Challenges::Challenge)
    FIELD(_handHeldType)
END
REFLECT(Challenges::SkillKillsChallenge, Challenges::Challenge)
    FIELD(_skillId)
END
REFLECT(Challenges::QuestsCompletedChallenge, Challenges::Challenge)
END
REFLECT(Challenges::PvpCompletedChallenge, Challenges::Challenge)
END
REFLECT(Challenges::PvpWinChallenge, Challenges::Challenge)
END

namespace Challenges {

using ::Character::CharacterArchetype;

// Goes through the save manager on each call instead of keeping the reference, so that stats
// replaced by another save aren't read by mistake. The manager and its data must exist before
// progress is asked for.
static const DailyStats& Today() { return *::Core::SaveManager::Instance->SaveDataDTO->dailyStats; }

// The braces give the enumeration its zero value until the reflected field is filled; without them
// it would be indeterminate.
ArchetypeKillsChallenge::ArchetypeKillsChallenge() : _characterArchetype{} {}
int ArchetypeKillsChallenge::Progress() const {
    // Humans are counted under an archetype of their own. With 3 Humanoid and 2 Human kills, a
    // Humanoid challenge stands at 5 and a Human one at 2.
    const int humans = _characterArchetype == CharacterArchetype::Humanoid ? Today().GetArchetypeKills(CharacterArchetype::Human) : 0;
    return Today().GetArchetypeKills(_characterArchetype) + humans;
}
std::string ArchetypeKillsChallenge::Counted() const {
    // The key ends in the enumerator's number, not its name, so renumbering the enumeration would
    // pick other texts.
    return ::Localization::LocalizationHelper::GetLocalizedString(
        "CharacterArchetype/" + std::to_string(static_cast<int>(_characterArchetype)));
}
std::vector<Challenge::Pay> ArchetypeKillsChallenge::PaySets() const { return {{40, 100, 3, 2}}; }

WeaponKillsChallenge::WeaponKillsChallenge() : _handHeldType{} {}
int WeaponKillsChallenge::Progress() const { return Today().GetHandHeldKills(_handHeldType); }
std::string WeaponKillsChallenge::Counted() const { return HandHeldTypeExtensions::GetLocalizedName(_handHeldType); }
std::vector<Challenge::Pay> WeaponKillsChallenge::PaySets() const { return {{40, 100, 3, 2}}; }

SkillKillsChallenge::SkillKillsChallenge() : _skillId{} {}
int SkillKillsChallenge::Progress() const { return Today().GetSkillKills(_skillId); }
std::string SkillKillsChallenge::Counted() const {
    const auto skill = ::Skills::SkillRepository::GetInstance()->GetSkill(_skillId);
    // An id that the repository doesn't know gives an empty name.
    return skill ? skill->GetName() : "";
}
std::vector<Challenge::Pay> SkillKillsChallenge::PaySets() const { return {{40, 100, 3, 2}}; }

// While a quest is left, and until the end of the day on which the last one was finished: that one is paid, too.
bool QuestsCompletedChallenge::CanBeDone() const {
    using ::QuestSystem::QuestManager, ::QuestSystem::QuestType;
    // Event and hidden quests don't count as left: if only such quests are open, the answer hangs
    // on today's count alone. That count is tested first, which spares the walk through the
    // quests.
    return Progress() > 0 || std::ranges::any_of(::Services::Instance->QuestManager->Quests(), [](const auto& quest) {
        return quest->questType != QuestType::Event && quest->questType != QuestType::Hidden && !QuestManager::IsQuestCompleted(quest->id);
    });
}
int QuestsCompletedChallenge::Progress() const { return Today().QuestsCompleted(); }
std::vector<Challenge::Pay> QuestsCompletedChallenge::PaySets() const { return {{5, 100, 4, 5}, {3, 20, 4, 3}}; }

int PvpCompletedChallenge::Progress() const { return Today().PvpParticipations(); }
std::vector<Challenge::Pay> PvpCompletedChallenge::PaySets() const { return {{5, 100, 6, 2}, {7, 200, 3, 5}}; }

int PvpWinChallenge::Progress() const { return Today().PvpWins(); }
std::vector<Challenge::Pay> PvpWinChallenge::PaySets() const { return {{20, 200, 3, 2}, {50, 500, 1, 1}}; }

}
