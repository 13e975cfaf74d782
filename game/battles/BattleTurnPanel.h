#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Tween.h"
#include "engine/scene/Template.h"
#include "game/battles/BattlePlayerComboAbilityPanel.h"
#include "game/battles/BattlePlayerRegularAttackPanel.h"
#include "game/ui/framework/ScreenRecords.h"

#include <vector>

namespace Engine {
class CanvasGroup;
class LocalizedText;
}

namespace Battles::UI {

// What the player can do in any turn: a blow with each hand, and his abilities under a tab of their own. It slides in from the lower
// edge.
class BattleTurnPanel : public Engine::Component {
public:
    std::vector<Engine::Ref<BattlePlayerComboAbilityPanel>> _abilityPanels;
    Engine::Ref<BattlePlayerRegularAttackPanel> _leftHandAttackPanel, _rightHandAttackPanel;

    void SetActive(bool isOpen, float duration) { isOpen ? Open(duration) : Close(duration); }
    void Open(float duration);
    void Close(float duration);
    // He can choose from it.
    bool IsOpen() const;

    // --- tabs ---
    virtual int CategoryCount() const { return static_cast<int>(_buttonAndViewConnections.size()); }
    virtual void SelectCategory(int index);
    virtual int GetCurrentCategoryIndex() const;
    void ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button);

    // Deals the abilities in the order that the player has chosen.
    void LoadAbilities();
    // Asks first.
    virtual void Flee();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    virtual void RefreshData();
    // What comes after the slide.
    virtual void AppendAfterOpening(Engine::Sequence& /*sequence*/) {}
    // Somebody else chooses for him.
    virtual void HandOver() {}
    // If he wishes so, and nothing is chosen yet.
    void HandOverIfWished();
    virtual void OnOpening() {}

private:
    void SetBlocksHits(bool blocks);

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::LocalizedText> _fleeLabel;
    Engine::Asset<Engine::Template> _abilityPanel;  // as many as he has abilities
    Engine::Ref<Engine::Object> _abilityPanelLayoutGroup;
    std::vector<::UI::ButtonAndViewConnection> _buttonAndViewConnections;

    REFLECTED
};

}
