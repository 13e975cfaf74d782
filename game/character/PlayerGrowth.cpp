/*
 * Turns the player's level, bought skills, skills lent by worn item sets, level-up choices and
 * bell blessing into points, stat modifications and signals. Bought and lent skill levels live in
 * separate maps, Skills and ItemSkills, so a change of clothes never touches what was paid for. A
 * change follows one path: alter the stored state, clear the cached stat modifications, then tell
 * the listeners, who may ask for the new values at once. Skill changes end by handing the current
 * skills to the passive instances, and losses also empty the slots that are now locked.
 */
#include "engine/object/Error.h"
#include "game/battles/statuseffects/BelltowerBuffStatusEffect.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatModification.h"
#include "game/character/CharacterTables.h"
#include "game/character/ModificationType.h"
#include "game/character/Player.h"
#include "game/core/HelperMethods.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/items/ItemSet.h"
#include "game/presentation/UIManager.h"
#include "game/progression/Achievement.h"
#include "game/progression/AchievementsManager.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/passives/CharacterStatPassiveSkill.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>
#include <numeric>

// What levels, points and bells make of the player.
namespace Character {

using ::Core::Signals::Signals;
using ::Skills::SkillID;
using ::Skills::SkillRepository;
using ::World::BelltowerBuffExtensions::GetCharacterStatModification;

// None when there is none.
static const ::Skills::Skill* Template(SkillID skill) {
    const auto skills = SkillRepository::GetInstance();
    return skills ? skills->GetSkill(skill).Get() : nullptr;
}

// Adds up the values of a map and ignores its keys. An empty map gives 0.
static int Sum(const auto& counts) {
    return std::accumulate(counts.begin(), counts.end(), 0, [](int sum, const auto& entry) { return sum + entry.second; });
}

// The sign that something waits for him.
static void UpdateLevelUpButton() {
    const auto interface = ::UIManager::Current();
    if (interface && interface->HUD) interface->HUD->UpdateLevelUpButton();
}

// --- skills ---

int Player::GetSkillLevel(SkillID skill, bool includeSkills, bool includeItems) const {
    // The two sources are added first and capped afterwards: 3 bought and 2 from items, with a
    // maximum of 4, give 4. A skill the repository doesn't know stays uncapped.
    const int level = (includeSkills ? Skills.Get(skill) : 0) + (includeItems ? ItemSkills.Get(skill) : 0);
    if (level == 0) return 0;
    const auto* known = Template(skill);
    return known ? std::min(level, known->MaxLevel()) : level;
}

void Player::AddExtraSkillPoints(int points) {
    ExtraSkillPoints += points;
    UpdateLevelUpButton();
}

int Player::GetTotalSkillPoints() const {
    const auto skills = SkillRepository::GetInstance();
    // Worked out afresh on each call, so a new level counts without any bookkeeping. Only
    // ExtraSkillPoints is stored; a missing repository merely leaves out its share.
    return Experience::GetTotalSkillPointsFromLevel(Level()) + (skills ? skills->DefaultUnlockedSkillPoints() : 0) + ExtraSkillPoints +
        (CharacterArchetype() == ::Character::CharacterArchetype::Vampire ? 1 : 0);
}

// Counts bought levels alone, since those lent by items cost nothing. Taking an entry out of
// Skills therefore gives its points back with no further step.
int Player::GetSpentSkillPoints() const { return Sum(Skills); }

bool Player::TryLevelUpSkill(SkillID skill) {
    const auto* known = Template(skill);
    // The maximum is held against the bought level, not against GetSkillLevel, so a level lent by
    // an item doesn't stop him from buying his own.
    if (!known || GetAvailableSkillPoints() <= 0 || Skills.Get(skill) >= known->MaxLevel()) return false;
    // The first purchase creates the entry at 0 and raises it to 1.
    ++Skills[skill];
    AnnounceSkillLevel(skill);
    UpdateLevelUpButton();
    ::Audio::SoundEventReferences::PlaySound("SkillLevelUp");
    CheckPassiveSkillInstances();
    return true;
}

bool Player::TryLevelDownSkill(SkillID skill) {
    int* level = Skills.Find(skill);
    if (!level) return false;
    // An entry that falls to 0 has to go, because CheckPassiveSkillInstances lists skills by their
    // presence in the map, whatever their level. The pointer is dead after the removal.
    if (--*level <= 0) Skills.Remove(skill);
    AnnounceSkillLevel(skill);
    RecursivelyRemoveSkillsThatAreLocked();
    return true;
}

// Repeats until a pass finds nothing locked, because one loss can lock the next. If B needs A and
// C needs B, losing A removes B in the first pass and C in the second, and the third ends the
// loop. Skills without a template are left alone.
void Player::RecursivelyRemoveSkillsThatAreLocked() {
    std::vector<SkillID> locked;
    do {
        locked.clear();
        // Gathered first and removed afterwards, so that the map doesn't change while it is being
        // walked.
        for (const auto& [skill, level] : Skills)
            if (const auto* known = Template(skill); known && !known->AreUnlockConditionsMet()) locked.push_back(skill);
        for (const SkillID skill : locked) {
            Skills.Remove(skill);
            AnnounceSkillLevel(skill);
        }
    } while (!locked.empty());
    CheckPassiveSkillInstances();
    EmptyLockedSlots();
    UpdateLevelUpButton();
}

void Player::ResetSkillPoints() {
    CleanUpPassiveSkillInstances();
    // Emptied before anyone is told, so that listeners already see the skills gone. The old levels
    // survive in the local copy, which names the skills to announce.
    const SkillLevels forgotten = std::exchange(Skills, {});
    ClearAllCachedCharacterStatModifications();
    OnAllCharacterStatsChanged();
    UpdateLevelUpButton();
    for (const auto& [skill, level] : forgotten) AnnounceSkillLevel(skill, false);
    if (IsCurrent()) Signals::Get<::Core::Signals::OnPlayerSkillsReset>().Dispatch();
    // Skills lent by items outlast the reset, so their passives are set up again here after the
    // clean-up at the top.
    CheckPassiveSkillInstances();
    EmptyLockedSlots();
}

void Player::RefreshItemSkills() {
    // Rebuilt from nothing on each call, so bonuses of a set he took off can't linger. The old map
    // is kept to announce what was lost.
    const SkillLevels before = std::exchange(ItemSkills, {});
    for (const auto& set : GetEquippedItemSets()) set->AddSkillBonuses(GetEquippedItemSetCount(set), ItemSkills);
    ClearAllCachedCharacterStatModifications();
    OnAllCharacterStatsChanged();
    const SkillLevels now = ItemSkills;  // a listener may change what he wears
    // Both maps are needed: going from A to B, A is found only in the old one and B only in the
    // new. A skill in both is announced twice.
    for (const SkillLevels* skills : {&before, &now})
        for (const auto& [skill, level] : *skills) AnnounceSkillLevel(skill, false);
    CheckPassiveSkillInstances();
    EmptyLockedSlots();
}

void Player::AnnounceSkillLevel(SkillID skill, bool isBought) {
    const auto skills = SkillRepository::GetInstance();
    if (const auto* passive = skills ? skills->GetStatPassive(skill) : nullptr) {
        // The cache goes first, or a listener to the stat would be answered with the value from
        // before the change.
        ClearAllCachedCharacterStatModifications();
        for (const auto& modification : passive->BaseCharacterStatModifications()) OnCharacterStatChanged(modification.CharacterStat);
    }
    // Purchases are signalled for the current player alone, the other changes for whichever player
    // they befall. The signal carries just the skill, so listeners must ask for the level
    // themselves.
    if (IsCurrent() || !isBought) Signals::Get<::Core::Signals::OnPlayerSkillLevelChanged>().Dispatch(skill);
}

void Player::AddPassiveSkillModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const {
    const auto known = SkillRepository::GetInstance();
    if (!known) return;
    // The maps are read separately: a skill bought to 3 and lent at 2 adds two modifications, one
    // for each level, not a single one for 5.
    for (const SkillLevels* skills : {&Skills, &ItemSkills})
        for (const auto& [skill, level] : *skills)
            if (const auto* passive = known->GetStatPassive(skill))
                if (const auto modification = passive->GetCharacterStatModification(stat, level)) modifications.push_back(*modification);
}

// In the order of the levels: fights roll in it.
void Player::CheckPassiveSkillInstances() {
    std::vector<SkillID> skills;
    for (const SkillLevels* levels : {&Skills, &ItemSkills})
        for (const auto& [skill, level] : *levels) skills.push_back(skill);
    ::Skills::Passives::PassiveSkill::SetInstances(this, skills);
}

// --- choices at a level-up ---

int Player::GetLevelUpImprovementsCountForType(CharacterLevelUpImprovement type) const {
    // Looked up with find, since the index operator would insert an entry and can't be used in a
    // const method.
    const auto found = LevelUpImprovements.find(type);
    return found == LevelUpImprovements.end() ? 0 : found->second;
}

int Player::GetSpentLevelUpImprovementsCount() const { return Sum(LevelUpImprovements); }

namespace {

using Improvement = CharacterLevelUpImprovement;

// The stat that an improvement raises. That of the blows' damage is no stat: the rule of damage asks for it.
constexpr struct {
    // A new improvement that raises a stat needs a row here, which both its announcement and its
    // modification are read from. Its value must also lie between None and FocusRegen, or
    // AddLevelUpImprovement throws.
    Improvement Improvement;
    CharacterStat Stat;
    ModificationType Type;
} ImprovedStats[] = {
    {Improvement::MaxHealth, CharacterStat::MaxHealth, ModificationType::Additive},
    {Improvement::Armor, CharacterStat::Armor, ModificationType::Additive},
    {Improvement::PrimaryCurrencyDrop, CharacterStat::GoldBonus, ModificationType::Percentage},
    {Improvement::ExperienceDrop, CharacterStat::ExperienceBonus, ModificationType::Percentage},
    {Improvement::MaxFocus, CharacterStat::MaxFocus, ModificationType::Additive},
    {Improvement::DodgeChance, CharacterStat::DodgeChance, ModificationType::Percentage},
    {Improvement::CritChance, CharacterStat::CritChance, ModificationType::Percentage},
    {Improvement::FocusRegen, CharacterStat::FocusRegen, ModificationType::Additive},
};

}

void Player::AddLevelUpImprovement(CharacterLevelUpImprovement improvement) {
    // Tested before anything is counted, so a bad value leaves the player as he was.
    if (improvement < Improvement::None || improvement > Improvement::FocusRegen)
        throw Engine::OutOfRangeError("improvement", static_cast<long long>(improvement));
    ++LevelUpImprovements[improvement];
    ClearAllCachedCharacterStatModifications();
    UpdateLevelUpButton();
    // An improvement without a row touches no stat here, and just the general signal below goes
    // out.
    for (const auto& improved : ImprovedStats)
        if (improved.Improvement == improvement) OnCharacterStatChanged(improved.Stat);
    Signals::Get<::Core::Signals::OnPlayerLevelUpImprovementsChanged>().Dispatch();
}

void Player::AddLevelUpImprovementModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const {
    // One value per choice, multiplied by how often it was taken: a value of 5 taken three times
    // adds 15. A choice never taken still adds a modification, of zero.
    for (const auto& improved : ImprovedStats)
        if (improved.Stat == stat)
            modifications.emplace_back(stat, improved.Type,
                CharacterLevelUpImprovementExtensionMethods::GetValue(improved.Improvement) *
                    static_cast<float>(GetLevelUpImprovementsCountForType(improved.Improvement)));
    // Health from levels comes on top of the chosen improvements and is derived from the present
    // level, so nothing has to be stored when he rises.
    if (stat == CharacterStat::MaxHealth)
        modifications.emplace_back(stat, ModificationType::Additive, ::Util::HelperMethods::CalculateTotalLevelHpGain(Level()));
}

// --- blessings ---

void Player::SetBelltowerBuff(::World::BelltowerBuff buff) {
    using ::Battles::StatusEffects::BelltowerBuffStatusEffect;
    // The new blessing is in place before any listener hears of the change, while the old one is
    // kept to undo its effect.
    const auto before = std::exchange(BelltowerBuff, buff);
    if (Services::Instance && Services::Instance->Player == this &&
        std::ranges::find(DiscoveredBelltowerBuffs, buff) == DiscoveredBelltowerBuffs.end())
        DiscoveredBelltowerBuffs.push_back(buff);
    ClearAllCachedCharacterStatModifications();
    // The same blessing again brings no second effect, notification or stat signal.
    if (before == buff) return;
    if (before != ::World::BelltowerBuff::None) {
        // The effect is looked up by its type, not by its blessing, so the old one must leave
        // before the new one is added below.
        if (const auto effect = GetStatusEffect<BelltowerBuffStatusEffect>()) effect->ForceRemoveStatusEffect();
        // The old stat needs its own signal, since the new blessing may raise a different one or
        // there may be none.
        OnCharacterStatChanged(GetCharacterStatModification(before).CharacterStat);
    }
    if (buff == ::World::BelltowerBuff::None) return;
    const CharacterStatModification blessing = GetCharacterStatModification(buff);
    OnCharacterStatChanged(blessing.CharacterStat);
    if (Services::Instance && Services::Instance->NotificationsManager)
        Services::Instance->NotificationsManager->AddNotification(
            ::Localization::LocalizationHelper::GetLocalizedString("Player/Blessed") + "\n" + blessing.ToString());
    AddStatusEffect(Engine::MakeShared<BelltowerBuffStatusEffect>(this, this, buff, true));
    ::Achievements::AchievementsManager::EvaluateAchievement(::Achievements::Achievement::ACH_BELLTOWERS);
}

}
