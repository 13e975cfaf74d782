/*
 * Carries a character who isn't the player through his life in the scene: he reports to the
 * manager, gets his looks and name label, and is saved and restored under his GUID. Creation
 * prepares the data and the label, enabling connects the triggers, and a routine waits for the end
 * of the start-up before he is announced as visible. From then on battles, cutscenes, dialogues
 * and whoever enters or leaves his trigger all lead to one update, which works out afresh whether
 * name and icons are seen. His looks are applied when he claims a puppet, since there is nothing
 * to dress before.
 */
#include "game/world/characters/NPC.h"

#include "engine/draw/RendererTweens.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Reflect.h"
#include "engine/scene/PersistentGuid.h"
#include "engine/sound/SoundEvent.h"
#include "engine/text/TextRenderer.h"
#include "game/battles/AttackAnimation.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterAppearanceData.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/LookDirection.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/character/statemachine/NPCDialogueState.h"
#include "game/character/statemachine/NPCFollowPlayerState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/signals/BattleSignals.h"
#include "game/dialogue/DialogueStarter.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/items/DamageType.h"
#include "game/items/ItemFilter.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/skills/npc/NpcSkillSet.h"
#include "game/util/FloatExtensions.h"
#include "game/util/VectorExtensions.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "game/world/scripting/Cutscene.h"

REFLECT(Character::NPC, Character::Character)
    FIELD(_npcID)
    FIELD(_id)
    FIELD(_characterArchetype)
    FIELD(_characterTrigger)
    FIELD(_nameLabel)
    FIELD(_humanoidAppearanceData)
    FIELD(_startLookDirection)
    FIELD(_canFly)
    FIELD(_defaultWeaponsUnsheathed)
    FIELD(_shouldTurnToPlayer)
    FIELD(IsImportant)
    FIELD(_turnToPlayerTrigger)
    FIELD(_battleMusic)
    FIELD(_level)
    FIELD(_isGreatEnemy)
    FIELD(_fistDamage)
    FIELD(_fistDamageType)
    FIELD(_fistRightHandAnimation)
    FIELD(_fistLeftHandAnimation)
    FIELD(_rightWeapon)
    FIELD(_leftWeapon)
    FIELD(_skillSetScriptableObject)
    FIELD(_skillSet)
    FIELD(_guaranteedLoot)
    FIELD(_guaranteedRandomLoot)
    FIELD(_shouldSaveNpcData)
    FIELD(_loadAliveState)
    FIELD(_loadPosition)
    FIELD(_loadLookDirection)
    FIELD(_loadAnimatorStateData)
END

