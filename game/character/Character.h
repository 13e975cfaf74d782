#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "game/character/CharacterCollisionPreset.h"
#include "game/character/CharacterStats.h"
#include "game/character/CollisionLayerOverrides.h"

#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

class PersistentItem;
class SaveDataDTO;
enum class DamageType;
enum class HandHeldMechanicType;
enum class HeldInHand;
namespace Battles {
enum class AttackAnimation;
}
namespace Battles::StatusEffects {
class IStatusEffect;
class StatusEffect;
enum class StatusEffectId;
enum class StatusEffectType;
namespace BuildupStatusEffects {
class BuildupStatusEffect;
}
}
namespace Engine {
class AnimatorController;
class Body;
class ParticleSystem;
class SortingGroup;
class Template;
enum class BodyKind;
struct AnimatorName;
}
namespace Skills {
enum class SkillID;
}
namespace Skills::Passives {
class PassiveSkill;
}
namespace Util::Culling {
class CullingComponent;
}
namespace Util::ExtensionMethods {
struct AnimatorStateData;
}
namespace World {
class Area;
enum class AreaID;
}

namespace Character {

class GenderedCharacterSounds;
class HumanoidPuppetController;
class PuppetController;
enum class CharacterArchetype;
enum class Gender;
enum class LookDirection;
enum class PuppetTransform;
struct CharacterAppearanceData;
struct CharacterStatModification;
struct Damage;
namespace StateMachine {
class StateMachine;
}

// The base of every actor: player, villagers, enemies. It thinks, walks and has its numbers; its visible body, a puppet, comes and
// goes, and shows whatever was set while there was none. What the character does is the business of its state machine.
class Character : public Engine::Component {
public:
    using AnimatorStateData = ::Util::ExtensionMethods::AnimatorStateData;

    // --- who he is ---
    // Who comes back again and again carries the number of his life behind it.
    std::string Name() const;
    void SetName(std::string name) { _name = std::move(name); }
    // As the player reads it. Scripts and saves know him by Name().
    virtual std::string ShownName() const { return Name(); }
    virtual ::Character::CharacterArchetype CharacterArchetype() const;
    ::Character::Gender Gender{};
    // Where he stands, each area once; the one entered last is the last.
    std::vector<::World::AreaID> CurrentAreas;
    virtual void EnterArea(Engine::Ref<::World::Area> area);
    virtual void ExitArea(Engine::Ref<::World::Area> area);
    const Engine::Asset<GenderedCharacterSounds>& CharacterSounds() const { return _characterSounds; }
    float AttackPositionOffset() const { return _attackPositionOffset; }
    // His first frame has come.
    bool IsInitialized() const { return _isInitialized; }
    // Every frame, by whoever leads all of his kind: characters have no frame callback of their own.
    void ManualUpdate();

    // --- what he does ---
    Engine::Ref<::Character::StateMachine::StateMachine> StateMachine() const { return _stateMachine; }
    virtual void EnterInitialState();
    // The end of a fight, or a scene that is played.
    virtual void OnDefeat() {}
    virtual void OnVictory() {}
    virtual bool ShouldFlyInBattle() const { return false; }

    // --- his solid body; none of these needs one ---
    Engine::Ref<Engine::Body> Rigidbody2D() const { return _rigidbody2D; }
    Engine::Ref<Engine::Collider> Collider() const { return _collider; }
    const std::vector<Engine::Ref<Engine::Collider>>& AllColliders();
    ::Character::CharacterCollisionPreset CollisionPreset() const { return _collisionPreset; }
    void SetCollidersEnabled(bool enabled);
    void SetCollidersPreset(CharacterCollisionPreset preset);
    // A body that only the game moves stands still at first.
    virtual void SetRigidbodyType(Engine::BodyKind type);

    // --- his puppet ---
    Engine::Ref<::Character::PuppetController> PuppetController() const { return _puppetController; }
    void ClaimPuppet();
    virtual void ReleasePuppet();
    // He is near enough to the screen to have one.
    bool PuppetIsVisible() const;
    // He keeps it though nobody sees him.
    bool ForceKeepPuppet() const { return _forceKeepPuppet; }
    void SetForceKeepPuppet(bool keep);
    void RestorePuppetTransformValues();
    // For designers: the puppet as it stands now is how it shall always stand.
    void UpdatePuppetTransformValues();
    // What his puppet wears and looks like; empty without a humanoid one.
    virtual CharacterAppearanceData GetCharacterAppearanceData(bool withEquippedItemVisuals, bool deepCopy, bool deepCopyKeepData) const;
    const std::vector<Engine::Ref<Engine::ParticleSystem>>& CharacterParticles() const { return _characterParticles; }
    // What stays bright while the world around a fight is dark.
    static int BattleLayer();

