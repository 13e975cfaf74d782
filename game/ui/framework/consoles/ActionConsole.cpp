/*
 * Keeps a sorted list of action rows and lets any code add or remove them through static calls,
 * which do nothing while Instance is empty. A new row is made from the prefab, put into _actions,
 * then sorted, moved on screen and coloured by Arrange before it is activated. The same row type
 * serves as action and as category: a row counts as a category once it has children. Rows call
 * back into RebuildLayout when they fold or unfold.
 */
#include "game/ui/framework/consoles/ActionConsole.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "game/ui/framework/consoles/ActionEntry.h"
#include "game/ui/framework/consoles/LogAndActionConsole.h"
#include "game/util/UiExtensions.h"

REFLECT(UI::Cheats::ActionConsole, Engine::Component)
    FIELD_AS(_actionPrefab, "actionPrefab")
    FIELD_AS(_actionsGroup, "actionsGroup")
    FIELD_AS(_closeButton, "closeButton")
END

namespace UI::Cheats {

Engine::Ref<ActionConsole> ActionConsole::Instance;

// Compares whole names, case included, among the top rows only; children of a category aren't
// searched. Gives an empty Ref when nothing matches.
Engine::Ref<ActionEntry> ActionConsole::Find(const std::string& name) const {
    const auto entry = std::find_if(_actions.begin(), _actions.end(), [&](const auto& one) { return one->Identifier == name; });
    return entry == _actions.end() ? Engine::Ref<ActionEntry>() : *entry;
}

Engine::Ref<ActionEntry> ActionConsole::AddEntry(const std::string& name, Action action) {
    const auto entry = Engine::Instantiate(_actionPrefab, &_actionsGroup->Owner())->Get<ActionEntry>();
    // The row gets the prefab it was made from as well, because it makes its own children from it.
    entry->SetAction(name, std::move(action), _actionPrefab, {this, &ActionConsole::RebuildLayout});
    _actions.push_back(entry);
    return entry;
}

void ActionConsole::RegisterAction(const std::string& name, Action action) {
    if (!Instance) return;
    // A listed name keeps its row and place, so neither sorting nor colouring is needed.
    if (const auto known = Instance->Find(name)) {
        known->Action = std::move(action);
        return;
    }
    const auto entry = Instance->AddEntry(name, std::move(action));
    Instance->Arrange();
    entry->Owner().SetActive(true);
}

void ActionConsole::RegisterAction(const std::string& category, const std::string& name, Action action) {
    if (category.empty()) return RegisterAction(name, std::move(action));
    if (!Instance) return;
    if (const auto known = Instance->Find(category)) return known->AddChildAction(name, std::move(action));
    // The category's own action stays empty: a click on a row with children folds it instead of
    // running anything.
    const auto entry = Instance->AddEntry(category, {});
    // The child has to be there before Arrange, which tells categories from actions by their
    // children. The other way round, a new category would be sorted among the actions.
    entry->AddChildAction(name, std::move(action));
    Instance->Arrange();
    entry->Owner().SetActive(true);
}

// Pass a Ref of your own, not one that lies in _actions: the erase shifts the elements, and the
// entry is still used after it. The colours go by position, so the rows behind the gap need new
// ones.
void ActionConsole::Remove(const Engine::Ref<ActionEntry>& entry) {
    std::erase(_actions, entry);
    entry->Owner().Destroy();
    ActionEntry::SetColors(_actions);
}

void ActionConsole::UnregisterAction(const std::string& name) {
    const auto entry = Instance ? Instance->Find(name) : nullptr;
    if (entry) Instance->Remove(entry);
}

void ActionConsole::UnregisterAction(const std::string& category, const std::string& name) {
    if (category.empty()) return UnregisterAction(name);
    const auto entry = Instance ? Instance->Find(category) : nullptr;
    if (!entry) return;
    entry->RemoveChildAction(name);
    // A category leaves with its last child, since without children a click would go to its own
    // action.
    if (entry->ChildEntries.empty()) Instance->Remove(entry);
}

// Categories first, each group by name.
void ActionConsole::Arrange() {
    std::stable_sort(_actions.begin(), _actions.end(), [](const auto& a, const auto& b) {
        // With a category "Zoo" and the actions "apple" and "Bag", the order is Zoo, Bag, apple:
        // the category goes first, and capitals sort before small letters.
        const bool isCategory = !a->ChildEntries.empty(), isOtherCategory = !b->ChildEntries.empty();
        return isCategory != isOtherCategory ? isCategory : a->Identifier < b->Identifier;
    });
    // Each row in turn moves to the end, so after the loop the order on screen is that of
    // _actions.
    for (const auto& entry : _actions) entry->Owner().SetLastSibling();
    ActionEntry::SetColors(_actions);
}

void ActionConsole::RebuildLayout() { ::Util::ExtensionMethods::RectTransformExtensions::RebuildInFrames(_actionsGroup, 1); }

// Opening and closing is done by the console that holds both log and actions; both instances must
// exist, or nothing happens.
void ActionConsole::Open() {
    if (Instance && LogAndActionConsole::Instance) LogAndActionConsole::Instance->Open();
}
void ActionConsole::Close() {
    if (Instance && LogAndActionConsole::Instance) LogAndActionConsole::Instance->Close();
}

}
