/*
 * Works out how an NPC fights and what he leaves behind: the weapons in his hands, his health and
 * damage multipliers, his skills and his loot. A weapon slot and its visuals are kept in step,
 * since a held item is made from both. The multipliers come from the remote config unless
 * overrides have set them first. SetupAbilities takes the skill set, adds the dungeon passives and
 * only then makes the passive instances, which are kept only in battle. Guaranteed loot depends on
 * the save's count of defeats for his id, which OnDefeat raises.
 */
#include "engine/object/Error.h"
#include "engine/object/Random.h"
#include "engine/scene/PersistentGuid.h"
#include "game/backend/RemoteConfigManager.h"
#include "game/battles/AttackAnimation.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterAppearanceData.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatModification.h"
#include "game/character/ModificationType.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/core/RandomStateScope.h"
#include "game/core/Services.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/dungeons/DungeonSeeds.h"
#include "game/items/HeldInHand.h"
#include "game/items/Item.h"
#include "game/items/ItemFilter.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/npc/NpcSkillSet.h"
#include "game/skills/passives/PassiveSkill.h"
#include "game/skills/passives/SeekerOfSets.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/NPC.h"
#include "game/world/characters/NpcOverrideData.h"

#include <algorithm>

namespace Character {

using ::Battles::BattleController;
using ::Skills::SkillID;
using ::Skills::SkillRepository;
using ::World::Dungeons::DungeonManager;
using namespace ::Util::ExtensionMethods::FloatExtensions;

// --- what he holds ---

Engine::Shared<PersistentItem> NPC::GetHandHeld(::HeldInHand hand, bool ignoreEnabledState) const {
    if (!_humanoidAppearanceDataInstance) return {};
    const auto& looks = *_humanoidAppearanceDataInstance;
    if (hand == ::HeldInHand::Right && _rightWeapon && (IsRightHandHeldEnabled() || ignoreEnabledState))
        return _rightWeapon->GetPersistentItem(looks._rightHandHeldItemVisuals);
    if (hand == ::HeldInHand::Left && _leftWeapon && (IsLeftHandHeldEnabled() || ignoreEnabledState))
        return _leftWeapon->GetPersistentItem(looks._leftHandHeldItemVisuals);
    return {};
}

// Puts the stronger weapon into the right hand. A hand that is switched off still counts in the
// comparison. Damage 12 on the left against 9 on the right swaps them, 9 against 9 leaves them; a
// left visual with none on the right swaps without comparing.
void NPC::ForceStrongestWeaponRightHand() {
    if (!_humanoidAppearanceDataInstance) return;
    auto& looks = *_humanoidAppearanceDataInstance;
    const auto damage = [this](::HeldInHand hand) { return ::Util::Formulas::GetWeaponAttackDamage(this, GetHandHeld(hand, true).Get()); };
    if (looks._leftHandHeldItemVisuals && (!looks._rightHandHeldItemVisuals || damage(::HeldInHand::Left) > damage(::HeldInHand::Right))) {
        // Weapon and visuals must change hands together, or GetHandHeld would join one weapon's
        // values with the other's looks.
        std::swap(_leftWeapon, _rightWeapon);
        std::swap(looks._leftHandHeldItemVisuals, looks._rightHandHeldItemVisuals);
    }
    // Both hands are loaded even when nothing was swapped, as TakeWeaponsOf leaves it to this call
    // to show what was taken.
    if (const auto puppet = Engine::RefCast<HumanoidPuppetController>(PuppetController())) {
        puppet->LoadRightHandHeldItemVisuals(looks._rightHandHeldItemVisuals, Gender);
        puppet->LoadLeftHandHeldItemVisuals(looks._leftHandHeldItemVisuals, Gender);
    }
}

void NPC::TakeWeaponsOf(const Character& other) {
    _fistDamage = other.GetFistDamage();
    if (!_humanoidAppearanceDataInstance) return;
    const auto take = [&](::HeldInHand hand, std::optional<NpcWeapon>& weapon, Engine::Asset<ItemVisuals>& visuals) {
        const auto held = other.GetHandHeld(hand, false);
        visuals = held && held->item ? held->item->ItemVisuals : Engine::Asset<ItemVisuals>();
        // An empty hand gets a fresh weapon, too, so that no level or damage of the former one
        // stays behind.
        weapon.emplace();
        if (!held) return;
        weapon->SetItemLevel(held->item->ItemLevel);
        weapon->SetUpgradeLevel(held->ItemUpgradeLevel());
        weapon->SetWeaponDamage(RoundToInt(held->GetWeaponDamage()));
    };
    take(::HeldInHand::Right, _rightWeapon, _humanoidAppearanceDataInstance->_rightHandHeldItemVisuals);
    take(::HeldInHand::Left, _leftWeapon, _humanoidAppearanceDataInstance->_leftHandHeldItemVisuals);
    ForceStrongestWeaponRightHand();
}

::Battles::AttackAnimation NPC::GetFistAttackAnimation(::HeldInHand hand) const {
    switch (hand) {
        case ::HeldInHand::Left: return _fistLeftHandAnimation;
        case ::HeldInHand::Right: return _fistRightHandAnimation;
        default: throw Engine::OutOfRangeError("hand", static_cast<long long>(hand));
    }
}

// One worn piece that flies is enough, but only for somebody who can fly at all.
bool NPC::ShouldFlyInBattle() const {
    if (!_canFly || !_humanoidAppearanceDataInstance || !_humanoidAppearanceDataInstance->_equipmentItemVisuals) return false;
    const auto& worn = *_humanoidAppearanceDataInstance->_equipmentItemVisuals;
    return std::any_of(worn.begin(), worn.end(), [](const auto& visuals) { return visuals->ShouldFlyInBattle(); });
}

// --- how strong he is ---

void NPC::CacheOverridesIfNeeded() const {
    // The flag goes up before the checks, so the config is asked at most once. If it isn't ready
    // or has nothing for this id, the multipliers keep the values they have.
    if (std::exchange(_overridesCached, true)) return;
    const auto remote = ::Backend::RemoteConfigManager::Instance;
    if (!remote || !remote->IsInitialized() || !remote->HasEnemyOverrides(_npcID)) return;
    const auto overrides = remote->GetEnemyOverrides(_npcID);
    _cachedHealthMultiplier = overrides.maxHealth;
    _cachedDamageMultiplier = overrides.damage;
}

float NPC::GetHealthMultiplier() const {
    CacheOverridesIfNeeded();
    return _cachedHealthMultiplier;
}
float NPC::GetDamageMultiplier() const {
    CacheOverridesIfNeeded();
    return _cachedDamageMultiplier;
}

void NPC::GetCharacterStatModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const {
    Character::GetCharacterStatModifiers(stat, modifications);
    if (stat != CharacterStat::MaxHealth) return;
    CacheOverridesIfNeeded();
    // A multiplier of about 1 would change nothing, so it adds no entry. The damage multiplier
    // isn't handled here but read through GetDamageMultiplier.
    if (!ApproximatelyEqual(_cachedHealthMultiplier, 1))
        modifications.emplace_back(CharacterStat::MaxHealth, ModificationType::Multiplicative, _cachedHealthMultiplier);
}

void NPC::ApplyNpcOverrides(const NpcOverrideData& data) {
    const auto set = [](auto& field, const auto& value) {
        if (value) field = *value;
    };
    set(_npcID, data.NpcID);
    set(_shouldSaveNpcData, data.ShouldSaveNpcData);
    set(_guaranteedLoot, data.GuaranteedLoot);
    set(_guaranteedRandomLoot, data.GuaranteedRandomLoot);
    set(_cachedHealthMultiplier, data.HealthMultiplier);
    set(_cachedDamageMultiplier, data.DamageMultiplier);
    // One given multiplier is enough to raise the flag, or a later CacheOverridesIfNeeded could
    // replace it with the remote value. The other one then keeps its present value.
    if (data.HealthMultiplier || data.DamageMultiplier) _overridesCached = true;
    // The drops are kept as character stats. A drop of 0 is a value and sets the stat to 0; a
    // missing one leaves it alone.
    const std::pair<CharacterStat, std::optional<int>> drops[] = {{CharacterStat::PrimaryCurrency, data.GoldDrop},
        {CharacterStat::PremiumCurrency, data.ShardsDrop}, {CharacterStat::BloodStone, data.BloodstoneDrop},
        {CharacterStat::Experience, data.ExperienceDrop}};
    for (const auto& [stat, drop] : drops)
        if (drop) SetCharacterStat(stat, static_cast<float>(*drop));
}

void NPC::ApplyDungeonNpcOverrides(const NpcOverrideData& data) {
    if (_id) _id->Destroy();
    _id = nullptr;
    ApplyNpcOverrides(data);
}

// --- what he can do ---

void NPC::SelectSkillSet() {
    if (_skillSetScriptableObject) _skillSet = _skillSetScriptableObject->GetSkillSetCopy();
}

void NPC::SetSkillSetAsset(Engine::Asset<::Skills::Npc::NpcSkillSetScriptableObject> skills) {
    _skillSetScriptableObject = std::move(skills);
}

// The order matters: SelectSkillSet replaces _skillSet and would throw away passives added before
// it, and CheckPassiveSkillInstances reads the list that AddDungeonPassives has lengthened.
void NPC::SetupAbilities() {
    SelectSkillSet();
    AddDungeonPassives();
    CheckPassiveSkillInstances();
    if (_skillSet) _skillSet->Setup(this);
}

// In a dungeon, the player's choice of stronger enemies gives each some passives, always the same in the same run.
void NPC::AddDungeonPassives() {
    using ::World::Dungeons::DungeonModifier;
    if (!_skillSet || !DungeonManager::IsInDungeon()) return;
    const int wanted = DungeonManager::GetModifierLevel(DungeonModifier::EnemyPassives);
    const auto& enemies = DungeonManager::Instance->CurrentDungeon->Enemies;
    // His place in the dungeon's list goes into the seed below, so somebody who isn't on the list
    // gets no passives, and another order of the list may change who gets which.
    const auto self = std::find_if(enemies.begin(), enemies.end(), [this](const auto& enemy) { return enemy.Get() == this; });
    if (wanted < 1 || self == enemies.end()) return;

    const int depth = DungeonManager::Instance->CurrentDungeonDepth();
    const ::Util::RandomStateScope random(DungeonManager::Instance->GetSeedForDepth(
        depth, static_cast<int>(self - enemies.begin()) + ::World::Dungeons::DungeonSeeds::Enemies));
    std::vector<SkillID> pool = {SkillID::DodgingDeath, SkillID::EvasiveCounter, SkillID::Finisher, SkillID::FocusShift,
        SkillID::HealingDodge, SkillID::LastDefiance, SkillID::LastResort};
    // What he already has leaves the pool, so that no passive is given twice.
    for (const auto& passive : _skillSet->PassiveSkills) std::erase(pool, passive.SkillID);

    // The level rises evenly from 1 at depth 1 to the skill's maximum at depth 50 and stays there.
    // With a maximum of 5, depth 25 gives 24 / 49, about 0.49, times 4 plus 1, which rounds to 3.
    constexpr int DepthOfHighestLevels = 50;
    const float progress = std::clamp(static_cast<float>(depth - 1) / (DepthOfHighestLevels - 1), 0.0f, 1.0f);
    // The count is fixed before the pool starts to shrink: 10 wanted from a pool of 5 gives 5, and
    // nothing is drawn from an empty pool.
    for (int count = std::min(wanted, static_cast<int>(pool.size())); count > 0; --count) {
        const auto chosen = pool.begin() + Engine::Random::Range(0, static_cast<int>(pool.size()));
        const auto skill = SkillRepository::GetInstance()->GetSkill(*chosen);
        const int level = skill ? RoundToInt(progress * static_cast<float>(skill->MaxLevel() - 1) + 1) : 1;
        _skillSet->PassiveSkills.push_back({*chosen, level});
        // This comes last, since chosen points into the pool and is read above.
        pool.erase(chosen);
    }
}

// His own passive decides before the base class is asked; the two aren't added up. A passive of
// level 7 whose skill ends at 5 counts as 5. If the skill can't be found, the level stands as
// written.
int NPC::GetSkillLevel(SkillID skillId, bool includeSkills, bool includeItems) const {
    if (includeSkills && _skillSet)
        for (const auto& passive : _skillSet->PassiveSkills) {
            if (passive.SkillID != skillId) continue;
            const auto skills = SkillRepository::GetInstance();
            const auto skill = skills ? skills->GetSkill(skillId) : nullptr;
            return skill ? std::min(passive.Level, skill->MaxLevel()) : passive.Level;
        }
    return Character::GetSkillLevel(skillId, includeSkills, includeItems);
}

void NPC::CheckPassiveSkillInstances() {
    Character::CheckPassiveSkillInstances();
    // A call outside battle removes what a call during it has made. Without a skill set there is
    // nothing to make instances from.
    if (!_skillSet || !BattleController::IsCharacterPartOfAnyBattle(this, true)) return CleanUpPassiveSkillInstances();
    std::vector<SkillID> skills;
    for (const auto& passive : _skillSet->PassiveSkills) skills.push_back(passive.SkillID);
    ::Skills::Passives::PassiveSkill::SetInstances(this, skills);
}

NPC::Choice NPC::DefaultAbilityMain() const { return _skillSet ? _skillSet->DefaultAbilityMain : nullptr; }
NPC::Choice NPC::DefaultAbilitySecondary() const { return _skillSet ? _skillSet->DefaultAbilitySecondary : nullptr; }
std::vector<NPC::Choice> NPC::ComboAbilities() const { return _skillSet ? _skillSet->ComboAbilities : std::vector<Choice>(); }

// --- what he leaves behind ---

void NPC::OnDefeat() {
    Character::OnDefeat();
    CleanUpPassiveSkillInstances();
    const auto saves = ::Core::SaveManager::Instance;
    if (!saves || !saves->SaveDataDTO) return;
    // NPCs with the same id share one count, and GetLoot reads it.
    ++(*saves->SaveDataDTO->defeatedEnemies)[_npcID];
    DailyStats& today = *saves->SaveDataDTO->dailyStats;
    today.SetArchetypeKills(_characterArchetype, today.GetArchetypeKills(_characterArchetype) + 1);
}

// Gives the guaranteed loot as long as no defeat is counted for this id. Once OnDefeat has counted
// one, this adds nothing. Without save data there is no count to check, and the loot is given on
// each call.
void NPC::GetLoot(std::vector<Engine::Shared<PersistentItem>>& loot) {
    const auto saves = ::Core::SaveManager::Instance;
    if (saves && saves->SaveDataDTO && saves->SaveDataDTO->defeatedEnemies->Get(_npcID) > 0) return;
    AddGuaranteedLoot(loot, false);
}

// Adds one item for each id the repository knows and one drawn item for each filter that matches
// something; the others are passed over.
void NPC::AddGuaranteedLoot(std::vector<Engine::Shared<PersistentItem>>& loot, bool isEnemy) const {
    const auto& items = ::Services::Instance->ItemRepository();
    for (const int id : _guaranteedLoot)
        if (const auto item = items->GetItem(id)) loot.push_back(Engine::MakeShared<PersistentItem>(item));
    for (const ItemFilter& filter : _guaranteedRandomLoot) {
        std::vector<Engine::Shared<const Item>> candidates;
        items->GetItems(filter, candidates);
        // For loot that isn't an enemy's, what the player lacks goes first: of five candidates
        // with three already owned, the draw is between the other two. If he owns all five, none
        // is taken out, so there is still something to give.
        if (const auto player = Player::Current(); !isEnemy && player) {
            const auto firstKnown = std::stable_partition(
                candidates.begin(), candidates.end(), [&player](const auto& item) { return !player->HasItemInInventory(item->ID); });
            if (firstKnown != candidates.begin()) candidates.erase(firstKnown, candidates.end());
        }
        if (candidates.empty()) continue;
        const int chosen = Engine::Random::Range(0, static_cast<int>(candidates.size()));
        auto pick = candidates[static_cast<std::size_t>(chosen)];
        using ::Skills::Passives::Magical::SeekerOfSets;
        // What Evaluate returns takes the place of the drawn item. A filter with UseItemId keeps
        // its draw.
        if (isEnemy && !filter.UseItemId)
            if (const auto seeker = ::Skills::SkillRepository::GetInstance()->GetSkill<SeekerOfSets>(::Skills::SkillID::SeekerOfSets))
                pick = seeker->Evaluate(pick);
        loot.push_back(Engine::MakeShared<PersistentItem>(pick));
    }
}

}