    // --- how it moves and where it looks, remembered for the next puppet ---
    void SetAnimatorFloat(Engine::AnimatorName parameter, float value);
    void SetAnimatorInt(Engine::AnimatorName parameter, int value);
    void SetAnimatorBool(Engine::AnimatorName parameter, bool value);
    // These two are lost without a puppet.
    void SetAnimatorTrigger(Engine::AnimatorName parameter);
    void PlayAnimation(Engine::AnimatorName state);
    void SetAnimatorMovementSpeed(float speed);
    void SetAnimatorMovementDirection(float direction);
    // 0 for a level way, 1 for one straight up or down.
    void SetAnimatorMovementDirection(Engine::Vector2 direction);
    // Speed and direction nothing.
    void StandStill();

    LookDirection GetLookDirection() const;
    virtual LookDirection GetOriginalLookDirection() const;
    void SetLookDirection(LookDirection direction);
    // By name or number; what is neither changes nothing.
    void SetLookDirection(const std::string& direction);
    void SetLookDirection(Engine::Vector3 direction);
    void SetLookDirectionByTargetPosition(Engine::Vector3 position);
    void SetLookDirectionByTargetObject(Engine::Ref<Engine::Object> target);
    void ResetLookDirection() { SetLookDirection(GetOriginalLookDirection()); }
    Engine::Ref<Engine::Object> GetTransform(PuppetTransform transform) const;
    Engine::Ref<Engine::Object> GetLookAtTransform() const;

    // --- what he holds ---
    bool IsLeftHandHeldEnabled() const { return _isLeftHandHeldEnabled; }
    bool IsRightHandHeldEnabled() const { return _isRightHandHeldEnabled; }
    virtual void SetHandHeldEnabled(::HeldInHand hand, bool enabled);
    void AddListenerOnHandHeldEnabledChanged(Engine::Handler<::HeldInHand> handler) { _onHeldInHandEnabledChanged.Add(std::move(handler)); }
    void RemoveListenerOnHandHeldEnabledChanged(const Engine::Handler<::HeldInHand>& handler) {
        _onHeldInHandEnabledChanged.Remove(handler);
    }
    // Each kind of character knows by itself what it holds and how hard it punches.
    virtual Engine::Shared<PersistentItem> GetHandHeld(::HeldInHand hand, bool ignoreEnabledState = false) const;
    virtual float GetFistDamage() const;
    virtual DamageType GetFistDamageType() const;
    virtual ::Battles::AttackAnimation GetFistAttackAnimation(::HeldInHand hand) const;
    virtual bool AreWeaponsUnsheathedByDefault() const { return false; }
    // At once; None: both hands.
    void CharacterSheatheWeapons(::HeldInHand hand);
    void CharacterUnsheatheWeapons(::HeldInHand hand);
    // With a movement, during which they change places.
    void CharacterSheatheWeaponsStart() { MoveWeapons(true); }
    void CharacterUnsheatheWeaponsStart() { MoveWeapons(false); }

    // --- his numbers ---
    const ::Character::CharacterStats& CharacterStats() const { return _characterStats; }
    // The effective value of a stat, with everything that changes it.
    virtual float GetCharacterStat(CharacterStat stat) const;
    // Kept within the stat's limits; listeners hear of a change.
    void SetCharacterStat(CharacterStat stat, float value);
    // The same for money, experience and whatever else is counted, to the last one.
    void SetWholeStat(CharacterStat stat, int value);
    int Health() const;
    int MaxHealth() const;
    int Focus() const;
    int MaxFocus() const;
    int ReservedFocus() const;
    void SetHealth(int health);
    // The level of an ability or passive, from bought skills and from items.
    virtual int GetSkillLevel(Skills::SkillID skill, bool includeSkills = true, bool includeItems = true) const;
    // His own copy of each passive that does something by itself. Those who learn and forget check them after each change.
    std::map<Skills::SkillID, Engine::Shared<Skills::Passives::PassiveSkill>> PassiveSkillInstances;
    virtual void CheckPassiveSkillInstances() {}
    void CleanUpPassiveSkillInstances();
    // Whatever adds to a stat. Who changes a source drops what was added up from it, and then announces the stat.
    virtual void GetCharacterStatModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const;
    void ClearCachedCharacterStatModifications(CharacterStat stat) { _cachedCharacterStatModifications.erase(stat); }
    void ClearAllCachedCharacterStatModifications() { _cachedCharacterStatModifications.clear(); }

