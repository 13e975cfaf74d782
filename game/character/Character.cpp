/*
 * Carries a character through his life in the scene and spares work while he is out of view. Once
 * start-up is over, SetupCulling registers his position, ManualUpdate keeps it current, and the
 * callbacks claim or release his puppet and switch his state machine and body on or off. A puppet
 * is either his own, set in the scene and kept, or lent by a pool while he is visible;
 * _isPersonalPuppet tells which, and much of the code depends on it. Code that touches
 * _puppetController must therefore expect it to be null.
 */
#include "game/character/Character.h"

#include "engine/animate/AnimatorController.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/SortingGroup.h"
#include "engine/object/Error.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Template.h"
#include "game/battles/AttackAnimation.h"
#include "game/battles/BattleController.h"
#include "game/battles/statuseffects/StatusEffect.h"
#include "game/character/CharacterAppearanceData.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterStat.h"
#include "game/character/Gender.h"
#include "game/character/GenderedCharacterSounds.h"
#include "game/character/Player.h"
#include "game/character/PuppetTransform.h"
#include "game/character/statemachine/DisabledState.h"
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"
#include "game/items/DamageType.h"
#include "game/items/HeldInHand.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CullingComponent.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/PuppetController.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/util/AnimatorStateData.h"
#include "game/util/PoolManager.h"
#include "game/world/areas/Area.h"
#include "game/world/areas/ReincarnateEnemyManager.h"
#include "game/world/characters/Enemy.h"

// The range check in SetCollidersPreset takes Default as the lowest and Pathing as the highest
// preset, so a new one has to lie between them or the check must change.
REFLECT_ENUM(Character::CharacterCollisionPreset, Default, Disabled, Battle, Pathing)
REFLECT_ENUM(Character::PuppetTransform, None, Above, Center, Bottom)

REFLECT(Character::Character, Engine::Component)
    FIELD(_name)
    FIELD(_puppetTemplate)
    FIELD(_puppetController)
    FIELD(_forceKeepPuppet)
    FIELD(_puppetPosition)
    FIELD(_puppetRotation)
    FIELD(_puppetScale)
    FIELD(_frontAnimatorController)
    FIELD(_backAnimatorController)
    FIELD(_sortingGroup)
    FIELD(_attackPositionOffset)
    FIELD(_characterParticles)
    FIELD(_stateMachine)
    FIELD(_rigidbody2D)
    FIELD(_collider)
    FIELD(_defaultLayerOverrides)
    FIELD(_disabledLayerOverrides)
    FIELD(_battleLayerOverrides)
    FIELD(_characterStats)
    FIELD(_characterSounds)
    FIELD(_debugLogHealthChanges)
    FIELD(_debugLogFocusChanges)
    FIELD(_lookAtTransform)
    FIELD(Gender)
END

