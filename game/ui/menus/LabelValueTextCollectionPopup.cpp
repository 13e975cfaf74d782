/*
 * Shows a header, an optional remark and a list of labelled values until cancel is pressed. Rows
 * are made when needed and kept for later: the first _usedRows of _rows are in use, the rest wait
 * hidden. Being disabled clears the entries, so they have to be added again for the next showing.
 */
#include "game/ui/menus/LabelValueTextCollectionPopup.h"

#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/ui/UiText.h"
#include "game/input/GameInput.h"
#include "game/ui/menus/LabelValueText.h"
#include "game/util/InputExtensions.h"

REFLECT(UI::LabelValueTextCollectionPopup, ControllerSupport::PriorityComponent)
    FIELD(_headerLabel)
    FIELD(_remarkLabel)
    FIELD(_labelValueTextParent)
    FIELD(_labelValueText)
END

namespace UI {

using ControllerSupport::GameInput;

void LabelValueTextCollectionPopup::SetHeader(const std::string& header, const std::string& remark) {
    _headerLabel->SetText(header);
    _remarkLabel->SetText(remark);
    _remarkLabel->Owner().SetActive(!remark.empty());
}

void LabelValueTextCollectionPopup::AddEntry(const std::string& label, const std::string& value) {
    // A new row is made only when all the others are in use. After three entries and ClearEntries,
    // the next three take the same rows and a fourth makes a new one.
    if (_usedRows == _rows.size()) _rows.push_back(Engine::Instantiate(_labelValueText, _labelValueTextParent)->Get<LabelValueText>());
    const auto& row = _rows[_usedRows++];
    row->Setup(label, value);
    row->Owner().SetActive(true);
}

void LabelValueTextCollectionPopup::ClearEntries() {
    for (const auto& row : _rows)
        if (row) row->Owner().SetActive(false);
    // The rows stay in the list, and AddEntry fills them again from the first.
    _usedRows = 0;
}

void LabelValueTextCollectionPopup::OnDisabled() {
    ClearEntries();
    PriorityComponent::OnDisabled();
}

void LabelValueTextCollectionPopup::OnFrame() {
    if (!HasInput() || !GameInput::WasCancelled()) return;
    ::Util::ExtensionMethods::InputExtensions::Consume(GameInput::Instance->UICancelAction());
    Owner().SetActive(false);
}

}