    // For whoever shows one stat of this character.
    void AddListenerOnCharacterStatChanged(CharacterStat stat, Engine::Handler<CharacterStat> handler);
    void RemoveListenerOnCharacterStatChanged(CharacterStat stat, const Engine::Handler<CharacterStat>& handler);
    void OnCharacterStatChanged(CharacterStat stat);
    void OnCharacterStatsChanged(const std::vector<CharacterStat>& stats);
    void OnAllCharacterStatsChanged();

    // --- what happens to him ---
    // Passives and effects may change the damage first; the answer is what was dealt. Dead is who has no health left.
    Damage TakeDamage(Damage damage);
    // Gives the health that was gained. Only one that may revive helps the dead.
    int Heal(int healAmount, bool canRevive, bool doFloatingTip);
    // A potion or the like does its work, after the movement if one is wanted. It stays where it is: who owns it takes
    // it away.
    virtual void ConsumeItem(const Engine::Shared<PersistentItem>& item, bool doAnimation);

    // Bars that blows fill, one of each kind. False when nothing was added.
    bool AddBuildup(Engine::Ref<Character> source, HandHeldMechanicType mechanic, float effectValue, float fillAmount);
    Engine::Shared<::Battles::StatusEffects::BuildupStatusEffects::BuildupStatusEffect> GetBuildupStatusEffect(
        HandHeldMechanicType mechanic) const;
    float GetBuildupPercent(HandHeldMechanicType mechanic) const;  // 0 to 1
    void ResetBuildup(HandHeldMechanicType mechanic);
    void ResetBuildUps();

    // All other effects. Whoever wants only one of a kind looks for it first.
    using StatusEffect = ::Battles::StatusEffects::StatusEffect;
    const std::vector<Engine::Shared<StatusEffect>>& StatusEffects() const { return _statusEffects; }
    void AddStatusEffect(Engine::Shared<StatusEffect> effect);
    void RemoveStatusEffect(const Engine::Shared<StatusEffect>& effect);
    // Some effects survive the end of a fight, and some death.
    void ClearAllSelfOwnedStatusEffects(bool canPreserveStatusEffects, bool isDeathClear);
    Engine::Shared<StatusEffect> GetStatusEffect(::Battles::StatusEffects::StatusEffectId id) const;
    template <class T>
    Engine::Shared<T> GetStatusEffect() const {
        for (const auto& effect : _statusEffects)
            if (const auto found = Engine::SharedCast<T>(effect)) return found;
        return {};
    }
    template <class T>
    std::vector<Engine::Shared<T>> GetStatusEffects() const {
        std::vector<Engine::Shared<T>> all;
        for (const auto& effect : _statusEffects)
            if (const auto found = Engine::SharedCast<T>(effect)) all.push_back(found);
        return all;
    }
    int GetStatusEffectCount(::Battles::StatusEffects::StatusEffectId id) const;  // buildups too
    int GetStatusEffectsCount() const { return static_cast<int>(_statusEffects.size() + _buildupStatusEffects.size()); }
    // None: all there are.
    std::vector<Engine::Shared<::Battles::StatusEffects::IStatusEffect>> GetAllStatusEffectsOfType(
        ::Battles::StatusEffects::StatusEffectType type, bool onlyRemovable) const;
    bool IsStunned(bool checkIfAlreadyTriggered) const;
    bool IsRooted() const;
    bool IsSilenced() const;
    // The end of one of his turns.
    Engine::Routine TickStatusEffects();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    // His puppet is seen; who never has one is always shown.
    bool IsShown() const;
    // What was said last about where he looks; None: nothing yet.
    LookDirection RememberedLookDirection() const { return _cachedLookDirection; }
    // How he moves now, for saves, and again later.
    std::pair<Engine::Shared<AnimatorStateData>, Engine::Shared<AnimatorStateData>> GetAnimationState() const;
    void RestoreAnimationState(const Engine::Shared<AnimatorStateData>& front, const Engine::Shared<AnimatorStateData>& back);
    // While this lives he counts as not begun: his numbers change, but he neither cries out nor dies of it.
    class QuietChange {
    public:
        explicit QuietChange(Character& character) : _character(character), _before(character._isInitialized) {
            character._isInitialized = false;
        }
        ~QuietChange() { _character._isInitialized = _before; }
        QuietChange(const QuietChange&) = delete;
        QuietChange& operator=(const QuietChange&) = delete;

