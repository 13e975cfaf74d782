/*
 * Runs one row of the console, which either performs an action or folds a list of child rows,
 * depending on whether ChildEntries is empty. SetAction has to come first: it stores the name, the
 * action, the template for children and the callback that tells the console about a changed
 * layout. Adding or removing a child updates the arrows and the alternating colours, and adding
 * sorts the children too. Children are rows of the same type, made from the same template and
 * sharing the same callback.
 */
#include "game/ui/framework/consoles/ActionEntry.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"

REFLECT(UI::Cheats::ActionEntry, Engine::Component)
    FIELD(_collapsedArrow)
    FIELD(_expandedArrow)
    FIELD(_image)
    FIELD(_text)
    FIELD(_layoutElement)
    FIELD(_childrenEntriesParent)
    FIELD(_editorHeight)
    FIELD(_deviceHeight)
    OPERATION(OnClick)
    OPERATION(Toggle)
END

namespace UI::Cheats {

static constexpr float DarkRow = 0.85f;

static void Show(const Engine::Ref<Engine::Object>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}

void ActionEntry::OnStarted() {
    Component::OnStarted();
    // The height set in the template gives way to _deviceHeight once the row starts.
    if (_layoutElement) _layoutElement->SetPreferredHeight(_deviceHeight);
}

void ActionEntry::SetAction(const std::string& identifier, Engine::Callback<void()> action,
    const Engine::Asset<Engine::Template>& prototype, Engine::Callback<void()> expandCollapseCallback) {
    Identifier = identifier;
    if (_text) _text->SetText(identifier);
    Action = std::move(action);
    _prototype = prototype;
    _expandCollapseCallback = std::move(expandCollapseCallback);
    UpdateArrowVisibility();
}

void ActionEntry::AddChildAction(const std::string& identifier, Engine::Callback<void()> action) {
    // A second child of the same name is dropped together with its action; the first one stays as
    // it is.
    if (std::any_of(ChildEntries.begin(), ChildEntries.end(), [&](const auto& child) { return child->Identifier == identifier; })) return;
    const auto child = Engine::Instantiate(_prototype, _childrenEntriesParent)->Get<ActionEntry>();
    child->SetAction(identifier, std::move(action), _prototype, _expandCollapseCallback);
    // Must come before SetColors, which works from the child's BaseColor.
    child->LoadChildSettings();
    ChildEntries.push_back(child);
    child->Owner().SetActive(true);
    // Sorting precedes colouring, because the shade follows from the position in the list.
    SortByName();
    UpdateArrowVisibility();
    SetColors(ChildEntries);
}

void ActionEntry::RemoveChildAction(const std::string& identifier) {
    const auto child =
        std::find_if(ChildEntries.begin(), ChildEntries.end(), [&](const auto& one) { return one->Identifier == identifier; });
    if (child == ChildEntries.end()) return;
    (*child)->Owner().Destroy();
    // The child is destroyed through the iterator first, as the erase makes it invalid. The rest
    // stay sorted, but their shades shift.
    ChildEntries.erase(child);
    UpdateArrowVisibility();
    SetColors(ChildEntries);
}

void ActionEntry::LoadChildSettings() {
    // Meant to run once per child, as AddChildAction does: each further call would darken the base
    // again.
    BaseColor = {BaseColor.R * DarkRow, BaseColor.G * DarkRow, BaseColor.B * DarkRow, BaseColor.A * DarkRow};
    // Only the right edge of the text changes, to -40; the vertical offset is kept.
    if (_text) _text->Rectangle().SetOffsetMax({-40, _text->Rectangle().OffsetMax().Y});
}

void ActionEntry::SortByName() {
    std::stable_sort(ChildEntries.begin(), ChildEntries.end(), [](const auto& a, const auto& b) { return a->Identifier < b->Identifier; });
    // Brings the order on screen in line with the sorted list.
    for (const auto& child : ChildEntries) child->Owner().SetLastSibling();
}

void ActionEntry::SetColors(const std::vector<Engine::Ref<ActionEntry>>& entries) {
    for (std::size_t i = 0; i < entries.size(); ++i) entries[i]->SetColorPercent(i % 2 == 0 ? 1 : DarkRow);
}

void ActionEntry::SetColorPercent(float factor) {
    // Starts from BaseColor and not from the colour shown, so colouring a row again and again
    // doesn't darken it further. Alpha is scaled along with the rest.
    if (_image) _image->SetColor({BaseColor.R * factor, BaseColor.G * factor, BaseColor.B * factor, BaseColor.A * factor});
}

void ActionEntry::OnClick() {
    // Needs a row that is either set up with an action or has children.
    if (ChildEntries.empty()) Action();
    else Toggle();
}

void ActionEntry::Toggle() {
    if (_isExpanded) Collapse();
    else Expand();
}

void ActionEntry::Expand() {
    // Without children there is nothing to unfold, and the state stays collapsed.
    if (ChildEntries.empty()) return;
    _isExpanded = true;
    Show(_childrenEntriesParent, true);
    UpdateArrowVisibility();
    // Comes last, so that the layout is rebuilt with the children already shown; Collapse keeps
    // the same order.
    _expandCollapseCallback();
}

void ActionEntry::Collapse() {
    _isExpanded = false;
    Show(_childrenEntriesParent, false);
    UpdateArrowVisibility();
    _expandCollapseCallback();
}

// Shows one arrow at most, and none on a row without children, whatever _isExpanded says.
void ActionEntry::UpdateArrowVisibility() {
    Show(_collapsedArrow, !_isExpanded && !ChildEntries.empty());
    Show(_expandedArrow, _isExpanded && !ChildEntries.empty());
}

}
