/*
 * Declares a dropdown and its rows. Rows carry no index; they only hold a callback to the
 * dropdown, which works out their place. Users add rows, listen to the two callbacks, and read or
 * set the choice by index, counted from 0.
 */
#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/scene/Template.h"

#include <string>
#include <vector>

namespace Engine {
class RectTransform;
class UiText;
}

namespace UI {

// One line of a SimpleDropdown.
class SimpleDropdownOption : public Engine::Component {
public:
    using OnSelected = Engine::Callback<void(Engine::Ref<SimpleDropdownOption>)>;

    void Setup(const std::string& text, OnSelected onSelected);
    void SetCheckmark(bool isShown);
    void SetHighlighted(bool isHighlighted);
    void OnClick();
    Engine::Ref<Engine::UiText> Text() const { return _optionText; }

private:
    Engine::Ref<Engine::UiText> _optionText;
    Engine::Ref<Engine::Object> _checkmark;
    OnSelected _onSelected;

    REFLECTED
};

// A choice that unfolds into a list, which a tap beside it closes. It may offer none of them, as choice -1.
class SimpleDropdown : public Engine::Component {
public:
    // Fires on a tapped row and on SetValue, even if the index is the same as before, but not on
    // SetValueWithoutNotify.
    Engine::Callback<void(int)> OnValueChanged;
    // With the text of the choice and the label that shows it.
    Engine::Callback<void(std::string, Engine::Ref<Engine::UiText>)> OnSelectedLabelChanged;

    // Reads the panel itself, so there is no separate flag that could drift from what is on
    // screen.
    bool IsOpen() const;
    int OptionCount() const { return static_cast<int>(_dropdownOptions.size()); }
    int SelectedIndex() const { return _selectedIndex; }
    Engine::Ref<SimpleDropdownOption> GetOption(int index) const;

    void AddDropdownOption(const std::string& text);
    void RemoveDropdownOption(int index);
    void RemoveAllDropdownOptions();
    void AddNoneOption();
    void RemoveNoneOption();

    void Open() { SetOpen(true); }
    void Close() { SetOpen(false); }
    void Toggle() { SetOpen(!IsOpen()); }
    void SetValue(int index);
    // Skips OnValueChanged only; OnSelectedLabelChanged still fires, so a listener that reworks
    // the label keeps up.
    void SetValueWithoutNotify(int index);

protected:
    void OnDisabled() override;

private:
    void SetOpen(bool isOpen);
    void Choose(int index, bool notifies);
    void OnOptionSelected(Engine::Ref<SimpleDropdownOption> option);
    void SetUpNoneOption();
    Engine::Ref<SimpleDropdownOption> MakeOption();

    Engine::Ref<Engine::UiText> _selectedText;
    Engine::Ref<Engine::RectTransform> _dropdownPanel, _dropdownContent;
    Engine::Asset<Engine::Template> _optionTemplate;
    Engine::Ref<Engine::Object> _downArrow, _upArrow;
    // Null while the list is closed; SetOpen makes a new one for each opening.
    Engine::Ref<Engine::Object> _cover;  // behind the open list

    // Starts as -1, which also stands for the none choice, so the index alone can't tell the two
    // apart.
    int _selectedIndex = -1;
    std::vector<Engine::Ref<SimpleDropdownOption>> _dropdownOptions;
    Engine::Ref<SimpleDropdownOption> _noneOption;

    REFLECTED
};

}