    private:
        Character& _character;
        bool _before;
    };

    // Near the screen he has a puppet, elsewhere none.
    virtual void OnCharacterVisibilityChanged(bool visible);
    virtual void OnPuppetVisibilityChanged(bool /*visible*/) {}
    virtual void OnPuppetClaimed();
    virtual void SetupStates();
    // Between him and the character's one save document.
    virtual void SaveData(Engine::Shared<SaveDataDTO> /*save*/) {}
    virtual void LoadSaveData(Engine::Shared<SaveDataDTO> /*save*/) {}
    virtual void AddCharacterArchetypeModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const;
    // Who can block dodges less.
    void AddDodgeModifierBasedOnBlockChance(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const;

private:
    struct Modifiers {
        float Additive = 0, Percentage = 0, Multiplier = 1;
    };

    static constexpr int UpdateInterval = 5;
    static constexpr float CullingVerticalPositionOffset = 0.2f, PuppetCullingRadius = 8, StateMachineCullingRadius = 20;

    Engine::Routine SetupCullingWhenStarted();
    void SetupCulling();
    void UpdateStateMachineVisibility();
    Engine::Vector3 GetCullingPosition() const;
    void RestoreAnimationState();
    Engine::Ref<HumanoidPuppetController> HumanoidPuppet() const;
    void SetWeaponsSheathed(::HeldInHand hand, bool sheathed);
    void MoveWeapons(bool sheathe);
    Engine::Routine MoveWeaponsRoutine(bool sheathe);
    const Modifiers& GetModifiers(CharacterStat stat) const;
    void AfterHealthChanged(int before);
    void SetIsDead(bool isDead);
    void ApplyCollisionPreset();

    std::string _name;
    Engine::Asset<Engine::Template> _puppetTemplate;
    Engine::Ref<::Character::PuppetController> _puppetController;
    bool _isPersonalPuppet = false;  // stood below him from the beginning; it is never given away
    bool _forceKeepPuppet = false;
    Engine::Vector2 _puppetPosition;
    Engine::Quaternion _puppetRotation;
    Engine::Vector2 _puppetScale{1, 1};
    Engine::Asset<Engine::AnimatorController> _frontAnimatorController, _backAnimatorController;
    Engine::Shared<::Util::ExtensionMethods::AnimatorStateData> _frontAnimatorStateData, _backAnimatorStateData;
    Engine::Ref<Engine::SortingGroup> _sortingGroup;
    std::vector<Engine::Ref<Engine::ParticleSystem>> _characterParticles;
    float _attackPositionOffset = 0;
    Engine::Shared<::Util::Culling::CullingComponent> _puppetCullingComponent, _stateMachineCullingComponent;  // players have no second one
    int _updateIndex = 0;                                                                                      // characters take turns
    Engine::Vector2 _cachedPosition, _previousPosition;

    Engine::Ref<::Character::StateMachine::StateMachine> _stateMachine;
    Engine::Ref<Engine::Body> _rigidbody2D;
    Engine::Ref<Engine::Collider> _collider;
    std::vector<Engine::Ref<Engine::Collider>> _allColliders;
    CollisionLayerOverrides _defaultLayerOverrides, _disabledLayerOverrides, _battleLayerOverrides;
    CharacterCollisionPreset _collisionPreset = CharacterCollisionPreset::Default;

    ::Character::CharacterStats _characterStats;
    mutable std::map<CharacterStat, Modifiers> _cachedCharacterStatModifications;
    std::map<CharacterStat, Engine::Event<CharacterStat>> _onCharacterStatChangeCallbacks;
    Engine::Asset<GenderedCharacterSounds> _characterSounds;
    bool _debugLogHealthChanges = false, _debugLogFocusChanges = false;  // each with whoever made it
    std::vector<Engine::Shared<::Battles::StatusEffects::BuildupStatusEffects::BuildupStatusEffect>> _buildupStatusEffects;
    std::vector<Engine::Shared<StatusEffect>> _statusEffects;

    LookDirection _cachedLookDirection{};
    float _cachedMovementSpeed = 0, _cachedMovementDirection = 0;
    Engine::Ref<Engine::Object> _lookAtTransform;
    bool _isLeftHandHeldEnabled = true, _isRightHandHeldEnabled = true;
    Engine::Event<::HeldInHand> _onHeldInHandEnabledChanged;
    Engine::RoutineHandle _sheatheRoutine;
    bool _isInitialized = false, _isBeingDestroyed = false;

    REFLECTED
};

}
