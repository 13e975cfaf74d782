/*
 * Shows one scene object as a row and builds or destroys the rows beneath it on demand.
 * SetGameObject has to come first, because it supplies the object, the template and the callback
 * that Expand then hands to each child row. Expand and Collapse both end with that callback, so
 * whoever made the top row learns that the list changed size.
 */
#include "game/ui/framework/consoles/HierarchyEntry.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiText.h"
#include "game/ui/framework/consoles/GameObjectInspector.h"
#include "game/ui/framework/consoles/HierarchyViewer.h"

REFLECT(UI::Cheats::HierarchyEntry, Engine::Component)
    FIELD(_collapsedArrow)
    FIELD(_expandedArrow)
    FIELD(_text)
    FIELD(_toggle)
    FIELD(_childrenEntriesParent)
    OPERATION(Toggle)
    OPERATION(OnToggleValueChanged)
    OPERATION(InspectGameObject)
END

namespace UI::Cheats {

static void Show(const Engine::Ref<Engine::Object>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}

void HierarchyEntry::SetGameObject(Engine::Ref<Engine::Object> gameObject, const Engine::Asset<Engine::Template>& prototype,
    Engine::Callback<void()> expandCollapseCallback) {
    GameObject = gameObject;
    _prototype = prototype;
    _expandCollapseCallback = std::move(expandCollapseCallback);
    _text->SetText(gameObject->Name());
    // Set without an event, so filling a row doesn't come back through OnToggleValueChanged and
    // write to the object.
    if (_toggle) _toggle->SetIsOnWithoutEvent(gameObject->IsActive());
    UpdateTextColor();
    Show(_collapsedArrow, gameObject->ChildCount() > 0);
    Show(_expandedArrow, false);
}

void HierarchyEntry::Expand() {
    // An object without children leaves the row folded and the callback uncalled.
    if (!GameObject || GameObject->ChildCount() == 0) return;
    for (const auto& child : GameObject->Children()) {
        const auto entry = Engine::Instantiate(_prototype, _childrenEntriesParent)->Get<HierarchyEntry>();
        entry->SetGameObject(child, _prototype, _expandCollapseCallback);
        _childEntries.push_back(entry);
        entry->Owner().SetActive(true);
        entry->Owner().SetLastSibling();
    }
    Show(_childrenEntriesParent, true);
    Show(_expandedArrow, true);
    Show(_collapsedArrow, false);
    _isExpanded = true;
    _expandCollapseCallback();
}

void HierarchyEntry::Collapse() {
    for (const auto& child : _childEntries) child->Owner().Destroy();
    _childEntries.clear();
    Show(_childrenEntriesParent, false);
    Show(_expandedArrow, false);
    // The children are counted again, as the object may have lost them, or be gone itself, while
    // the row was unfolded.
    Show(_collapsedArrow, GameObject && GameObject->ChildCount() > 0);
    _isExpanded = false;
    _expandCollapseCallback();
}

void HierarchyEntry::Toggle() {
    if (_isExpanded) Collapse();
    else Expand();
}

void HierarchyEntry::OnToggleValueChanged(bool isActive) {
    if (_toggle) _toggle->SetIsOnWithoutEvent(isActive);
    if (GameObject) GameObject->SetActive(isActive);
    UpdateTextColor();
    // A child's colour depends on its ancestors too, so these rows are recoloured after the object
    // has changed.
    for (const auto& child : _childEntries) child->UpdateTextColor();
}

void HierarchyEntry::UpdateTextColor() {
    // The toggle shows the object's own flag, the colour its state together with its ancestors: an
    // active object below an inactive one has its toggle on and grey text.
    const bool isActive = GameObject && GameObject->IsActiveInHierarchy();
    _text->SetColor(isActive ? Engine::Color::White : Engine::Color{0.5f, 0.5f, 0.5f, 1});
}

void HierarchyEntry::InspectGameObject() {
    const auto viewer = HierarchyViewer::Instance;
    if (viewer && viewer->GameObjectInspector()) viewer->GameObjectInspector()->InspectGameObject(GameObject);
}

}
