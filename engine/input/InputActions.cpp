/*
 * Builds the game's actions from its table and keeps the player's changes to their keys. OfGame
 * loads once and stores the result with Input, whose step then reads it. Each action's first
 * bindings are remembered; saving writes only what differs from them, and loading goes back to
 * them before it applies changes.
 */
#include "engine/input/InputActions.h"

#include "engine/input/Input.h"
#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/store/Value.h"

namespace Engine {

// The file's form: maps, their actions, and the bindings of each.
class InputActionTable : public AssetObject {
public:
    OrderedMap<std::string, OrderedMap<std::string, std::vector<std::string>>> Maps;
    std::vector<std::string> HeardWhileTyping;

private:
    REFLECTED
};

}

REFLECT(Engine::InputActionTable, Engine::AssetObject)
    FIELD(Maps)
    FIELD(HeardWhileTyping)
END

namespace Engine {

static constexpr const char* GameTable = "input/actions";

Shared<InputActions> InputActions::OfGame() {
    // A reference to Input's own pointer: assigning to it below is what makes the actions known to
    // the input step.
    Shared<InputActions>& actions = Input::GameActions();
    // Null as long as the game has no table.
    if (actions || AssetStore::Locations(GameTable).empty()) return actions;
    const auto table = LoadAsset<InputActionTable>(GameTable);
    actions = MakeShared<InputActions>();
    for (const auto& [mapName, list] : table->Maps) {
        actions->_maps.push_back(std::make_unique<InputActionMap>(mapName));
        for (const auto& [name, bindings] : list)
            Guard([&, &name = name, &bindings = bindings] { actions->_maps.back()->Add(name, bindings); },
                [&, &mapName = mapName, &name = name] { return mapName + "/" + name; });
        // Taken from the actions that were really added, so one whose bindings raised an error has
        // no entry.
        for (const auto& action : actions->_maps.back()->Actions()) actions->_originals.push_back({action.get(), action->Bindings()});
    }
    for (const std::string& path : table->HeardWhileTyping)
        if (const auto action = actions->FindAction(path)) action->SetHeardWhileTyping();
    return actions;
}

Shared<InputActionMap> InputActions::FindMap(std::string_view name) {
    // The pointer shares ownership of the whole InputActions, so a map in someone's hands keeps
    // all of them alive.
    for (const auto& map : _maps)
        if (map->Name() == name) return std::shared_ptr<InputActionMap>(shared_from_this(), map.get());
    return nullptr;
}

Shared<InputAction> InputActions::FindAction(std::string_view path) {
    // Names of actions may hold a slash, those of maps don't.
    const auto slash = path.find('/');
    // Split at the first slash: "Menu/Up/Down" is the action "Up/Down" of the map "Menu".
    const auto map = slash == path.npos ? nullptr : FindMap(path.substr(0, slash));
    if (!map) return nullptr;
    for (const auto& action : map->Actions())
        if (action->Name() == path.substr(slash + 1)) return std::shared_ptr<InputAction>(shared_from_this(), action.get());
    return nullptr;
}

void InputActions::Enable() {
    for (const auto& map : _maps) map->Enable();
}

void InputActions::Disable() {
    for (const auto& map : _maps) map->Disable();
}

// Empty when nothing differs, which LoadBindingOverrides takes as a return to the original
// bindings.
std::string InputActions::SaveBindingOverrides() const {
    Value overrides;
    for (const Original& original : _originals) {
        const auto bindings = original.Action->Bindings();
        if (bindings == original.Bindings) continue;
        overrides[original.Action->Path()] = Value::List(bindings.begin(), bindings.end());
    }
    return overrides.IsNull() ? "" : overrides.ToJson();
}

void InputActions::LoadBindingOverrides(const std::string& json) {
    // Everything is read and checked before any action is touched, so an error leaves the bindings
    // as they were.
    std::vector<Original> changes;
    if (!json.empty()) {
        const Value overrides = Value::FromJson(json);
        if (!overrides.IsMap()) throw FormatError("changed keys are a map of actions");
        for (const auto& [path, bindings] : overrides.EntriesOfMap()) {
            const auto action = FindAction(path);
            if (!action || !bindings.AsList()) continue;  // perhaps of another version
            std::vector<std::string> texts;
            for (const Value& binding : *bindings.AsList()) {
                if (!binding.Text()) throw FormatError("a key of " + path + " is no text");
                texts.push_back(*binding.Text());
                (void)InputBinding(texts.back());  // raises an error if there is no such key
            }
            changes.push_back({action.Get(), std::move(texts)});
        }
    }
    // All go back first, so that an action the text doesn't mention loses an earlier change.
    for (const Original& original : _originals) original.Action->SetBindings(original.Bindings);
    for (const Original& change : changes) change.Action->SetBindings(change.Bindings);
}

}
