#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Callback.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/input/InputDeviceType.h"
#include "game/input/PriorityComponent.h"

#include <array>
#include <vector>

namespace Engine {
class CanvasGroup;
class Image;
class RectTransform;
class Sprite;
class UiText;
}

namespace UI {

// One card: something that a new level can bring.
class LevelUpPopupEntry : public Engine::Component {
public:
    Engine::Callback<void(Engine::Ref<LevelUpPopupEntry>)> Callback;

    void Setup(::Character::CharacterLevelUpImprovement improvement);
    ::Character::CharacterLevelUpImprovement CharacterLevelUpImprovement() const { return _characterLevelUpImprovement; }
    void OnClick() { Callback(this); }
    Engine::Ref<Engine::CanvasGroup> Group() const { return _canvasGroup; }

private:
    ::Character::CharacterLevelUpImprovement _characterLevelUpImprovement{};
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::UiText> _title, _description;
    Engine::Ref<Engine::Image> _picture;
    std::vector<Engine::Asset<Engine::Sprite>> _pictures;  // one for each improvement

    REFLECTED
};

// Lets the player choose what a new level brings: one of three cards for each level. Whoever closes it without a choice finds the same
// cards again.
class LevelUpPopup : public ControllerSupport::PriorityComponent {
public:
    // The cards that wait for the current player.
    static std::array<::Character::CharacterLevelUpImprovement, 3> Deal();
    void Open();
    // With skill points left it goes on to the skill tree.
    void Close();
    // Not while a card is being taken, nor while a lesson speaks of them.
    void Cancel();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void OnDeviceChanged(ControllerSupport::InputDeviceType device);
    void SetupOptions();
    void ShowFirstCard();
    void OptionChosen(Engine::Ref<LevelUpPopupEntry> card);
    void FinishChoice();
    void NavigateTo(int index);
    void SetHighlight(int index, bool highlighted);
    void UpdateLevelupInfoText();

    std::vector<Engine::Ref<LevelUpPopupEntry>> _levelUpPopupEntries;  // three
    Engine::Ref<Engine::UiText> levelupInfoText;
    Engine::Ref<Engine::RectTransform> _frame;
    int _selectedIndex = 0;
    bool _isProcessingChoice = false;

    REFLECTED
};

}
