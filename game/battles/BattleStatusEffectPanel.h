#pragma once
#include "game/battles/CharacterPopup.h"
#include "game/battles/statuseffects/IStatusEffect.h"
#include "game/util/PooledObject.h"

namespace Engine {
class CanvasGroup;
class Image;
class ShineEffect;
class UiText;
}

namespace Battles {
class BattleController;
enum class BattlePhase;
}

namespace Battles::UI {

// The icon of one effect. It belongs to the effect, and goes back to its pool when that lets it go.
class BattleStatusEffectPanelEntry : public ::Util::Pooling::PooledObject, public ICharacterPopupNavigable {
public:
    BattleStatusEffectPanelEntry() { _returnToPoolOnDisable = false; }  // hidden, it is still the effect's

    void Setup(Engine::Shared<StatusEffects::IStatusEffect> effect);
    void UpdateLabel();
    // Only while its carrier is one of the two who fight there: who has been beaten takes his icons along.
    void ShowIn(const Engine::Ref<BattleController>& fight);
    void CleanUp();
    Engine::Ref<Engine::RectTransform> RectTransform() const override;
    void SetSelected(bool isSelected) override;
    void ShowInformation() override;

protected:
    void OnEnabled() override;

private:
    void OnBattlePhaseChanged(Engine::Ref<BattleController> fight, BattlePhase phase);

    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Engine::UiText> _label;
    Engine::Ref<Engine::Object> _positiveIcon, _negativeIcon;
    Engine::Ref<Engine::ShineEffect> _shinyEffect;
    Engine::Shared<StatusEffects::IStatusEffect> _statusEffect;
    bool _shouldDoShiny = true;

    REFLECTED
};

// The icons of what works on both fighters. It slides in and out with the player's choices, and a talk hides it.
class BattleStatusEffectPanel : public Engine::Component {
public:
    // An icon in its carrier's row, to be set up by the effect. None for who isn't one of the two fighters.
    Engine::Ref<BattleStatusEffectPanelEntry> SetupStatusEffect(Engine::Shared<StatusEffects::IStatusEffect> effect);
    void Open(float duration);
    void Close(float duration);
    void SetActive(bool isOpen, float duration) { isOpen ? Open(duration) : Close(duration); }
    Engine::Ref<Engine::CanvasGroup> CanvasGroup() const { return _canvasGroup; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnDialogueStart() { ShowDuringTalk(false); }
    void OnDialogueComplete() { ShowDuringTalk(true); }
    void ShowDuringTalk(bool isShown);
    float ClosedY() const;

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<BattleStatusEffectPanelEntry> _playerEntry, _opponentEntry;  // the templates of the two rows
    Engine::Ref<Engine::Object> _playerParent, _opponentParent;
    float _closedHeightPercentage = 0.7f;

    REFLECTED
};

}
