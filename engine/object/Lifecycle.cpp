/*
 * Moves components through their life, from being built to being destroyed. A change of activity
 * first updates the flags down the tree and gathers the components concerned, then switches them
 * on or off in passes over the whole batch. Enabled components wait in pendingStarts and join the
 * per-frame lists once they are started; marked ones wait for DestroyMarked. Since a callback can
 * change or end what is still to be visited, state is checked again between callbacks, and memory
 * is held or reached by handles.
 */
#include "engine/object/Lifecycle.h"

#include "engine/object/Component.h"
#include "engine/object/Guard.h"
#include "engine/object/Pooled.h"
#include "engine/object/Scene.h"
#include "engine/object/SlowFrames.h"

#include <algorithm>

namespace Engine {

namespace {

// Lower order numbers first, then the older one: builders make components in hierarchy order.
template <class GetKey>
void SortByCallOrder(std::vector<Component*>& components, GetKey key) {
    std::sort(components.begin(), components.end(), [&](Component* a, Component* b) { return key(a) < key(b); });
}

// These hold plain pointers, so Disable has to take a component out before its memory goes.
CallList fixedCalls, frameCalls, lateCalls;
// May name a component twice when it is switched off and on before its start.
std::vector<Ref<Component>> pendingStarts;
std::vector<Ref<Object>> markedObjects;
std::vector<Ref<Component>> markedComponents;

}

// --- per-frame calls ---

CallList::Entry CallList::EntryOf(Component& component) { return {&component, component._type->Order(), component._age}; }

// Notes whether newcomers arrive in order, so that an ordered batch needs no sorting. Ages 5, 6, 7
// of one order keep the flag; a lower order after them clears it.
void CallList::Add(Component& component) {
    const Entry entry = EntryOf(component);
    _isJoiningSorted = _isJoiningSorted && (_joining.empty() || _joining.back() < entry);
    _joining.push_back(entry);
}

void CallList::SortJoining() {
    if (!_isJoiningSorted) std::sort(_joining.begin(), _joining.end());
    _isJoiningSorted = true;
}

// Searches by order and age, so neither may change while the component is listed. Writing null
// instead of erasing keeps the indexes of a running walk valid, and the hole keeps its sort key
// for later searches.
bool CallList::LeaveHole(std::vector<Entry>& entries, Component& component) {
    const Entry entry = EntryOf(component);
    auto found = std::lower_bound(entries.begin(), entries.end(), entry);
    // It may have left and come back since the last run: then its old hole lies beside it.
    while (found != entries.end() && !found->Who && !(entry < *found)) ++found;
    if (found == entries.end() || found->Who != &component) return false;
    found->Who = nullptr;
    // Also set for a hole among the newcomers, as the next run merges that into _entries.
    return _hasHoles = true;
}

// A component is in _entries once a run has taken it over, before that in _joining, which has to
// be sorted for the search.
void CallList::Remove(Component& component) {
    if (LeaveHole(_entries, component)) return;
    SortJoining();
    LeaveHole(_joining, component);
}

void CallList::Run(Call call, const char* callName) {
    const SlowFrames::Work work(callName);
    if (!_joining.empty()) {
        SortJoining();
        const auto middle = static_cast<std::ptrdiff_t>(_entries.size());
        _entries.insert(_entries.end(), _joining.begin(), _joining.end());
        // Both parts are sorted already, so merging is enough: ages 1, 4 and 2, 3 become 1, 2, 3,
        // 4.
        std::inplace_merge(_entries.begin(), _entries.begin() + middle, _entries.end());
        _joining.clear();
    }
    if (_hasHoles) std::erase_if(_entries, [](const Entry& entry) { return !entry.Who; });
    // Reset before the walk, so that a removal during it is remembered for the next run.
    _hasHoles = false;
    // The vector doesn't grow while it is walked: newcomers wait in _joining.
    for (std::size_t i = 0; i < _entries.size(); ++i) {
        Component* component = _entries[i].Who;
        if (!component) continue;
        Guard([&] { (component->*call)(); }, [&] { return PlaceOf(*component, callName); });
    }
}

// --- building ---

Object* Lifecycle::NewDormantObject(std::string name, Object* parent) {
    auto* object = new Object(std::move(name));
    ++object->_holds;
    if (parent) {
        object->_parentPointer = parent;
        object->_parent = Ref<Object>(parent);
        object->_scene = parent->_scene;
        parent->_children.push_back(object);
    }
    return object;
}

Component* Lifecycle::AddDormant(Object& object, const Type& type) {
    static std::uint64_t age = 0;
    if (!type.IsComponent()) throw ArgumentError(type.FullName() + " is no component that can be added");
    Component* component = type.NewComponent();
    ++component->_holds;
    component->_owner = &object;
    component->_type = &type;
    component->_age = ++age;
    object._components.push_back(component);
    if (type.HasTrigger()) object.PlacementChanged();  // it hears of whoever is inside already
    return component;
}

// Collects the components of objects whose flag flips. Where a flag stays as it was, nothing below
// is visited: an object that is itself switched off stays inactive under a parent that is switched
// on, and so does its subtree.
void Lifecycle::UpdateActiveFlags(Object& object, bool parentActive, std::vector<Component*>& changed) {
    const bool active = object._isAwake && parentActive && object._isActive;
    if (object._isActiveInHierarchy != active) {
        object._isActiveInHierarchy = active;
        changed.insert(changed.end(), object._components.begin(), object._components.end());
        for (Object* child : object._children) UpdateActiveFlags(*child, active, changed);
    }
}

// Everything below all roots is built and flagged before the first OnCreated, so a callback finds
// the whole batch in place. A root without a parent counts as having an active one.
void Lifecycle::Awaken(std::span<Object* const> roots) {
    std::vector<Component*> components;
    for (Object* root : roots) {
        root->Visit([](Object& object) {
            object._isAwake = true;
            // A component may add another one that it needs, which is built at once.
            for (std::size_t i = 0, count = object._components.size(); i < count; ++i) Build(*object._components[i]);
            return true;
        });
        UpdateActiveFlags(*root, !root->_parentPointer || root->_parentPointer->_isActiveInHierarchy, components);
    }
    SwitchOn(components);
}

void Lifecycle::Build(Component& component) {
    Guard([&] { component.OnBuilt(); }, [&] { return PlaceOf(component, "OnBuilt"); });
}

// --- activation ---

bool Lifecycle::IsDue(const Component& component) {
    return component.Lives() && component._isEnabled && component._owner->_isActiveInHierarchy;
}

// Creates the whole batch before enabling any of it, so OnEnabled comes after the OnCreated of the
// others. A disabled component of an active object is created all the same, but not enabled.
void Lifecycle::SwitchOn(std::vector<Component*>& components) {
    SortByCallOrder(components, [](const Component* c) { return std::pair(c->_type->Order(), c->_age); });
    // A callback may switch off, or destroy by closing a scene, what is still to come.
    const PooledList<MemoryHold> holds;
    for (Component* component : components) holds->emplace_back(component);
    for (Component* component : components)
        if (component->Lives() && component->_owner->_isActiveInHierarchy) Create(*component);
    for (Component* component : components)
        if (IsDue(*component)) Enable(*component);
}

void Lifecycle::Create(Component& component) {
    if (component._wasCreated) return;
    // Set first, so that a callback that leads back here does not cause a second call.
    component._wasCreated = true;
    Guard([&] { component.OnCreated(); }, [&] { return PlaceOf(component, "OnCreated"); });
}

// A component started earlier returns to its call lists at once; a new one waits in pendingStarts.
// Listing comes before OnEnabled, so a component that switches itself off in that callback is
// found and taken out again.
void Lifecycle::Enable(Component& component) {
    if (component._runs) return;
    component._runs = true;
    if (component._wasStarted) {
        const Type& type = *component._type;
        if (type.HasFixed()) fixedCalls.Add(component);
        if (type.HasFrame()) frameCalls.Add(component);
        if (type.HasLate()) lateCalls.Add(component);
    } else pendingStarts.emplace_back(&component);
    Guard([&] { component.OnEnabled(); }, [&] { return PlaceOf(component, "OnEnabled"); });
}

// One that was never started is in no call list; its entry in pendingStarts is passed over because
// _runs is false.
void Lifecycle::Disable(Component& component) {
    if (!component._runs) return;
    component._runs = false;
    if (component._wasStarted) {
        const Type& type = *component._type;
        if (type.HasFixed()) fixedCalls.Remove(component);
        if (type.HasFrame()) frameCalls.Remove(component);
        if (type.HasLate()) lateCalls.Remove(component);
    }
    Guard([&] { component.OnDisabled(); }, [&] { return PlaceOf(component, "OnDisabled"); });
}

// The caller has changed the flags already; the callbacks follow here. An OnDeactivating may
// switch something back on, so IsDue is asked again before each OnDisabled, and the objects are
// checked again before the hook.
void Lifecycle::SwitchOff(std::vector<Component*>& components, std::span<Object* const> deactivated) {
    const PooledList<MemoryHold> holds;
    for (Component* component : components) holds->emplace_back(component);
    for (Object* object : deactivated) holds->emplace_back(object);
    // Others hear that this leaves before it hears itself that it is off.
    for (Component* component : components)
        if (component->Lives() && component->_wasCreated)
            Guard([&] { component->OnDeactivating(); }, [&] { return PlaceOf(*component, "OnDeactivating"); });
    for (Component* component : components)
        if (component->Lives() && !IsDue(*component)) Disable(*component);
    if (GetHooks().ObjectDeactivated)
        for (Object* object : deactivated)
            if (object->Lives() && !object->_isActiveInHierarchy) GetHooks().ObjectDeactivated(*object);
}

void Lifecycle::Refresh(Object& object, bool parentActive) {
    const bool wasActive = object._isActiveInHierarchy;
    const PooledList<Component*> components;
    // Gathered before the flags change, as afterwards nothing tells which objects were active.
    const PooledList<Object*> objects;
    if (wasActive)
        object.Visit([&](Object& below) {
            if (below._isActiveInHierarchy) objects->push_back(&below);
            return true;
        });
    UpdateActiveFlags(object, parentActive, *components);
    if (components->empty() && objects->empty()) return;
    if (object._isActiveInHierarchy == wasActive) return;
    if (object._isActiveInHierarchy) SwitchOn(*components);
    else SwitchOff(*components, *objects);
}

// Works in rounds: the list is copied and emptied, and what the callbacks add makes up the next
// round. After 100 rounds the rest waits for the next call, so an endless chain of starts can't
// hang the frame.
void Lifecycle::RunPendingStarts() {
    const SlowFrames::Work work("OnStarted");
    // What a start switches on is started in the same go, so that nobody gets a frame before its start.
    for (int round = 0; round < 100 && !pendingStarts.empty(); ++round) {
        std::vector<Component*> due;
        for (const auto& pending : pendingStarts)
            if (pending && pending->_runs && !pending->_wasStarted && !pending->IsMarked()) due.push_back(pending.Get());
        pendingStarts.clear();
        SortByCallOrder(due, [](const Component* c) { return std::pair(c->_type->Order(), c->_age); });
        due.erase(std::unique(due.begin(), due.end()), due.end());
        std::vector<Ref<Component>> handles(due.begin(), due.end());
        for (const auto& handle : handles) {
            Component* component = handle.Get();
            // Checked again, since an earlier OnStarted may have ended it or switched it off. One
            // that was switched off comes back into pendingStarts with its next Enable.
            if (!component || !component->_runs || component->_wasStarted || component->IsMarked()) continue;
            // Set before the callback, so that a Disable inside OnStarted takes it out of the
            // lists again.
            component->_wasStarted = true;
            const Type& type = *component->_type;
            if (type.HasFixed()) fixedCalls.Add(*component);
            if (type.HasFrame()) frameCalls.Add(*component);
            if (type.HasLate()) lateCalls.Add(*component);
            Guard([&] { component->OnStarted(); }, [&] { return PlaceOf(*component, "OnStarted"); });
        }
    }
}

void Lifecycle::RunFixed() { fixedCalls.Run(&Component::OnFixed, "OnFixed"); }
void Lifecycle::RunFrame() { frameCalls.Run(&Component::OnFrame, "OnFrame"); }
void Lifecycle::RunLate() { lateCalls.Run(&Component::OnLate, "OnLate"); }

// --- the end ---

Lifecycle::Hooks& Lifecycle::GetHooks() {
    static Hooks hooks;
    return hooks;
}

// Only queues for DestroyMarked; the flag keeps the object from being queued twice.
void Lifecycle::Mark(Object& object) {
    if (object._isMarked) return;
    object._isMarked = true;
    markedObjects.emplace_back(&object);
}

void Lifecycle::Mark(Component& component) {
    if (component._isMarked) return;
    component._isMarked = true;
    markedComponents.emplace_back(&component);
}

// OnDestroyed goes only to components that got OnCreated, while the hook hears of the others too.
// Both come before EndLife, so handles still find the component.
void Lifecycle::EndComponent(Component& component) {
    if (component._wasCreated) Guard([&] { component.OnDestroyed(); }, [&] { return PlaceOf(component, "OnDestroyed"); });
    component._isEnding = true;
    if (GetHooks().ComponentEnding) GetHooks().ComponentEnding(component);
}

// Switches the tree off, calls OnDestroyed throughout and only then ends the lives. The hooks for
// what is gone wait until the whole tree has ended, so no handle leads them to a part that is
// about to go.
void Lifecycle::DestroyNow(Object& root) {
    const MemoryHold rootHold(&root);
    root._isActive = false;
    Refresh(root, false);
    std::vector<Object*> objects;
    root.Visit([&](Object& object) {
        objects.push_back(&object);
        return true;
    });
    std::vector<MemoryHold> holds;
    for (Object* object : objects) holds.emplace_back(object);
    for (Object* object : objects) {
        const auto components = object->_components;
        for (Component* component : components) EndComponent(*component);
        if (GetHooks().ObjectEnding) GetHooks().ObjectEnding(*object);
    }
    // Callbacks may have added to the tree; whatever hangs below now goes with it.
    objects.clear();
    root.Visit([&](Object& object) {
        objects.push_back(&object);
        return true;
    });
    root.LeaveSiblings();
    std::vector<Referable*> gone;
    for (Object* object : objects) {
        for (Component* component : object->_components) {
            component->EndLife();
            gone.push_back(component);
        }
        object->EndLife();
        gone.push_back(object);
    }
    const auto& hooks = GetHooks();
    for (Object* object : objects) {
        if (hooks.ComponentGone)
            for (Component* component : object->_components) hooks.ComponentGone(*component);
        if (hooks.ObjectGone) hooks.ObjectGone(*object);
        for (Component* component : object->_components) component->_owner = nullptr;
    }
    // Gives back the engine's own hold. What `holds` still covers is not freed here but when those
    // holds end, or later if something else holds it too.
    for (Referable* thing : gone)
        if (--thing->_holds == 0) delete thing;
}

void Lifecycle::DestroyMarked() {
    while (!markedObjects.empty() || !markedComponents.empty()) {
        // Moved out first, so that marks made by the callbacks land in empty lists and are taken
        // in the next round.
        const auto components = std::move(markedComponents);
        const auto objects = std::move(markedObjects);
        markedComponents.clear();
        markedObjects.clear();
        for (const auto& handle : components) {
            if (!handle) continue;
            Component& component = *handle;
            const MemoryHold hold(&component);
            // Makes IsDue false, so that SwitchOff disables it although its object may still be
            // active.
            component._isEnabled = false;
            if (component._runs) {
                std::vector<Component*> one{&component};
                SwitchOff(one, {});
            }
            EndComponent(component);
            std::erase(component._owner->_components, &component);
            component.EndLife();
            if (GetHooks().ComponentGone) GetHooks().ComponentGone(component);
            component._owner = nullptr;
            --component._holds;  // the engine's own; `hold` frees it unless a routine still runs in it
        }
        for (const auto& handle : objects)
            if (handle) DestroyNow(*handle);
    }
}

// --- application ---

namespace {
// Works on handles and checks each before its call, because a callback may end or switch off
// another component. The stable sort keeps the order of FindAll among components of equal order.
template <class Call>
void TellAll(const char* name, Call call) {
    std::vector<Ref<Component>> all = FindAll<Component>();
    std::stable_sort(all.begin(), all.end(), [](const auto& a, const auto& b) { return a->GetType().Order() < b->GetType().Order(); });
    for (const auto& component : all)
        if (component && component->IsActiveAndEnabled()) Guard([&] { call(*component); }, [&] { return PlaceOf(*component, name); });
}
}

void Lifecycle::ApplicationPaused(bool paused) {
    TellAll("OnApplicationPaused", [paused](Component& c) { c.OnApplicationPaused(paused); });
}
void Lifecycle::ApplicationFocused(bool focused) {
    TellAll("OnApplicationFocused", [focused](Component& c) { c.OnApplicationFocused(focused); });
}
void Lifecycle::ApplicationQuit() {
    TellAll("OnApplicationQuit", [](Component& c) { c.OnApplicationQuit(); });
}

}
