/*
 * Lists scene objects as rows, either the roots of the active scene or the matches of a search,
 * and switches them on and off together. Open and ClearSearch go through RefreshEntries, which
 * restarts a coroutine that clears the rows, gathers objects and calls AddEntry for them. _entries
 * holds just these top rows, so the state of the toggle for all ignores rows unfolded beneath
 * them. New, unfolded and folded rows lead to DelayedRebuildLayout, which leaves the layout work
 * to CoroutineManager.
 */
#include "game/ui/framework/consoles/HierarchyViewer.h"

#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/TextField.h"
#include "game/core/CoroutineManager.h"
#include "game/core/HelperMethods.h"
#include "game/ui/framework/consoles/ActionConsole.h"
#include "game/ui/framework/consoles/GameObjectInspector.h"
#include "game/ui/framework/consoles/HierarchyEntry.h"

REFLECT(UI::Cheats::HierarchyViewer, Engine::Component)
    FIELD(_root)
    FIELD(_scroll)
    FIELD(_loading)
    FIELD(_prefab)
    FIELD(_parent)
    FIELD(_layoutGroup)
    FIELD(_searchField)
    FIELD(_toggleAllCheckmark)
    FIELD(_toggleAllLine)
    FIELD(_gameObjectInspector)
    OPERATION(Open)
    OPERATION(Close)
    OPERATION(Toggle)
    OPERATION(RefreshEntries)
    OPERATION(ClearSearch)
    OPERATION(ToggleAll)
END

