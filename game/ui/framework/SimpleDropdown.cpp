/*
 * Runs a list that folds out under a label: rows are cloned from a template, a tapped row reports
 * itself, and the dropdown turns it into an index. A choice by tap or by code goes through Choose,
 * which stores it and brings label, listeners and checkmarks into line. Opening and closing go
 * through SetOpen, which also makes and destroys the cover that catches taps beside the list. The
 * none row is kept outside the vector as -1, so it doesn't shift the other indices.
 */
#include "game/ui/framework/SimpleDropdown.h"

#include "engine/object/Reflect.h"
#include "engine/text/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/core/LocalizationHelper.h"
#include "game/ui/framework/Highlight.h"

REFLECT(UI::SimpleDropdownOption, Engine::Component)
    FIELD(_optionText)
    FIELD(_checkmark)
    OPERATION(OnClick)
END
REFLECT(UI::SimpleDropdown, Engine::Component)
    FIELD(_selectedText)
    FIELD(_dropdownPanel)
    FIELD(_dropdownContent)
    FIELD(_optionTemplate)
    FIELD(_downArrow)
    FIELD(_upArrow)
    OPERATION(Open)
    OPERATION(Close)
    OPERATION(Toggle)
END

namespace UI {

// Can be called again on a row in use, as happens to the none row when the locale changes.
// Activating the object also brings back a row that RemoveNoneOption has hidden.
void SimpleDropdownOption::Setup(const std::string& text, OnSelected onSelected) {
    _optionText->SetText(text);
    _onSelected = std::move(onSelected);
    Owner().SetActive(true);
}
void SimpleDropdownOption::SetCheckmark(bool isShown) { _checkmark->SetActive(isShown); }
void SimpleDropdownOption::SetHighlighted(bool isHighlighted) { Highlight::ShowAtOnce(&Owner(), isHighlighted); }
// Calls what Setup stored, so a row has to be set up before it can be tapped.
void SimpleDropdownOption::OnClick() { _onSelected(this); }

bool SimpleDropdown::IsOpen() const { return _dropdownPanel->Owner().IsActive(); }

Engine::Ref<SimpleDropdownOption> SimpleDropdown::GetOption(int index) const {
    // With three rows, 0 to 2 are valid and anything else gives an empty reference. The range
    // check comes before the cast, as -1 would turn into a huge unsigned index.
    return index >= 0 && index < OptionCount() ? _dropdownOptions[static_cast<std::size_t>(index)] : Engine::Ref<SimpleDropdownOption>();
}

Engine::Ref<SimpleDropdownOption> SimpleDropdown::MakeOption() {
    return Engine::Instantiate(_optionTemplate, &_dropdownContent->Owner())->Get<SimpleDropdownOption>();
}

void SimpleDropdown::AddDropdownOption(const std::string& text) {
    const auto option = MakeOption();
    option->SetCheckmark(false);
    option->Setup(text, {this, &SimpleDropdown::OnOptionSelected});
    _dropdownOptions.push_back(option);
}

void SimpleDropdown::RemoveDropdownOption(int index) {
    const auto option = GetOption(index);
    if (!option) return;
    // The local reference still holds the row after it leaves the list. Later rows move down by
    // one: without row 1, the old row 2 answers to 1.
    _dropdownOptions.erase(_dropdownOptions.begin() + index);
    option->Owner().Destroy();
}

void SimpleDropdown::RemoveAllDropdownOptions() {
    for (const auto& option : _dropdownOptions) option->Owner().Destroy();
    _dropdownOptions.clear();
}

void SimpleDropdown::SetUpNoneOption() {
    _noneOption->Setup(::Localization::LocalizationHelper::GetLocalizedString("None"), {this, &SimpleDropdown::OnOptionSelected});
}

void SimpleDropdown::AddNoneOption() {
    if (!_noneOption) {
        _noneOption = MakeOption();
        _noneOption->Owner().SetFirstSibling();
    }
    SetUpNoneOption();
    _noneOption->SetCheckmark(_selectedIndex == -1);
    Engine::Localization::SelectedLocaleChanged.AddOnce(Engine::Bind<&SimpleDropdown::SetUpNoneOption>(this));
}

void SimpleDropdown::RemoveNoneOption() {
    if (!_noneOption) return;
    // Hidden and not destroyed, so the next AddNoneOption finds it and only sets it up again.
    _noneOption->Owner().SetActive(false);
    Engine::Localization::SelectedLocaleChanged.Remove(Engine::Bind<&SimpleDropdown::SetUpNoneOption>(this));
}

void SimpleDropdown::SetOpen(bool isOpen) {
    _dropdownPanel->Owner().SetActive(isOpen);
    // Also clears the cover of a list that is opened while already open, which would otherwise
    // lose its only reference here.
    if (_cover) _cover->Destroy();
    _cover = nullptr;
    if (isOpen) {
        const auto cover = Engine::Dropdown::Unfold(_dropdownPanel, *Get<Engine::RectTransform>());
        cover->Clicked.Add(Engine::Bind<&SimpleDropdown::Close>(this));
        _cover = &cover->Owner();
    }
    if (_downArrow) _downArrow->SetActive(!isOpen);
    if (_upArrow) _upArrow->SetActive(isOpen);
}

void SimpleDropdown::OnDisabled() {
    // Folds the list and removes its cover, so the dropdown is closed when it is enabled again.
    Close();
    Component::OnDisabled();
}

void SimpleDropdown::SetValue(int index) { Choose(index, true); }
void SimpleDropdown::SetValueWithoutNotify(int index) { Choose(index, false); }

void SimpleDropdown::Choose(int index, bool notifies) {
    // Stored before the callbacks run, so a listener that asks for SelectedIndex gets the new
    // choice.
    _selectedIndex = index;
    const auto option = index < 0 ? _noneOption : GetOption(index);
    const std::string text = option ? option->Text()->Text() : "";
    _selectedText->SetText(text);
    if (notifies) OnValueChanged(index);
    OnSelectedLabelChanged(text, _selectedText);
    // Compared with the field and not with the argument: if a listener has chosen something else
    // meanwhile, the marks stay on that later choice.
    for (int i = 0; i < OptionCount(); ++i) GetOption(i)->SetCheckmark(i == _selectedIndex);
    if (_noneOption) _noneOption->SetCheckmark(_selectedIndex == -1);
}

void SimpleDropdown::OnOptionSelected(Engine::Ref<SimpleDropdownOption> option) {
    // Searched at the time of the tap, because removals shift the rows. A row that isn't in the
    // vector is the none row and becomes -1.
    const auto place = std::find(_dropdownOptions.begin(), _dropdownOptions.end(), option);
    SetValue(place == _dropdownOptions.end() ? -1 : static_cast<int>(place - _dropdownOptions.begin()));
    Close();
}

}