namespace Character {

using ::Battles::BattleController;
using ::Core::Signals::Signals;
using ::World::Cutscenes::Cutscene;

// Sets the enum members that the header declares without a default value.
NPC::NPC()
    : _npcID(::Character::NpcID::None),
      _characterArchetype(::Character::CharacterArchetype::None),
      _startLookDirection(LookDirection::SouthEast),
      _fistDamageType(DamageType::Blunt),
      _fistRightHandAnimation(::Battles::AttackAnimation::PunchRight),
      _fistLeftHandAnimation(::Battles::AttackAnimation::PunchLeft) {}
// Defined here because the header only forward-declares ItemFilter, and destroying the vector of
// them needs the complete type.
NPC::~NPC() = default;

// --- his life ---

void NPC::OnCreated() {
    if (_humanoidAppearanceData) {
        // He gets a deep copy of his own, so changes to his looks don't reach the asset, which
        // others may share.
        SetHumanoidAppearanceDataInstance(_humanoidAppearanceData->_characterAppearanceData.DeepCopy(true));
        Gender = _humanoidAppearanceDataInstance->_gender;
        _humanoidAppearanceDataInstance->PreloadResourceLocations();
    }
    if (!_id) _id = Get<Engine::PersistentGuid>();
    if (NPCManager::Instance) NPCManager::Instance->AddNPC(this);
    Character::OnCreated();
    SetupNameLabel();
    const Engine::Vector3 place = Owner().Position();
    // The depth is dropped from both the remembered place and the real one, so the two agree from
    // the beginning.
    OriginalPosition = {place.X, place.Y, 0};
    Owner().SetPosition(OriginalPosition);
}

void NPC::OnStarted() {
    // A trigger assigned by designers wins. Otherwise the children are searched in order and the
    // first trigger found is taken; if there is none, it stays empty.
    if (_shouldTurnToPlayer && !_turnToPlayerTrigger)
        for (int i = 0; i < Owner().ChildCount() && !_turnToPlayerTrigger; ++i)
            _turnToPlayerTrigger = Owner().Child(i)->FindBelow<CharacterTrigger>();
    Character::OnStarted();
    if (!_nameLabel) return;
    FadeNameLabel(0, 0);
    // Collected once, here: icons put below the label later wouldn't fade with the others.
    _nameIcons = _nameLabel->Owner().FindAllBelow<Engine::SpriteRenderer>(true);
}

void NPC::OnEnabled() {
    Character::OnEnabled();
    // Runs on each enabling, not just the first, because OnDisabled takes the label's listeners
    // away again.
    StartRoutine(ShowWhenStarted());
    if (_characterTrigger) {
        _characterTrigger->AddListenerOnCharacterEnter(Engine::Bind<&NPC::OnCharacterNearby>(this));
        _characterTrigger->AddListenerOnCharacterExit(Engine::Bind<&NPC::OnCharacterNearby>(this));
    }
    if (NPCManager::Instance) NPCManager::Instance->SetNPCEnabled(this);
}

void NPC::OnDisabled() {
    if (NPCManager::Instance) NPCManager::Instance->SetNPCDisabled(this);
    Character::OnDisabled();
    if (_characterTrigger) {
        _characterTrigger->RemoveListenerOnCharacterEnter(Engine::Bind<&NPC::OnCharacterNearby>(this));
        _characterTrigger->RemoveListenerOnCharacterExit(Engine::Bind<&NPC::OnCharacterNearby>(this));
    }
    ListenForNameLabel(false);
}

void NPC::OnDestroyed() {
    if (NPCManager::Instance) NPCManager::Instance->RemoveNPC(this);
    Character::OnDestroyed();
}

Engine::Routine NPC::ShowWhenStarted() {
    while (::Services::IsStarting) co_await Engine::NextFrame();
    co_await Engine::Frames(2);
    // Asked after the waiting, as he may have been hidden meanwhile. In that case
    // OnPuppetVisibilityChanged does the same work when he appears.
    if (!IsShown()) co_return;
    if (NPCManager::Instance) NPCManager::Instance->SetNPCVisible(this, true);
    ListenForNameLabel(true);
    UpdateNameLabelAndIcons();
}

void NPC::OnPuppetVisibilityChanged(bool visible) {
    Character::OnPuppetVisibilityChanged(visible);
    // Who isn't seen can't be bumped into or trigger anything with his colliders, either.
    SetCollidersEnabled(visible);
    if (NPCManager::Instance) NPCManager::Instance->SetNPCVisible(this, visible);
    ListenForNameLabel(visible);
    if (visible) UpdateNameLabelAndIcons();
}

// --- what he does ---

void NPC::StartDialogue() {
    if (const auto starter = Get<DialogueStarter>()) starter->StartDialogue();
}

void NPC::EnterInitialState() {
    // The flag is read each time he returns to his initial state, so a follower goes on following
    // after an interruption.
    if (IsFollowingPlayer) StateMachine()->SetState<::Character::StateMachine::NPCFollowPlayerState>(true);
    else Character::EnterInitialState();
}

void NPC::EnterDialogue() { StateMachine()->SetState<::Character::StateMachine::NPCDialogueState>(true); }

// --- his looks ---

void NPC::SetHumanoidAppearanceDataInstance(const CharacterAppearanceData& appearance) {
    _humanoidAppearanceDataInstance = Engine::MakeShared<CharacterAppearanceData>(appearance);
}

LookDirection NPC::GetOriginalLookDirection() const {
    // The appearance data decides when there is any; the field on the component counts only for
    // those without.
    return _humanoidAppearanceDataInstance
        ? ::Util::ExtensionMethods::VectorExtensions::GetLookDirection(_humanoidAppearanceDataInstance->_startLookDirection)
        : _startLookDirection;
}

void NPC::OnPuppetClaimed() {
    Character::OnPuppetClaimed();
    LoadAppearance();
}

void NPC::LoadAppearance() {
    // A direction he has had before goes first, so claiming a puppet again doesn't turn him back
    // to his starting pose.
    const LookDirection direction =
        RememberedLookDirection() != LookDirection::None ? RememberedLookDirection() : GetOriginalLookDirection();
    // Empty when the puppet isn't a humanoid one. Then clothes and label height are left alone and
    // only the direction is set.
    const auto puppet = Engine::RefCast<HumanoidPuppetController>(PuppetController());
    if (_humanoidAppearanceDataInstance && puppet) {
        CharacterAppearanceData look = *_humanoidAppearanceDataInstance;
        look._startLookDirection = {};  // he turns at once, below; the clothes may come later, when he looks elsewhere
        puppet->LoadCharacterAppearanceData(std::move(look));
        constexpr float MetresPerCentimetre = 0.01f, AboveHisHead = 0.2f;
        if (_nameLabel) {
            Engine::Vector3 place = _nameLabel->Owner().LocalPosition();
            // The height is given in centimetres: 180 puts the label at 1.8 + 0.2 = 2 metres. X
            // and Z stay as designed.
            place.Y = _humanoidAppearanceDataInstance->_height * MetresPerCentimetre + AboveHisHead;
            _nameLabel->Owner().SetLocalPosition(place);
        }
    }
    SetLookDirection(direction);
}

// --- his name ---

// Breaks only between words.
static std::string KeepWordsWhole(const std::string& name) {
    // Each word is enclosed in its own pair of tags with a plain space between the pairs, so "Old
    // Tom" can break at the space but not within Old or Tom.
    std::string text = "<nobr>";
    for (const char letter : name) letter == ' ' ? text += "</nobr> <nobr>" : text += letter;
    return text + "</nobr>";
}

std::string NPC::ShownName() const {
    // An explicitly set name comes first, then the translation found under "Names/" and his name,
    // and at last the bare name itself, so a missing translation still shows something.
    if (!_shownName.IsEmpty()) return _shownName.Get();
    const std::string name = Name();
    return ::Localization::LocalizationHelper::TryGetLocalizedString("Names/" + name).value_or(name);
}

void NPC::WriteName() {
    if (_nameLabel) _nameLabel->SetText(KeepWordsWhole(ShownName()));
}

void NPC::SetupNameLabel() {
    if (!_nameLabel) return;
    // Must come before WriteName, which replaces the label's text: a nameless character takes what
    // the designer wrote there as his name.
    if (Name().empty()) SetName(_nameLabel->Text());
    WriteName();
    _nameLabel->SetEnabled(false);
    // Without a trigger the label could never appear, since its update asks whether the player
    // stands in one. OnEnabled connects to it.
    if (!_characterTrigger) _characterTrigger = Owner().GetOrAdd<CharacterTrigger>();
}

void NPC::ListenForNameLabel(bool isOn) {
    if (!_nameLabel) return;
    const auto change = [isOn](auto& event, const auto& handler) {
        // Removing first keeps each handler registered at most once, though both ShowWhenStarted
        // and OnPuppetVisibilityChanged may switch the listening on. Switching it off is the same
        // path without the adding.
        event.Remove(handler);
        if (isOn) event.Add(handler);
    };
    auto& begin = Signals::Get<::Core::Signals::OnBattleInit>();
    auto& end = Signals::Get<::Core::Signals::OnBattleFinished>();
    begin.RemoveListener(Engine::Bind<&NPC::OnBattleInit>(this));
    end.RemoveListener(Engine::Bind<&NPC::OnBattleFinished>(this));
    if (isOn) {
        begin.AddListener(Engine::Bind<&NPC::OnBattleInit>(this));
        end.AddListener(Engine::Bind<&NPC::OnBattleFinished>(this));
    }
    const auto update = Engine::Bind<&NPC::UpdateNameLabelAndIcons>(this);
    change(Cutscene::OnCutsceneStarted, update);
    change(Cutscene::OnCutsceneStopped, update);
    // Without a current dialogue runner the dialogue events are skipped; battles and cutscenes
    // still update the label.
    if (const auto talks = GameDialogueRunner::Current()) {
        change(talks->DialogueStarted, update);
        change(talks->DialogueComplete, update);
    }
}

// In this frame the fight still counts.
void NPC::OnBattleFinished(Engine::Ref<BattleController>, ::Backend::MatchType) { StartRoutine(UpdateNameLabelInNextFrame()); }

Engine::Routine NPC::UpdateNameLabelInNextFrame() {
    co_await Engine::NextFrame();
    UpdateNameLabelAndIcons();
}

void NPC::UpdateNameLabelAndIcons() {
    if (!_nameLabel || !IsShown() || (!PuppetController() && !StateMachine()->IsVisible)) return;
    constexpr float Duration = 0.25f;
    const auto talks = GameDialogueRunner::Current();
    const bool isBlocked = BattleController::IsAnyBattleActive() || (talks && talks->IsDialogueRunning()) || Cutscene::AnyCutsceneRunning();
    const auto player = Player::Current();
    // The name needs the player inside the trigger and nothing blocking. The icons below ignore
    // the trigger: they are seen from any distance unless a battle, dialogue or cutscene runs.
    FadeNameLabel(!isBlocked && player && _characterTrigger && _characterTrigger->IsCharacterInTrigger(player) ? 1.0f : 0.0f, Duration);
    for (const auto& icon : _nameIcons) {
        if (!icon) continue;
        // A fade still running from the last update would pull the alpha towards its old target.
        Engine::Tween::KillAll(icon.Get());
        Engine::FadeTo(*icon, isBlocked ? 0.0f : 1.0f, Duration);
    }
}

void NPC::FadeNameLabel(float alpha, float duration) {
    // The label must exist here; both callers have checked it.
    Engine::Tween::KillAll(_nameLabel.Get());
    const bool isSeen = ::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThan(alpha, 0);
    if (duration == 0) {
        _nameLabel->SetAlpha(alpha);
        _nameLabel->SetEnabled(isSeen);
        return;
    }
    // The label is enabled before it fades in, or the fade would be invisible, and disabled only
    // once it has faded out completely.
    if (isSeen) _nameLabel->SetEnabled(true);
    auto fade = Engine::FadeTo(*_nameLabel, alpha, duration);
    if (!isSeen) fade.OnComplete({this, [this] { _nameLabel->SetEnabled(false); }});
}

// --- where he was left ---

void NPC::SaveData(Engine::Shared<SaveDataDTO> save) {
    // Before he is initialised his values aren't his real state yet, and saving them would
    // overwrite a good record.
    if (!IsInitialized()) return;
    Character::SaveData(save);
    if (!_shouldSaveNpcData || !_id) return;
    auto record = save->GetNpcSaveData(_id->Id());
    // The new record is assigned within the call, so the lines below fill the same object that was
    // just handed to the save. An existing record is updated in place.
    if (!record) save->AddNpcSaveData(_id->Id(), record = Engine::MakeShared<NpcSaveDataDTO>());
    record->isDead = Health() == 0;
    record->position = Owner().Position();
    record->lookDirection = GetLookDirection();
    std::tie(record->frontAnimatorStateData, record->backAnimatorStateData) = GetAnimationState();
}

void NPC::LoadSaveData(Engine::Shared<SaveDataDTO> save) {
    Character::LoadSaveData(save);
    const auto record = _shouldSaveNpcData && _id ? save->GetNpcSaveData(_id->Id()) : nullptr;
    // Without a record, as in a first game, he stays where and how he was placed.
    if (!record) return;
    // Lives until the end of the method, so it covers all the changes below.
    const QuietChange quiet(*this);
    if (_loadPosition) Owner().SetPosition(record->position);
    if (_loadLookDirection) SetLookDirection(record->lookDirection);
    // A dead one gets no animation state, since his health of 0 decides how he is. If the alive
    // state isn't to be loaded, the animation is restored even from a dead one's record.
    if (_loadAliveState && record->isDead) SetHealth(0);
    else if (_loadAnimatorStateData) RestoreAnimationState(record->frontAnimatorStateData, record->backAnimatorStateData);
}

}
