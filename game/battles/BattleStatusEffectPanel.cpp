/*
 * Keeps the status effect icons of the two fighters in two rows, and moves the panel that holds
 * them. The panel fetches an entry from the pool for the row of the effect's target; Setup then
 * ties it to an effect, and CleanUp unties it and gives it back. In between, an entry listens for
 * phase changes and shows or hides itself at the start of a turn. Opening and closing run as tween
 * sequences under one identity, so a new one replaces whatever is still running. Dialogue start
 * and end switch the panel's alpha and hit blocking.
 */
#include "game/battles/BattleStatusEffectPanel.h"

#include "engine/object/Reflect.h"
#include "engine/text/Culture.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleView.h"
#include "game/battles/StatusEffectType.h"
#include "game/character/Character.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/signals/BattleSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/ui/framework/Highlight.h"
#include "game/util/PoolManager.h"

REFLECT(Battles::UI::BattleStatusEffectPanelEntry, Util::Pooling::PooledObject)
    FIELD(_icon)
    FIELD(_label)
    FIELD(_positiveIcon)
    FIELD(_negativeIcon)
    FIELD(_shinyEffect)
    OPERATION(ShowInformation)
END
REFLECT(Battles::UI::BattleStatusEffectPanel, Engine::Component)
    FIELD(_canvasGroup)
    FIELD(_playerEntry)
    FIELD(_opponentEntry)
    FIELD(_playerParent)
    FIELD(_opponentParent)
    FIELD(_closedHeightPercentage)
END

