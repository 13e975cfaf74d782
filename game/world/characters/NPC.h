#pragma once
#include "engine/text/Localization.h"
#include "game/character/Character.h"
#include "game/items/NpcWeapon.h"

#include <optional>

class CharacterTrigger;
struct ItemFilter;
namespace Backend {
enum class MatchType;
}
namespace Battles {
class BattleController;
}
namespace Engine {
class PersistentGuid;
class SoundEvent;
class SpriteRenderer;
class TextRenderer;
}
namespace Skills::Npc {
class ConditionalNpcAbility;
class NpcSkillSet;
class NpcSkillSetScriptableObject;
}

namespace Character {

class CharacterAppearanceDataObject;
class NPCManager;
enum class NpcID;
struct NpcOverrideData;

// Everybody in the world who isn't the player: who talks, who follows, and, as an Enemy, who fights. The manager leads him and finds
// him by his name. With a GUID he can be found again where he was left.
class NPC : public Character {
public:
    static constexpr int MaxLevel = 30;

    // --- who he is (NPC.cpp) ---
    ::Character::NpcID NpcID() const { return _npcID; }
    Engine::Ref<Engine::PersistentGuid> ID() const { return _id; }
    std::string ShownName() const override;
    // For who has no name of the script: whatever the text says in the player's language.
    void SetShownName(Engine::LocalizedString name) { _shownName = std::move(name); }
    ::Character::CharacterArchetype CharacterArchetype() const override { return _characterArchetype; }
    // Where he belongs.
    Engine::Vector3 OriginalPosition;
    // The camera comes closer when he speaks first.
    bool IsImportant = false;
    // He begins by walking after the player, until he is told to stop.
    bool IsFollowingPlayer = false;
    // Turns to the player while he stands in the trigger.
    bool _shouldTurnToPlayer = true;
    Engine::Ref<CharacterTrigger> _turnToPlayerTrigger;  // the first one below him
    void SetShouldTurnToPlayer(bool turns) { _shouldTurnToPlayer = turns; }

    // What the interact button would begin beside him.
    void StartDialogue();
    // Stands and looks at whom he talks to.
    void EnterDialogue();
    void EnterInitialState() override;

    // --- his looks (NPC.cpp); none for who is no human ---
    const Engine::Asset<CharacterAppearanceDataObject>& HumanoidAppearanceData() const { return _humanoidAppearanceData; }  // as designed
    const Engine::Shared<CharacterAppearanceData>& HumanoidAppearanceDataInstance() const { return _humanoidAppearanceDataInstance; }
    void SetHumanoidAppearanceDataInstance(const CharacterAppearanceData& appearance);
    LookDirection GetOriginalLookDirection() const override;

    // --- what he holds (NPCBattle.cpp) ---
    Engine::Shared<PersistentItem> GetHandHeld(::HeldInHand hand, bool ignoreEnabledState = false) const override;
    // His figure shows it, too.
    void ForceStrongestWeaponRightHand();
    // From now on he fights with weapons like these, and with fists as hard.
    void TakeWeaponsOf(const Character& other);
    bool AreWeaponsUnsheathedByDefault() const override { return _defaultWeaponsUnsheathed; }
    float GetFistDamage() const override { return _fistDamage * GetDamageMultiplier(); }
    DamageType GetFistDamageType() const override { return _fistDamageType; }
    ::Battles::AttackAnimation GetFistAttackAnimation(::HeldInHand hand) const override;

