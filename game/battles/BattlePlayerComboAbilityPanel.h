#pragma once
#include "game/battles/HoldableButton.h"
#include "game/skills/abilities/Ability.h"

namespace Engine {
class GreyscaleEffect;
class Image;
class UiText;
}

namespace Battles::UI {

// One ability among the player's choices. In a combo turn it joins the queue, else it is done at once.
class BattlePlayerComboAbilityPanel : public HoldableButton {
public:
    Engine::Asset<::Skills::Abilities::Ability> Ability;  // none for an empty place

    // None hides it.
    void LoadAbility(Engine::Asset<::Skills::Abilities::Ability> ability);
    void UpdateInteractable();
    virtual void SetSelected(bool isSelected);
    virtual void ShowDescription();
    static std::string GetDescription(const ::Skills::Abilities::Ability& ability);

protected:
    void OnTapped() override;
    void OnHeld() override { ShowDescription(); }

private:
    Engine::Ref<Engine::UiText> _focusLabel;
    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Engine::GreyscaleEffect> _greyscaleEffect;

    REFLECTED
};

}