namespace Battles::UI {

using ::Core::Signals::Signals;
using ::Localization::LocalizationHelper;
using StatusEffects::StatusEffectType;

// --- one icon ---

void BattleStatusEffectPanelEntry::Setup(Engine::Shared<StatusEffects::IStatusEffect> effect) {
    // Without an effect the entry goes straight back to the pool, and no listener is added.
    _statusEffect = std::move(effect);
    if (!_statusEffect) return Return();
    _icon->SetPicture(_statusEffect->StatusEffectIcon());
    UpdateLabel();
    const StatusEffectType type = _statusEffect->StatusEffectType();
    if (_positiveIcon) _positiveIcon->SetActive(type == StatusEffectType::Positive);
    if (_negativeIcon) _negativeIcon->SetActive(type == StatusEffectType::Negative);
    Owner().SetLastSibling();
    ::UI::Highlight::ShowAtOnce(&Owner(), false);
    // Has to be set before the activation below, because OnEnabled uses the flag up. The shine
    // thus belongs to a new effect and doesn't play again when ShowIn hides the icon and brings it
    // back.
    _shouldDoShiny = true;
    Owner().SetActive(true);
    // Added here and not in OnEnabled: a hidden icon must keep listening, or ShowIn could never
    // show it again.
    Signals::Get<::Core::Signals::OnBattlePhaseChanged>().AddListener(
        Engine::Bind<&BattleStatusEffectPanelEntry::OnBattlePhaseChanged>(this));
}

void BattleStatusEffectPanelEntry::UpdateLabel() {
    if (!_statusEffect || !_label) return;
    const std::string text = _statusEffect->StatusEffectIconText();
    // An effect with blank text shows its icon alone, with the label's object switched off.
    _label->Owner().SetActive(!Engine::IsBlank(text));
    _label->SetText(text);
}

// The listener must go before the entry returns to the pool, or a pooled icon would still react to
// phases. Its Bind has to name the same method and object as the one in Setup.
void BattleStatusEffectPanelEntry::CleanUp() {
    _statusEffect = nullptr;
    Signals::Get<::Core::Signals::OnBattlePhaseChanged>().RemoveListener(
        Engine::Bind<&BattleStatusEffectPanelEntry::OnBattlePhaseChanged>(this));
    Return();
}

void BattleStatusEffectPanelEntry::OnEnabled() {
    UpdateLabel();
    PooledObject::OnEnabled();
    // The exchange reads the flag and clears it in one step. Without a shine effect it isn't
    // evaluated, and the flag stays as it was.
    if (_shinyEffect && std::exchange(_shouldDoShiny, false)) _shinyEffect->Play();
}

void BattleStatusEffectPanelEntry::OnBattlePhaseChanged(Engine::Ref<BattleController> fight, BattlePhase phase) {
    if (phase == BattlePhase::TurnStart) ShowIn(fight);
}

void BattleStatusEffectPanelEntry::ShowIn(const Engine::Ref<BattleController>& fight) {
    // Without a fight the icon is hidden; without an effect its visibility is left alone.
    if (_statusEffect) Owner().SetActive(fight && fight->IsCharacterPartOfBattle(_statusEffect->StatusEffectTarget(), false));
}

Engine::Ref<Engine::RectTransform> BattleStatusEffectPanelEntry::RectTransform() const { return Get<Engine::RectTransform>(); }
void BattleStatusEffectPanelEntry::SetSelected(bool isSelected) { ::UI::Highlight::Show(&Owner(), isSelected, 1.1f); }

void BattleStatusEffectPanelEntry::ShowInformation() {
    const auto view = Owner().FindAbove<BattleView>();
    if (!_statusEffect || !view) return;
    std::string description = _statusEffect->StatusEffectDescription();
    // Cuts trailing blanks, so that the note below stands exactly one empty line apart. "Burns \n"
    // has its last other character at 4, so erasing starts at 5. If there is none, npos + 1 wraps
    // to 0 and the whole text goes.
    description.erase(description.find_last_not_of(" \t\n") + 1);
    if (!_statusEffect->IsRemovable()) description += "\n\n" + LocalizationHelper::GetLocalizedString("StatusEffects/NonRemovable");
    view->Explain(_statusEffect->StatusEffectName() + "\n<size=80%>" + description);
}

// --- the rows ---

Engine::Ref<BattleStatusEffectPanelEntry> BattleStatusEffectPanel::SetupStatusEffect(Engine::Shared<StatusEffects::IStatusEffect> effect) {
    // Reads just the target from the effect, which must not be null. The entry is returned without
    // the effect, so the caller still has to call Setup on it. The result is empty if the fight,
    // the pools or the target are missing.
    const auto fight = BattleController::Instance;
    const auto pools = ::Util::Pooling::PoolManager::Instance;
    const auto target = effect->StatusEffectTarget();
    if (!fight || !pools || !target) return {};
    if (target == fight->Player) return pools->GetInstance(_playerEntry, _playerParent, false);
    if (target == fight->Opponent) return pools->GetInstance(_opponentEntry, _opponentParent, false);
    return {};
}

void BattleStatusEffectPanel::OnEnabled() {
    Component::OnEnabled();
    if (const auto talks = GameDialogueRunner::Current()) {
        talks->DialogueStarted.Add(Engine::Bind<&BattleStatusEffectPanel::OnDialogueStart>(this));
        talks->DialogueComplete.Add(Engine::Bind<&BattleStatusEffectPanel::OnDialogueComplete>(this));
    }
}

void BattleStatusEffectPanel::OnDisabled() {
    if (const auto talks = GameDialogueRunner::Current()) {
        talks->DialogueStarted.Remove(Engine::Bind<&BattleStatusEffectPanel::OnDialogueStart>(this));
        talks->DialogueComplete.Remove(Engine::Bind<&BattleStatusEffectPanel::OnDialogueComplete>(this));
    }
    Component::OnDisabled();
}

void BattleStatusEffectPanel::ShowDuringTalk(bool isShown) {
    // Both are switched together, as an invisible panel would otherwise still catch hits. The
    // object stays active, so OnDisabled doesn't run and the end of the dialogue is still heard.
    _canvasGroup->SetAlpha(isShown ? 1 : 0);
    _canvasGroup->SetBlocksHits(isShown);
}

// Negative, as the panel moves down: a height of 200 and a percentage of 0.7 give -140.
float BattleStatusEffectPanel::ClosedY() const { return -Get<Engine::RectTransform>()->Height() * _closedHeightPercentage; }

void BattleStatusEffectPanel::Open(float duration) {
    const auto place = Get<Engine::RectTransform>();
    // Stops an unfinished Open or Close, which would pull the panel the other way. It finds them
    // by the identity set at the end of both methods.
    Engine::Tween::KillAll(place.Get());
    Engine::Sequence sequence;
    sequence.AppendInterval(0.05f);
    sequence.AppendCallback({this, [this, place] {
                                 Owner().SetActive(true);
                                 // Puts the panel at its closed height first, so that it slides in
                                 // from there wherever it was stopped. X is kept.
                                 place->SetAnchoredPosition({place->AnchoredPosition().X, ClosedY()});
                             }});
    sequence.AppendInterval(0.05f);
    sequence.Append(Engine::AnchoredMoveTo(*place, {0, 0}, duration, Engine::Axes::Y));
    sequence.Join(Engine::FadeTo(*_canvasGroup, 1, duration));
    sequence.SetLink(&Owner()).SetIdentity(place.Get());
}

// Its upper part stays in sight.
void BattleStatusEffectPanel::Close(float duration) {
    const auto place = Get<Engine::RectTransform>();
    Engine::Tween::KillAll(place.Get());
    Owner().SetActive(true);
    Engine::Sequence sequence;
    // Only Y is moved, so the 0 for X has no effect.
    sequence.Append(Engine::AnchoredMoveTo(*place, {0, ClosedY()}, duration, Engine::Axes::Y));
    // The goal is 1 and not 0, since the closed panel remains partly visible. Appended and not
    // joined, it runs after the slide.
    sequence.Append(Engine::FadeTo(*_canvasGroup, 1, duration));
    sequence.SetLink(&Owner()).SetIdentity(place.Get());
}

}
