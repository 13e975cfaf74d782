/*
 * Declares how a dialogue's answers are chosen from keys and pads. The choice is kept as an index
 * into the list of option views: OnOptionsPresented() puts it on the first, and
 * SelectCurrentOption() hands it to the same SelectOptionAtIndex() that takes an index directly.
 */
#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/ui/StateColors.h"

#include <array>
#include <unordered_map>
#include <vector>

namespace Engine {
class InputAction;
class OptionView;
class Selectable;
}
namespace UI {
class CustomLineView;
class CustomOptionsListView;
}

namespace ControllerSupport {

// Lets keys and pads go on in a dialogue and choose answers. Cancel takes the answer that ends the talk.
class DialogueInputController : public Engine::Component {
public:
    static Engine::Ref<DialogueInputController> Instance;

    // Call this for each new set of answers, or the index from the last set carries over into it.
    void OnOptionsPresented() { _selectedOptionIndex = 0; }
    void ResetState();
    void SelectCurrentOption() { SelectOptionAtIndex(_selectedOptionIndex); }

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void HandleOptionsInput();
    void HandleDialogueInput();
    void RefreshActiveOptions();
    void NavigateOptions(int direction);
    void HighlightOption(int index);
    void SelectOptionAtIndex(int index);
    // Only a gamepad sees which answer is selected.
    void EnableOptionColors();
    void DisableOptionColors();

    Engine::Ref<::UI::CustomLineView> _lineView;
    Engine::Ref<::UI::CustomOptionsListView> _optionsListView;
    int _selectedOptionIndex = 0;
    std::vector<Engine::Ref<Engine::OptionView>> _activeOptions;
    Engine::Shared<Engine::InputAction> _continueAction;
    std::array<Engine::Shared<Engine::InputAction>, 4> _selectOptionActions;
    // The key is a Ref, so the map gets its own hash and equality in place of the standard ones.
    std::unordered_map<Engine::Ref<Engine::Selectable>, Engine::StateColors, Engine::RefHash, Engine::SameRef> _originalColors;

    REFLECTED
};

}
