/*
 * Sets up the challenges, connects them to saving and loading, and picks the one of a group that
 * counts today. Setup waits until the services have started; from then on the player's killing
 * blows are added to the daily stats of the current save. The pick is not stored: each question
 * draws it again from the group's name and the date, which gives the same sequence of draws all
 * day.
 */
#include "game/progression/ChallengeManager.h"

#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/battles/BattleController.h"
#include "game/character/Damage.h"
#include "game/character/Player.h"
#include "game/core/RandomStateScope.h"
#include "game/core/Services.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/progression/Challenge.h"
#include "game/skills/SkillID.h"
#include "game/skills/abilities/Ability.h"
#include "game/skills/abilities/AbilityData.h"

#include <algorithm>

REFLECT(Challenges::ChallengeManager, Engine::Component)
    FIELD(_challenges)
END

namespace Challenges {

using ::Core::SaveManager;
using ::Core::Signals::Signals;

Engine::Ref<ChallengeManager> ChallengeManager::Instance;

void ChallengeManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

void ChallengeManager::OnStarted() {
    Component::OnStarted();
    StartRoutine(SetupWhenWorldHasStarted());
}

Engine::Routine ChallengeManager::SetupWhenWorldHasStarted() {
    co_await Engine::Until([] { return !::Services::IsStarting; });
    _isSetUp = true;
    for (const auto& challenge : _challenges) challenge->Setup();
    SaveManager::Instance->AddOnSaveListener(Engine::Bind<&ChallengeManager::OnSave>(this));
    SaveManager::Instance->AddOnLoadListener(Engine::Bind<&ChallengeManager::OnLoad>(this));
    Signals::Get<::Core::Signals::OnCharacterTookDamage>().AddListener(Engine::Bind<&ChallengeManager::OnCharacterTookDamage>(this));
}

void ChallengeManager::OnDestroyed() {
    Component::OnDestroyed();
    // When destroyed while still waiting for the services, the challenges were never set up and
    // there is nothing to undo.
    if (!_isSetUp) return;
    for (const auto& challenge : _challenges) challenge->Cleanup();
}

// A document may come without this map, and the challenges dereference it both when saving and
// when loading.
static void EnsureMap(SaveDataDTO& document) {
    if (!document.challengesSaveData) document.challengesSaveData = NewSaveMap<int, std::optional<Engine::DateTime>>();
}
void ChallengeManager::OnSave(Engine::Shared<SaveDataDTO> document) {
    EnsureMap(*document);
    for (const auto& challenge : _challenges) challenge->SaveData(*document);
}
void ChallengeManager::OnLoad(Engine::Shared<SaveDataDTO> document) {
    EnsureMap(*document);
    for (const auto& challenge : _challenges) challenge->LoadSaveData(*document);
}

// --- questions ---

Engine::Shared<Challenge> ChallengeManager::GetChallenge(int id) const {
    const auto found = std::ranges::find_if(_challenges, [id](const auto& challenge) { return challenge->ID() == id; });
    return found == _challenges.end() ? nullptr : *found;
}

std::vector<Engine::Shared<Challenge>> ChallengeManager::GetChallengesInMutuallyExclusiveGroup(const std::string& groupName) const {
    std::vector<Engine::Shared<Challenge>> group;
    for (const auto& challenge : _challenges)
        if (challenge->IsPartOfMutuallyExclusiveGroup() && challenge->MutuallyExclusiveGroupName() == groupName) group.push_back(challenge);
    return group;
}

// The same number on every run and every device.
static std::uint32_t StableNumber(const std::string& text) {
    // This is the 32-bit FNV-1a hash. Unsigned overflow wraps by definition, and the cast gives
    // letters above 127 the same value whether char is signed or not; std::hash promises no such
    // stability between platforms.
    std::uint32_t hash = 2166136261u;
    for (const char letter : text) hash = (hash ^ static_cast<unsigned char>(letter)) * 16777619u;
    return hash;
}

Engine::Shared<Challenge> ChallengeManager::GetTodaysChallengeFromMutuallyExclusiveGroup(const std::string& groupName) const {
    // A copy, so the erasing below leaves _challenges alone. The draw depends on the order in this
    // list: adding or moving a challenge of the group can change today's result.
    auto group = GetChallengesInMutuallyExclusiveGroup(groupName);
    const auto day = static_cast<std::uint32_t>(Engine::DateTime::Today().Ticks());
    ::Util::RandomStateScope scope(static_cast<int>(StableNumber(groupName) + day));
    // One that cannot be done is struck out and the draw repeated among the rest: of three, a
    // failed first draw leaves two. If none can be done, the result is empty and the whole group
    // becomes inactive.
    while (!group.empty()) {
        const auto drawn = group.begin() + Engine::Random::Range(0, static_cast<int>(group.size()));
        if ((*drawn)->CanBeDone()) return *drawn;
        group.erase(drawn);
    }
    return {};
}

bool ChallengeManager::IsAnyChallengeUnclaimed() const {
    return std::ranges::any_of(
        _challenges, [](const auto& challenge) { return challenge->State == ChallengeState::Completed && !challenge->IsClaimed(); });
}

// --- counting ---

void ChallengeManager::OnCharacterTookDamage(::Character::Damage damage) {
    const auto player = ::Character::Player::Current();
    // Only a blow that leaves the target without health counts, dealt by the player to somebody
    // else.
    if (!damage.Target || damage.Target->Health() > 0 || damage.Target == player || damage.Source != player) return;
    DailyStats& today = *SaveManager::Instance->SaveDataDTO->dailyStats;
    const auto& attack = damage.AttackResult;
    if (damage.DamageSourceType == ::Character::DamageSourceType::Direct && attack.weapon && attack.weapon->item) {
        const auto weapon = attack.weapon->item->GetHandHeldType();
        today.SetHandHeldKills(weapon, today.GetHandHeldKills(weapon) + 1);
    }
    const auto count = [&today](::Skills::SkillID skill) { today.SetSkillKills(skill, today.GetSkillKills(skill) + 1); };
    // A blow without a skill counts for the weapon alone, even while an ability is under way.
    if (attack.skillId == ::Skills::SkillID::None) return;
    count(attack.skillId);
    // Some abilities are made of plain blows, and their results are those of the blows.
    const auto fight = ::Battles::BattleController::Instance;
    const auto ability = fight ? fight->CurrentAbility : nullptr;
    // One kill can count three times: for the weapon, for the skill of the blow and for the
    // ability around it. Comparing the ids keeps the same skill from counting twice, and the
    // source check leaves out an ability of somebody else during which the player happens to kill.
    if (ability && ability->SkillID() != attack.skillId && ability->InstanceData()->Source == player) count(ability->SkillID());
}

}