namespace UI::Cheats {

using ::Util::CoroutineManager::CoroutineManager;

Engine::Ref<HierarchyViewer> HierarchyViewer::Instance;
bool HierarchyViewer::IsKept = false;

static void Show(const Engine::Ref<Engine::Object>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}

void HierarchyViewer::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

void HierarchyViewer::OnStarted() {
    Component::OnStarted();
    Owner().SetActive(false);
    Show(_root, true);
    // IsKept has to be set before this runs; otherwise the viewer destroys its owner.
    if (!IsKept) Owner().Destroy();
}

void HierarchyViewer::Open() {
    ActionConsole::Close();
    _isOpen = true;
    RefreshEntries();
    Owner().SetActive(true);
}

void HierarchyViewer::Close() {
    _isOpen = false;
    Owner().SetActive(false);
    ClearEntries();
}

void HierarchyViewer::Toggle() {
    if (_isOpen) Close();
    else Open();
}

void HierarchyViewer::ClearSearch() {
    // Cleared without an event, so that only the call below starts a refresh.
    if (_searchField) _searchField->SetTextWithoutEvent("");
    RefreshEntries();
}

void HierarchyViewer::RefreshEntries() {
    CoroutineManager::StopRoutine(_refresh);  // two at once would list everything twice
    _refresh = CoroutineManager::StartRoutine(RefreshRoutine());
}

Engine::Routine HierarchyViewer::RefreshRoutine() {
    ClearEntries();
    Show(_scroll, false);
    Show(_loading, true);
    // Gives the loading sign a frame on screen before the search, which runs in one go.
    co_await Engine::NextFrame();
    const std::string search = _searchField ? _searchField->Text() : "";
    std::string lower = search;
    std::transform(lower.begin(), lower.end(), lower.begin(), [](unsigned char letter) { return static_cast<char>(std::tolower(letter)); });
    // The position is found in the lowered copy but applied to the original, which has the same
    // length: "T:Door" gives 0, and substr(2) passes on "Door" with its capital. Text before the
    // "t:" is dropped.
    const auto type = lower.find("t:");
    std::vector<Engine::Ref<Engine::Object>> found;
    // Blank text, spaces included, lists just the roots of the active scene, whereas both searches
    // walk everything under AllRoots.
    if (search.find_first_not_of(" \t\r\n") == search.npos) found = Engine::Scene::Active().Roots();
    else if (type != lower.npos) found = FindByType(search.substr(type + 2));
    else found = FindByName(lower);
    for (const auto& object : found) AddEntry(object);
    UpdateToggleAll();
    DelayedRebuildLayout();
    co_await Engine::NextFrame();
    Show(_loading, false);
    Show(_scroll, true);
}

std::vector<Engine::Ref<Engine::Object>> HierarchyViewer::FindByType(const std::string& ending) {
    std::vector<Engine::Ref<Engine::Object>> found;
    const auto types = ::Util::HelperMethods::GetTypesEndingWith(ending);
    for (const auto& root : Engine::AllRoots())
        root->Visit([&](Engine::Object& object) {
            const auto matches = [&](const Engine::Type& thing) {
                return std::any_of(types.begin(), types.end(), [&](const Engine::Type* type) { return thing.Is(*type); });
            };
            const auto hasOne = std::any_of(object.Components().begin(), object.Components().end(),
                [&](const Engine::Component* component) { return matches(Engine::Type::Of(*component)); });
            // The object's own type counts as well as its components': an ending that yields a
            // type which Engine::Object matches lists every object visited.
            if (hasOne || matches(Engine::Type::Of<Engine::Object>())) found.emplace_back(&object);
            return true;
        });
    return found;
}

// Expects part in lower case, as RefreshRoutine passes it, since only the names are lowered here;
// "oor" finds "Door" and "Floor".
std::vector<Engine::Ref<Engine::Object>> HierarchyViewer::FindByName(const std::string& part) {
    std::vector<Engine::Ref<Engine::Object>> found;
    for (const auto& root : Engine::AllRoots())
        root->Visit([&](Engine::Object& object) {
            std::string name = object.Name();
            std::transform(
                name.begin(), name.end(), name.begin(), [](unsigned char letter) { return static_cast<char>(std::tolower(letter)); });
            if (name.find(part) != name.npos) found.emplace_back(&object);
            return true;
        });
    return found;
}

void HierarchyViewer::AddEntry(Engine::Ref<Engine::Object> object) {
    const auto entry = Engine::Instantiate(_prefab, _parent)->Get<HierarchyEntry>();
    entry->SetGameObject(object, _prefab, {this, &HierarchyViewer::DelayedRebuildLayout});
    _entries.push_back(entry);
    entry->Owner().SetLastSibling();
    entry->Owner().SetActive(true);
}

void HierarchyViewer::ClearEntries() {
    for (const auto& entry : std::exchange(_entries, {}))
        if (entry) entry->Owner().Destroy();
}

// Uses each object's own flag, not that of its ancestors. Of three rows, none active gives 0,
// three give 1 and one gives 2; an empty list gives 0, as zero is tested first. A row whose object
// is gone counts as inactive.
int HierarchyViewer::GetAllToggleState() const {
    const auto active = std::count_if(
        _entries.begin(), _entries.end(), [](const auto& entry) { return entry->GameObject && entry->GameObject->IsActive(); });
    return active == 0 ? 0 : active == static_cast<std::ptrdiff_t>(_entries.size()) ? 1 : 2;
}

void HierarchyViewer::ToggleAll() {
    // A mixed list is switched off first: state 2 makes isOn false, and the next call, finding 0,
    // switches the rows on.
    const bool isOn = GetAllToggleState() == 0;
    for (const auto& entry : _entries) entry->OnToggleValueChanged(isOn);
    UpdateToggleAll();
}

void HierarchyViewer::UpdateToggleAll() {
    Show(_toggleAllCheckmark, GetAllToggleState() == 1);
    Show(_toggleAllLine, GetAllToggleState() == 2);
}

void HierarchyViewer::DelayedRebuildLayout() { CoroutineManager::ExecuteInFrames({this, &HierarchyViewer::RebuildLayout}); }
void HierarchyViewer::RebuildLayout() {
    if (_layoutGroup) Engine::Layout::RebuildNow(*_layoutGroup);
}

}