    // --- in fights (NPCBattle.cpp) ---
    int Level() const { return _level; }
    // A victory over him is something to talk about.
    bool IsGreatEnemy() const { return _isGreatEnemy; }
    const Engine::Asset<Engine::SoundEvent>& BattleMusic() const { return _battleMusic; }
    bool ShouldFlyInBattle() const override;
    // By how much the makers, or whoever placed him, changed him.
    virtual float GetHealthMultiplier() const;
    virtual float GetDamageMultiplier() const;
    virtual void ApplyNpcOverrides(const NpcOverrideData& data);
    // Somebody in a dungeon is never saved.
    void ApplyDungeonNpcOverrides(const NpcOverrideData& data);
    // Each fight begins with a fresh skill set.
    void SetupAbilities();
    const Engine::Shared<::Skills::Npc::NpcSkillSet>& SkillSet() const { return _skillSet; }
    const Engine::Asset<::Skills::Npc::NpcSkillSetScriptableObject>& SkillSetScriptableObject() const { return _skillSetScriptableObject; }
    virtual void SetSkillSetAsset(Engine::Asset<::Skills::Npc::NpcSkillSetScriptableObject> skills);
    void SetSkillSet(Engine::Shared<::Skills::Npc::NpcSkillSet> skills) { _skillSet = std::move(skills); }
    using Choice = Engine::Shared<::Skills::Npc::ConditionalNpcAbility>;
    Choice DefaultAbilityMain() const;
    Choice DefaultAbilitySecondary() const;
    std::vector<Choice> ComboAbilities() const;
    int GetSkillLevel(::Skills::SkillID skill, bool includeSkills = true, bool includeItems = true) const override;
    void CheckPassiveSkillInstances() override;
    void GetCharacterStatModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const override;
    void OnDefeat() override;
    // Adds what he leaves behind: only the first of his kind who falls has something.
    virtual void GetLoot(std::vector<Engine::Shared<PersistentItem>>& loot);
    void GuaranteeLoot(int itemId) { _guaranteedLoot.push_back(itemId); }

    NPC();
    ~NPC() override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    void OnPuppetVisibilityChanged(bool visible) override;
    void OnPuppetClaimed() override;
    void SaveData(Engine::Shared<SaveDataDTO> save) override;
    void LoadSaveData(Engine::Shared<SaveDataDTO> save) override;

    virtual void SelectSkillSet();
    // Others give first what the player doesn't have; an enemy's pieces of a set may become one that is missing.
    void AddGuaranteedLoot(std::vector<Engine::Shared<PersistentItem>>& loot, bool isEnemy) const;

    Engine::Ref<Engine::PersistentGuid> _id;  // that beside him

private:
    friend class NPCManager;

    void LoadAppearance();
    void SetupNameLabel();
    void WriteName();
    Engine::Routine ShowWhenStarted();
    void ListenForNameLabel(bool isOn);
    void UpdateNameLabelAndIcons();
    void OnCharacterNearby(Engine::Ref<Character>) { UpdateNameLabelAndIcons(); }
    void OnBattleInit(Engine::Ref<::Battles::BattleController>) { UpdateNameLabelAndIcons(); }
    void OnBattleFinished(Engine::Ref<::Battles::BattleController>, ::Backend::MatchType);
    Engine::Routine UpdateNameLabelInNextFrame();
    void FadeNameLabel(float alpha, float duration);
    void CacheOverridesIfNeeded() const;
    void AddDungeonPassives();

    ::Character::NpcID _npcID;
    ::Character::CharacterArchetype _characterArchetype;

    Engine::Ref<CharacterTrigger> _characterTrigger;  // his name is seen by who stands in it
    Engine::Ref<Engine::TextRenderer> _nameLabel;
    std::vector<Engine::Ref<Engine::SpriteRenderer>> _nameIcons;  // all below the label

    Engine::Asset<CharacterAppearanceDataObject> _humanoidAppearanceData;
    Engine::Shared<CharacterAppearanceData> _humanoidAppearanceDataInstance;
    LookDirection _startLookDirection;  // of who is no human

    bool _canFly = true, _defaultWeaponsUnsheathed = false;
    Engine::Asset<Engine::SoundEvent> _battleMusic;
    int _level = 1;
    bool _isGreatEnemy = false;
    float _fistDamage = 2;
    DamageType _fistDamageType;
    ::Battles::AttackAnimation _fistRightHandAnimation, _fistLeftHandAnimation;
    mutable std::optional<NpcWeapon> _rightWeapon, _leftWeapon;
    Engine::Asset<::Skills::Npc::NpcSkillSetScriptableObject> _skillSetScriptableObject;
    Engine::Shared<::Skills::Npc::NpcSkillSet> _skillSet;
    std::vector<int> _guaranteedLoot;  // items
    std::vector<ItemFilter> _guaranteedRandomLoot;
    mutable float _cachedHealthMultiplier = 1, _cachedDamageMultiplier = 1;
    mutable bool _overridesCached = false;

    bool _shouldSaveNpcData = false;
    bool _loadAliveState = true, _loadPosition = true, _loadLookDirection = true, _loadAnimatorStateData = true;

    int _placeAmongAll = -1, _placeAmongEnabled = -1;  // the manager's
    Engine::LocalizedString _shownName;

    REFLECTED
};

}
