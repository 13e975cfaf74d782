#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "game/economy/CraftingData.h"

namespace Engine {
class CanvasGroup;
class UiText;
}

namespace UI::Crafting {

// One of the things that a slot can make. It folds out of the slot when the player touches it.
class CraftingOption : public Engine::Component {
public:
    ::UI::Crafting::CraftingData CraftingData() const { return _craftingData; }
    // For this player, with what he has learned.
    int GetDurationInSeconds() const;
    // Bloodstones have to be learned first.
    bool IsUnlocked() const;
    void Open();
    void Close();
    // Where it lies once it has come out, counted from its slot.
    Engine::Vector2 OpenPlace() const;
    void UpdateUI();

protected:
    void OnEnabled() override;

private:
    void Slide(Engine::Vector2 place, float alpha, bool isOpen);

    float _openOffset = 0, _tweenDuration = 0.2f;
    Engine::Vector2 _openPlaceUpright;  // there they are larger, and stand in two columns
    Engine::Ref<Engine::UiText> _label, _amountLabel;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    ::UI::Crafting::CraftingData _craftingData;

    REFLECTED
};

}
