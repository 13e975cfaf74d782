#pragma once
#include <cstdint>
#include <span>
#include <vector>

namespace Engine {

class Component;
class Object;
class Type;

// Components of one per-frame callback in calling order. What joins while the list runs is first called in the next run.
class CallList {
public:
    using Call = void (Component::*)();

    void Add(Component& component);
    void Remove(Component& component);
    void Run(Call call, const char* callName);

private:
    struct Entry {
        Component* Who;  // a removed one leaves a hole until the next run
        int Order;
        std::uint64_t Age;
        bool operator<(const Entry& other) const { return Order != other.Order ? Order < other.Order : Age < other.Age; }
    };
    static Entry EntryOf(Component& component);
    void SortJoining();
    bool LeaveHole(std::vector<Entry>& entries, Component& component);

    std::vector<Entry> _entries;  // in calling order
    std::vector<Entry> _joining;  // since the last run
    bool _hasHoles = false, _isJoiningSorted = true;
};

// Runs the callbacks that activation, deactivation and destruction owe. Used by the engine's own modules; game code calls
// Object and Component.
class Lifecycle {
public:
    // For builders of scenes and templates: an object that nobody sees yet. Set fields and children, then awaken all at once.
    static Object* NewDormantObject(std::string name, Object* parent);
    static Component* AddDormant(Object& object, const Type& type);
    // Creates, then enables, the components of all active objects below the given roots, in order over the whole batch.
    static void Awaken(std::span<Object* const> roots);

    static void RunPendingStarts();
    static void RunFixed();
    static void RunFrame();
    static void RunLate();
    // Destroys all that is marked, also what gets marked meanwhile.
    static void DestroyMarked();
    static void DestroyNow(Object& root);

    static void ApplicationPaused(bool paused);
    static void ApplicationFocused(bool focused);
    static void ApplicationQuit();

    // The routine module listens here: a component or object can host routines that end with it.
    struct Hooks {
        void (*ObjectDeactivated)(Object&) = nullptr;
        void (*ComponentEnding)(Component&) = nullptr;  // together with OnDestroyed, handles still work
        void (*ComponentGone)(Component&) = nullptr;    // handles read none
        void (*ObjectEnding)(Object&) = nullptr;
        void (*ObjectGone)(Object&) = nullptr;
    };
    static Hooks& GetHooks();

private:
    friend class Component;
    friend class Object;
    friend class Scene;

    static bool IsDue(const Component& component);
    static void UpdateActiveFlags(Object& object, bool parentActive, std::vector<Component*>& changed);
    static void SwitchOn(std::vector<Component*>& components);
    static void SwitchOff(std::vector<Component*>& components, std::span<Object* const> deactivated);
    static void Build(Component& component);
    static void Create(Component& component);
    static void Enable(Component& component);
    static void Disable(Component& component);
    static void EndComponent(Component& component);
    static void Mark(Object& object);
    static void Mark(Component& component);
    static void Refresh(Object& object, bool parentActive);
};

}