namespace Character {

using ::Core::SaveManager;
using ::Util::ExtensionMethods::AnimatorExtensionMethods;
using ::Util::ExtensionMethods::AnimatorStateData;

// --- his life ---

void Character::OnCreated() {
    Component::OnCreated();
    // Each character draws his own slot, so that the position checks in ManualUpdate are spread
    // over the frames and don't all fall on the same one.
    _updateIndex = Engine::Random::Range(0, UpdateInterval);
    // A small scene needs to name none of his parts.
    if (!_stateMachine) _stateMachine = Owner().GetOrAdd<::Character::StateMachine::StateMachine>();
    if (!_rigidbody2D) _rigidbody2D = Get<Engine::Body>();
    // Must be read before the first ClaimPuppet, which fills the same field with a lent puppet.
    // What is there now came with the scene and is his to keep.
    _isPersonalPuppet = static_cast<bool>(_puppetController);
    _frontAnimatorStateData = Engine::MakeShared<AnimatorStateData>();
    _backAnimatorStateData = Engine::MakeShared<AnimatorStateData>();
}

void Character::OnEnabled() {
    Component::OnEnabled();
    // Culling reads the cached position, so it has to be right before SetupCulling runs. Both are
    // set alike because he hasn't moved yet.
    _cachedPosition = _previousPosition = Owner().Position();
    _stateMachine->Init(this);
    StartRoutine(SetupCullingWhenStarted());
    _stateMachine->SetEnabled(true);
}

void Character::OnStarted() {
    Component::OnStarted();
    if (!_collider) _collider = Get<Engine::Collider>();
    ApplyCollisionPreset();  // he may have been switched off before his first frame
    // He starts with full health and focus. This comes before the load listener is added, so a
    // load reported to that listener comes after these values.
    SetCharacterStat(CharacterStat::Health, GetCharacterStat(CharacterStat::MaxHealth));
    SetCharacterStat(CharacterStat::Focus, GetCharacterStat(CharacterStat::MaxFocus));
    SetupStates();
    _isInitialized = true;
    if (const auto saves = SaveManager::Instance) {
        saves->AddOnSaveListener(Engine::Bind<&Character::SaveData>(this));
        saves->AddOnLoadListener(Engine::Bind<&Character::LoadSaveData>(this));
    }
    // Someone who was put into DisabledState before his first frame stays there; anyone else
    // enters his initial state.
    if (!Engine::SharedCast<::Character::StateMachine::DisabledState>(_stateMachine->CurrentState())) EnterInitialState();
    if (_isPersonalPuppet) OnPuppetClaimed();
    else OnPuppetVisibilityChanged(IsShown());
}

// Without a puppet he counts as shown only if he has no template either, since then there is none
// to wait for.
bool Character::IsShown() const { return _puppetController ? _puppetController->IsVisible() : !_puppetTemplate; }

// The culling components are cleaned up as well as the puppet released; they are kept, and
// SetupCulling sets them up again when he is next enabled.
void Character::OnDisabled() {
    if (_stateMachineCullingComponent) _stateMachineCullingComponent->CleanUp();
    _stateMachine->SetEnabled(false);
    if (_puppetCullingComponent) _puppetCullingComponent->CleanUp();
    ReleasePuppet();
    Component::OnDisabled();
}

void Character::OnDestroyed() {
    _isBeingDestroyed = true;
    CleanUpPassiveSkillInstances();
    ResetBuildUps();
    ClearAllSelfOwnedStatusEffects(false, false);
    Component::OnDestroyed();
}

void Character::SetupStates() { _stateMachine->Init(this); }

// The state machine chooses the first state that is valid now; if it finds none, he idles.
void Character::EnterInitialState() {
    if (const auto first = _stateMachine->GetFirstValidState()) _stateMachine->SetState(first);
    else _stateMachine->SetState<::Character::StateMachine::IdleState>(true);
}

std::string Character::Name() const {
    // Enemies are called "Enemies/Wolf", which the player reads in his language.
    std::string name = _name;
    if (_name.starts_with("Enemies/")) name = ::Localization::LocalizationHelper::GetLocalizedString(_name);
    // Only the one enemy whom the manager holds gets a number, one more than his deaths: "Wolf"
    // killed twice is called "Wolf 3".
    const auto lives = ::World::ReincarnateEnemyManager::Instance;
    const auto reborn = lives ? lives->Enemy() : Engine::Ref<Enemy>();
    return reborn && reborn.Get() == this ? name + " " + std::to_string(reborn->TimesKilled + 1) : name;
}

::Character::CharacterArchetype Character::CharacterArchetype() const { return ::Character::CharacterArchetype::None; }

// Areas are kept by id and without duplicates, so entering one twice still takes a single ExitArea
// to leave it.
void Character::EnterArea(Engine::Ref<::World::Area> area) {
    if (std::find(CurrentAreas.begin(), CurrentAreas.end(), area->Id()) == CurrentAreas.end()) CurrentAreas.push_back(area->Id());
}
void Character::ExitArea(Engine::Ref<::World::Area> area) { std::erase(CurrentAreas, area->Id()); }

void Character::CleanUpPassiveSkillInstances() {
    // The map is emptied before the first clean-up, so a passive that reaches back to it can't
    // disturb the loop, and a second call finds nothing to do.
    for (const auto& [skill, passive] : std::exchange(PassiveSkillInstances, {})) passive->CleanUpInstance();
}

// --- near the screen and away from it ---

Engine::Routine Character::SetupCullingWhenStarted() {
    // The flag is read before the wait and tested after it, so at least one frame passes even if
    // start-up is long over, and one more follows the frame in which it is first seen to have
    // ended.
    bool wasStarting = true;
    while (wasStarting) {
        wasStarting = ::Services::IsStarting;
        co_await Engine::NextFrame();
    }
    SetupCulling();
}

// Up to two ranges are watched: one for the puppet, which a personal puppet doesn't need, and one
// for the state machine, which the player goes without so that distance never puts him to sleep.
// Existing components are reused, so this can run at every enabling.
void Character::SetupCulling() {
    using ::Util::Culling::CullingComponent;
    if (!_isPersonalPuppet) {
        if (!_puppetCullingComponent) _puppetCullingComponent = Engine::MakeShared<CullingComponent>();
        _puppetCullingComponent->Setup(GetCullingPosition(), PuppetCullingRadius, {this, &Character::OnCharacterVisibilityChanged},
            {this, [this] { OnCharacterVisibilityChanged(false); }});
    }
    if (dynamic_cast<Player*>(this)) return;
    if (!_stateMachineCullingComponent) _stateMachineCullingComponent = Engine::MakeShared<CullingComponent>();
    _stateMachineCullingComponent->Setup(GetCullingPosition(), StateMachineCullingRadius,
        {this, [this](bool) { UpdateStateMachineVisibility(); }}, {this, &Character::UpdateStateMachineVisibility});
}

void Character::UpdateStateMachineVisibility() {
    // A fighter stays awake even when he is out of range. Needs the component that SetupCulling
    // makes, so it can't be called for the player or before culling is set up.
    const bool isActive = _stateMachineCullingComponent->IsVisible() || ::Battles::BattleController::IsCharacterPartOfAnyBattle(this);
    _stateMachine->IsVisible = isActive;
    if (_rigidbody2D) _rigidbody2D->SetSimulated(isActive);
}

// Built on the cached position, not the live one, and raised by an offset so that the circle isn't
// centred on his origin; depth is left out.
Engine::Vector3 Character::GetCullingPosition() const { return {_cachedPosition.X, _cachedPosition.Y + CullingVerticalPositionOffset, 0}; }

void Character::ManualUpdate() {
    // He is looked at once in UpdateInterval frames. With an interval of 10, say, and slot 3, that
    // is in frames 3, 13, 23 and so on.
    if (Engine::Time::FrameNumber() % UpdateInterval != _updateIndex) return;
    _cachedPosition = Owner().Position();
    // The lengths are squared: 1e-10 stands for a move of 0.00001 since the last look. Someone
    // standing still costs the culling nothing.
    if ((_cachedPosition - _previousPosition).SquaredLength() >= 1e-10f) {
        if (_stateMachineCullingComponent)
            _stateMachineCullingComponent->UpdatePositionAndRadius(GetCullingPosition(), StateMachineCullingRadius);
        if (_puppetCullingComponent) _puppetCullingComponent->UpdatePositionAndRadius(GetCullingPosition(), PuppetCullingRadius);
    }
    _previousPosition = _cachedPosition;
}

// Without a culling component he counts as visible, which covers personal puppets and the time
// before SetupCulling.
bool Character::PuppetIsVisible() const { return !_puppetCullingComponent || _puppetCullingComponent->IsVisible(); }

void Character::OnCharacterVisibilityChanged(bool visible) {
    if (visible) ClaimPuppet();
    else ReleasePuppet();
    if (_sortingGroup) _sortingGroup->SetEnabled(visible);
}

// --- his solid body ---

const std::vector<Engine::Ref<Engine::Collider>>& Character::AllColliders() {
    // Searched once and then remembered, so colliders added later are missed; destroyed ones are
    // skipped where the list is used. An empty result is searched for again.
    if (_allColliders.empty()) _allColliders = Owner().FindAllBelow<Engine::Collider>(true);
    return _allColliders;
}

void Character::SetCollidersEnabled(bool enabled) {
    for (const auto& collider : AllColliders())
        if (collider) collider->SetEnabled(enabled);
}

void Character::SetCollidersPreset(CharacterCollisionPreset preset) {
    if (preset == _collisionPreset) return;
    if (preset < CharacterCollisionPreset::Default || preset > CharacterCollisionPreset::Pathing)
        throw Engine::OutOfRangeError("preset", static_cast<long long>(preset));
    // Stored before it is applied, since ApplyCollisionPreset reads the field. If his collider
    // isn't known yet, OnStarted applies the stored preset later.
    _collisionPreset = preset;
    ApplyCollisionPreset();
    const auto battleCollider = _puppetController ? _puppetController->BattleCollider() : nullptr;
    if (!battleCollider) return;
    _battleLayerOverrides.ApplyToCollider(battleCollider);
    // The battle collider sits on the puppet and is active in the Battle preset alone. A negative
    // layer means that the project has no "Battle" layer, and the object then keeps the one it
    // has.
    battleCollider->Owner().SetActive(preset == CharacterCollisionPreset::Battle);
    if (const int layer = Engine::Layers::Find("Battle"); layer >= 0) battleCollider->Owner().SetLayerWithDescendants(layer);
}

void Character::ApplyCollisionPreset() {
    if (!_collider) return;
    // Default alone gives him a solid body. Disabled, Battle and Pathing all put the disabled
    // overrides on his main collider; in battle the puppet's collider takes over.
    const bool isSolid = _collisionPreset == CharacterCollisionPreset::Default;
    (isSolid ? _defaultLayerOverrides : _disabledLayerOverrides).ApplyToCollider(_collider);
}

CharacterAppearanceData Character::GetCharacterAppearanceData(bool, bool deepCopy, bool deepCopyKeepData) const {
    // The appearance is read from the puppet, so the result is a blank record for anyone not
    // humanoid and also while a lent puppet is given back.
    const auto humanoid = Engine::RefCast<HumanoidPuppetController>(_puppetController);
    return humanoid ? humanoid->GetAppearanceData(deepCopy, deepCopyKeepData) : CharacterAppearanceData();
}

int Character::BattleLayer() { return Engine::Layers::Find("Battle"); }

void Character::SetRigidbodyType(Engine::BodyKind type) {
    if (!_rigidbody2D) return;
    _rigidbody2D->SetKind(type);
    // A kinematic body isn't slowed by forces, so the speed it had before would carry it on for
    // good if it weren't cleared here.
    if (type != Engine::BodyKind::Kinematic) return;
    _rigidbody2D->SetVelocity({});
    _rigidbody2D->SetAngularVelocity(0);
}

// --- his puppet ---

void Character::ClaimPuppet() {
    // Does nothing if he has a puppet already or no template to make one from, so it may be called
    // at any time.
    if (_puppetController || !_puppetTemplate) return;
    const auto prototype = _puppetTemplate->Prototype().Get<::Character::PuppetController>();
    _puppetController = ::Util::Pooling::PoolManager::Instance->GetInstance(prototype, &Owner(), false);
    // Comes before OnPuppetClaimed, which activates the puppet, so that it doesn't appear at its
    // last owner's place or size.
    RestorePuppetTransformValues();
    OnPuppetClaimed();
}

void Character::OnPuppetClaimed() {
    _puppetController->OnVisibilityChanged = {this, &Character::OnPuppetVisibilityChanged};
    // The callback reports changes only, so the present state is passed on once by hand.
    OnPuppetVisibilityChanged(_puppetController->IsVisible());
    if (_frontAnimatorController) _puppetController->SetFrontAnimatorController(_frontAnimatorController);
    if (_backAnimatorController) _puppetController->SetBackAnimatorController(_backAnimatorController);
    _puppetController->Owner().SetActive(true);
    if (const auto humanoid = HumanoidPuppet()) {
        // What the last owner of a lent puppet hid is nobody else's business.
        humanoid->LeftWeaponHidden = !_isLeftHandHeldEnabled;
        humanoid->RightWeaponHidden = !_isRightHandHeldEnabled;
        // A personal puppet keeps the helmet setting it came with; a lent one may still carry
        // another's.
        if (!_isPersonalPuppet) humanoid->HideHelmet = false;
    }
    SetWeaponsSheathed(::HeldInHand::None, !AreWeaponsUnsheathedByDefault());
    // A lent puppet takes up the animation that ReleasePuppet noted from the one before it. A
    // personal puppet was never away and has nothing to catch up on.
    if (!_isPersonalPuppet) RestoreAnimationState();
}

// Depends on the puppet alone and is started on the CoroutineManager, so it runs to its end even
// if the character who let go of it is disabled or destroyed meanwhile.
static Engine::Routine GiveBack(Engine::Ref<PuppetController> puppet) {
    puppet->Owner().SetActive(false);
    const auto reset = puppet->ResetPuppet();
    co_await reset;
    if (!reset.IsDone()) co_return;
    co_await Engine::NextFrame();
    const auto pools = ::Util::Pooling::PoolManager::Instance;
    // Frames have passed since the start, and puppet or pool may be gone by now, as when a scene
    // closes.
    if (!puppet || !pools) co_return;
    // Moved away from the character first; left below him, it would be destroyed along with him
    // while the pool still counts on it.
    puppet->Owner().SetParent(pools->ParentlessTransform());
    pools->ReturnInstance(puppet);
}

void Character::ReleasePuppet() {
    // Kept are his own puppet and one that is held by SetForceKeepPuppet, even when he is
    // disabled.
    if (_isPersonalPuppet || _forceKeepPuppet || !_puppetController) return;
    // The field is emptied first, so whoever hears below that he is hidden no longer finds a
    // puppet.
    const auto puppet = std::exchange(_puppetController, nullptr);
    // Has to happen before GiveBack starts, because that resets the puppet and its animation would
    // be lost.
    _frontAnimatorStateData = AnimatorExtensionMethods::GetStateData(*puppet->FrontAnimator());
    _backAnimatorStateData = AnimatorExtensionMethods::GetStateData(*puppet->BackAnimator());
    OnPuppetVisibilityChanged(false);
    ::Util::CoroutineManager::CoroutineManager::StartRoutine(GiveBack(puppet));
}

void Character::SetForceKeepPuppet(bool keep) {
    _forceKeepPuppet = keep;
    // Keeping claims a puppet at once, even out of view. Letting go releases it only if he is out
    // of view or inactive; otherwise the culling will do so when the time comes.
    if (keep) ClaimPuppet();
    else if (!PuppetIsVisible() || !Owner().IsActiveInHierarchy()) ReleasePuppet();
}

void Character::RestorePuppetTransformValues() {
    if (!_puppetController) return;
    Engine::Object& puppet = _puppetController->Owner();
    puppet.SetLocalPosition(_puppetPosition);
    puppet.SetLocalRotation(_puppetRotation);
    puppet.SetLocalScale({_puppetScale.X, _puppetScale.Y, _puppetScale.X});
}

void Character::UpdatePuppetTransformValues() {
    // Looks below him as well, so the values can be taken from a puppet that no one has claimed.
    // RestorePuppetTransformValues later gives them to each lent one.
    const auto puppet = _puppetController ? _puppetController : Owner().FindBelow<::Character::PuppetController>(true);
    if (!puppet) throw Engine::NullReferenceError("No puppet to save values from");
    _puppetPosition = puppet->Owner().LocalPosition();
    _puppetRotation = puppet->Owner().LocalRotation();
    _puppetScale = puppet->Owner().LocalScale();
}

// --- bare hands ---

Engine::Shared<PersistentItem> Character::GetHandHeld(::HeldInHand, bool) const {
    // A plain character has no equipment to look up; a derived class that can be asked for it must
    // override this, or the call throws.
    throw Engine::InvalidOperationError("GetHandHeld() must be implemented by children");
}
float Character::GetFistDamage() const { throw Engine::InvalidOperationError("GetFistDamage() must be implemented by children"); }

// None without the passive that gives him some.
static Engine::Asset<::Skills::Passives::Items::Claws> ClawsOf(const Character& character) {
    using ::Skills::SkillID;
    // The passive counts from level 1; at 0 the callers fall back on plain fists, with Blunt
    // damage and the punching animations.
    return character.GetSkillLevel(SkillID::Claws) > 0
        ? ::Skills::SkillRepository::GetInstance()->GetSkill<::Skills::Passives::Items::Claws>(SkillID::Claws)
        : nullptr;
}

DamageType Character::GetFistDamageType() const {
    const auto claws = ClawsOf(*this);
    return claws ? claws->_damageType : DamageType::Blunt;
}

::Battles::AttackAnimation Character::GetFistAttackAnimation(::HeldInHand hand) const {
    const auto claws = ClawsOf(*this);
    // A blow comes from one definite hand, so None or any other value throws instead of picking a
    // side.
    switch (hand) {
        case ::HeldInHand::Left: return claws ? claws->_leftAttackAnimation : ::Battles::AttackAnimation::PunchLeft;
        case ::HeldInHand::Right: return claws ? claws->_rightAttackAnimation : ::Battles::AttackAnimation::PunchRight;
        default: throw Engine::OutOfRangeError("hand", static_cast<long long>(hand));
    }
}

}
