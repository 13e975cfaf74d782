#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "game/skills/abilities/Ability.h"

namespace Engine {
class UiText;
}

namespace Battles::UI {

// One action in the queue of a combo turn: an ability, or a blow that knows what it costs. A tap takes it out again.
class BattlePlayerComboQueueEntry : public Engine::Component {
public:
    // One of the two.
    Engine::Asset<::Skills::Abilities::Ability> Ability;
    Engine::Shared<::Skills::Abilities::AbilityData> AbilityData;

    int FocusCost() const;
    void LoadAbility(Engine::Asset<::Skills::Abilities::Ability> ability);
    void LoadAbilityData(Engine::Shared<::Skills::Abilities::AbilityData> data);
    void SetSelected(bool isSelected);
    // What it does when it is tapped. A row that has only just come isn't meant: a quick second tap was for the ability that lay here.
    void Remove();
    static constexpr float SecondTap = 0.5f;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Show(const std::string& name);

    Engine::Ref<Engine::UiText> _nameLabel, _focusCostLabel;
    double _cameAt = 0;

    REFLECTED
};

}
