#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Ref.h"
#include "engine/object/Reflected.h"

#include <source_location>
#include <vector>

namespace Engine {

class Collider;
class Object;
class Routine;
class RoutineHandle;
class Type;

// A part of a scene object: behaviour, picture, body, sound. Derive from it, override the callbacks that matter, and list
// the class and its fields once in the .cpp with REFLECT. A derived class calls its base's callback first.
//
// Order of a component's life: constructor, fields set from the scene file, OnCreated (at the first activation), OnEnabled,
// OnStarted (before its first frame), OnFixed / OnFrame / OnLate, OnDisabled, OnDestroyed. Lower order numbers go first
// (ORDER in REFLECT), equal ones by their place in the scene, then by age.
//
// A class of which there is one has a static `Ref` named Instance and claims it in OnCreated:
//     if (!ClaimInstance(Instance)) return;
// It stands on an object of its own, since a second one goes together with its whole object.
class Component : public Referable {
public:
    Component() = default;
    ~Component() override;

    // The object this is a part of. Not available in constructors.
    Object& Owner() const {
        if (!_owner) RaiseWithoutOwner();
        return *_owner;
    }
    const std::string& Name() const;  // the owner's
    const Type& GetType() const { return *_type; }

    // The component's own flag.
    bool IsEnabled() const { return _isEnabled; }
    void SetEnabled(bool enabled);
    // Its flag, and its object active in the hierarchy.
    bool IsActiveAndEnabled() const;
    bool IsMarked() const;  // will be destroyed at the end of this frame's step

    // Marks this component alone; it lives on, usable, until the frame's next destruction. Twice is harmless.
    void Destroy();

    // The first component of a type on the same object, itself included; also by interface. None when there is none.
    template <class T>
    Ref<T> Get() const;

    // Runs the routine up to its first wait, inside this call. It ends with this component, or when the object is
    // deactivated. Refused with a report on an inactive object.
    RoutineHandle StartRoutine(Routine routine, std::source_location where = std::source_location::current());
    void StopRoutine(const RoutineHandle& routine);
    void StopAllRoutines();

protected:
    // False when there is one already: then this one leaves.
    template <class T>
    bool ClaimInstance(Ref<T>& instance) {
        if (instance) return LeaveAsSecond();
        instance = static_cast<T*>(this);
        return true;
    }

    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStarted() {}
    virtual void OnFixed() {}  // every physics step, before the simulation
    virtual void OnFrame() {}
    virtual void OnLate() {}  // after routines, tweens and animators
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}

    virtual void OnTriggerEnter(Ref<Collider> /*other*/) {}
    virtual void OnTriggerStay(Ref<Collider> /*other*/) {}
    virtual void OnTriggerExit(Ref<Collider> /*other*/) {}
    // Whose comings and goings these three report: in a crowd, what waits for one needn't hear of all. For ever the same answer.
    virtual bool WaitsFor(const Collider& /*other*/) const { return true; }

    virtual void OnApplicationPaused(bool /*paused*/) {}
    virtual void OnApplicationFocused(bool /*focused*/) {}
    virtual void OnApplicationQuit() {}

    // For the engine's own components: this stands in its scene with all fields set, also on an object that was never active.
    virtual void OnBuilt() {}
    // For the engine's own components: the object goes inactive or away, before any OnDisabled runs.
    virtual void OnDeactivating() {}

private:
    bool LeaveAsSecond();

    friend class CallList;
    friend class Lifecycle;
    friend class Object;
    friend struct TriggerDelivery;

    [[noreturn]] void RaiseWithoutOwner() const;

    Object* _owner = nullptr;  // none again once the component is gone
    const Type* _type = nullptr;
    std::uint64_t _age = 0;
    bool _isEnabled = true;
    bool _wasCreated = false;
    bool _runs = false;  // between OnEnabled and OnDisabled
    bool _wasStarted = false;
    bool _isMarked = false;

    REFLECTED
};

}

#include "engine/object/Object.h"

template <class T>
Engine::Ref<T> Engine::Component::Get() const {
    return Owner().template Get<T>();
}
