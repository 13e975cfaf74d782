/*
 * Runs a status effect from set-up to removal. Setup first subscribes to what the effect listens
 * to, then builds its icons; TickTurns does the effect's work and then counts down. Expiry, a
 * permitted removal and the source's death all end in ForceRemoveStatusEffect, which unsubscribes,
 * clears the icons and takes the effect off its target. Countdown and icon text share the number
 * of turns left, so changes go through SetTurnsLeft to keep the labels in step.
 */
#include "game/battles/statuseffects/StatusEffect.h"

#include "engine/object/Enum.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleView.h"
#include "game/battles/StatusEffectId.h"
#include "game/character/Character.h"
#include "game/character/CharacterStat.h"
#include "game/core/Guarded.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/presentation/UIManager.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/util/SpriteReferences.h"

namespace Battles::StatusEffects {

using ::Character::CharacterStat;
using ::Core::TryTo;

Engine::Asset<Engine::Sprite> StatusEffect::StatusEffectIcon() const {
    const auto signs = ::Util::SpriteReferences::Instance;
    return signs ? signs->GetStatusEffectSprite(static_cast<int>(StatusEffectId())) : Engine::Asset<Engine::Sprite>();
}

// A negative count has no end and shows no number: -1 gives an empty text, 3 gives "3".
std::string StatusEffect::StatusEffectIconText() const { return _turnsLeft < 0 ? "" : std::to_string(_turnsLeft); }

void StatusEffect::SetTurnsLeft(int turns) {
    _turnsLeft = turns;
    UpdateUI();
}

void StatusEffect::Setup() {
    SetupInternal();
    SetupUI();
}

// May be called again: an icon that exists is only shown anew, and one that is missing, say
// because there was no popup last time, is made now.
void StatusEffect::SetupUI() {
    const auto services = ::Services::Instance;
    if (!services || !services->UIManager()) return;
    const auto view = services->UIManager()->AccessView<::Battles::UI::BattleView>();
    if (!view) return;
    // A duel has put aside the icons of those whom it left waiting.
    for (const auto& entry : {_statusEffectPanelEntry, _characterPopupPanelEntry})
        if (entry) entry->ShowIn(BattleController::Instance);
    // The icons are given a shared reference, so something must already own the effect; its
    // constructor is too early for this.
    const Engine::Shared<IStatusEffect> self = Engine::SharedFromThis(this);
    if (!_statusEffectPanelEntry && view->StatusEffectPanel()) {
        _statusEffectPanelEntry = view->StatusEffectPanel()->SetupStatusEffect(self);
        if (_statusEffectPanelEntry) _statusEffectPanelEntry->Setup(self);
    }
    if (_characterPopupPanelEntry) return;
    _characterPopup = view->GetPopupForCharacter(_target);
    if (_characterPopup) _characterPopupPanelEntry = _characterPopup->AddStatusEffectEntry();
    if (_characterPopupPanelEntry) _characterPopupPanelEntry->Setup(self);
}

void StatusEffect::UpdateUI() {
    if (_statusEffectPanelEntry) _statusEffectPanelEntry->UpdateLabel();
    if (_characterPopupPanelEntry) _characterPopupPanelEntry->UpdateLabel();
}

void StatusEffect::CleanUpUI() {
    if (_statusEffectPanelEntry) _statusEffectPanelEntry->CleanUp();
    if (_characterPopupPanelEntry) {
        // While the popup lives, the entry is removed through it, as it was added through it;
        // otherwise the entry has to clear itself.
        if (_characterPopup) _characterPopup->RemoveStatusEffectEntry(_characterPopupPanelEntry);
        else _characterPopupPanelEntry->CleanUp();
    }
    // With the references empty, a second clean-up does nothing and SetupUI can build new icons.
    _statusEffectPanelEntry = _characterPopupPanelEntry = nullptr;
    _characterPopup = nullptr;
}

void StatusEffect::SetupInternal() {
    // Needs a source at this point. RemoveOnSourceDeath must give the same answer in
    // CleanUpInternal, or the listener would stay behind.
    if (RemoveOnSourceDeath())
        _source->AddListenerOnCharacterStatChanged(CharacterStat::Health, Engine::Bind<&StatusEffect::OnSourceHealthChanged>(this));
}

void StatusEffect::CleanUpInternal() {
    if (RemoveOnSourceDeath() && _source)
        _source->RemoveListenerOnCharacterStatChanged(CharacterStat::Health, Engine::Bind<&StatusEffect::OnSourceHealthChanged>(this));
}

void StatusEffect::OnSourceHealthChanged(CharacterStat) {
    if (_source->Health() == 0) ForceRemoveStatusEffect();
}

Engine::Routine StatusEffect::TickTurns() {
    if (_target->Health() == 0 && !CanTickWhenDead()) co_return;
    co_await TickTurnsInternal();
    // Stops effects without end and those already at 0. From 2, the first tick leaves 1, the
    // second reaches 0 and removes the effect; -1 stays -1.
    if (_turnsLeft < 1) co_return;
    SetTurnsLeft(_turnsLeft - 1);
    if (_turnsLeft == 0) ForceRemoveStatusEffect();
}

void StatusEffect::RemoveStatusEffect() {
    if (IsRemovable()) ForceRemoveStatusEffect();
}

void StatusEffect::ForceRemoveStatusEffect() {
    // The list may hold the last reference.
    const auto self = Engine::SharedFromThis(this);
    TryTo("CleanUpInternal", [this] { CleanUpInternal(); });  // it is over, whatever its last deed came to
    CleanUpUI();
    if (_target) _target->RemoveStatusEffect(self);
}

std::string StatusEffectIdExtensions::GetLocalizedName(StatusEffects::StatusEffectId statusEffectId) {
    using enum StatusEffects::StatusEffectId;
    using ::Localization::LocalizationHelper;
    const std::string name = Engine::EnumName(statusEffectId);
    switch (statusEffectId) {
        case GenericCharacterStatModification:
        case GenericDamageOverTime:
        case GenericHealOverTime:
        case GenericWeaponDamageModification:
        case PvpMaridsEffects:
        case PvpMaridsEffectsGoingSecond:
        case BelltowerBuff:
        case DungeonEffects: return LocalizationHelper::GetLocalizedString("StatusEffects/Name/" + name);
        default: break;
    }
    // An effect without a text of its own borrows the name of the skill whose id is spelled the
    // same; if that fails too, the bare enum name is shown.
    if (const auto own = LocalizationHelper::TryGetLocalizedString("StatusEffects/Name/" + name)) return *own;
    const auto skillId = Engine::EnumTypeOf<::Skills::SkillID>().Parse(name);
    const auto repository = ::Skills::SkillRepository::GetInstance();
    if (skillId && repository)
        if (const auto skill = repository->GetSkill(static_cast<::Skills::SkillID>(*skillId))) return skill->GetName();
    return name;
}

}
