#pragma once
#include "engine/object/Matrix.h"
#include "engine/object/Ref.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Component;
class Scene;
class Type;

// Told when somebody places an object directly, so that a layout rectangle can keep its own numbers true.
class PlacementListener {
public:
    virtual ~PlacementListener() = default;
    virtual void OnLocalPositionSet() = 0;
    virtual void OnParentChanged(bool keepsWorldPlacement) = 0;
    virtual void OnChildrenReordered() = 0;
};

// A thing in a scene: a name, a place in the hierarchy, a placement, and components that make it what it is. The engine owns
// it; hold it by Ref<Object>.
class Object final : public Referable {
public:
    // A new, active, empty object: below `parent`, else a root of the active scene.
    static Ref<Object> Create(std::string name, Ref<Object> parent = {});
    ~Object() override;

    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    // Names from the root down, joined by "/".
    std::string Path() const;
    const std::string& Tag() const { return _tag; }
    void SetTag(std::string tag) { _tag = std::move(tag); }
    int Layer() const { return _layer; }
    void SetLayer(int layer) { _layer = layer; }
    void SetLayerWithDescendants(int layer);
    Scene& GetScene() const;

    // The object's own flag, whatever its parents say.
    bool IsActive() const { return _isActive; }
    // Its own flag and those of all objects above it.
    bool IsActiveInHierarchy() const { return _isActiveInHierarchy; }
    // Runs the callbacks of everything that this switches on or off, inside the call.
    void SetActive(bool active);

    // Marks the object with all below it. It lives on, usable, until the frame's next destruction.
    void Destroy();
    bool IsMarked() const;
    void DestroyChildren(Ref<Object> except = {});

    // Makes the object a root that no scene load takes away.
    void SurviveSceneLoads();
    // Tools don't list it and nothing stores it.
    bool IsHidden() const { return _isHidden; }
    void SetHidden(bool hidden) { _isHidden = hidden; }

    // Hierarchy. Marked children still count.
    Ref<Object> Parent() const { return _parent; }
    void SetParent(Ref<Object> parent, bool keepWorldPlacement = true);
    int ChildCount() const { return static_cast<int>(_children.size()); }
    Ref<Object> Child(int index) const;
    Ref<Object> ChildByName(std::string_view name) const;  // direct children; also "a/b"
    std::vector<Ref<Object>> Children() const;
    const std::vector<Object*>& ChildPointers() const { return _children; }  // for walks that change nothing
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void SetFirstSibling() { SetSiblingIndex(0); }
    void SetLastSibling();
    bool IsBelow(const Object& ancestor) const;  // itself included

    // Placement. Angles are degrees.
    Vector3 LocalPosition() const { return _localPosition; }
    void SetLocalPosition(Vector3 position);
    Quaternion LocalRotation() const { return _localRotation; }
    void SetLocalRotation(const Quaternion& rotation);
    Vector3 LocalScale() const { return _localScale; }
    void SetLocalScale(Vector3 scale);
    Vector3 Position() const;
    void SetPosition(Vector3 position);
    Quaternion Rotation() const;
    void SetRotation(const Quaternion& rotation);
    void SetPositionAndRotation(Vector3 position, const Quaternion& rotation);
    Vector3 WorldScale() const;
    const Matrix& LocalToWorld() const {
        if (_isWorldStale) UpdateWorld();
        return _localToWorld;
    }
    Vector3 PointToWorld(Vector3 local) const { return LocalToWorld().Point(local); }
    Vector3 PointToLocal(Vector3 world) const { return LocalToWorld().Inverse().Point(world); }
    // Grows with every change of the world placement; each follower keeps the last one it saw.
    std::uint32_t PlacementVersion() const {
        LocalToWorld();
        return _placementVersion;
    }
    PlacementListener* GetPlacementListener() const { return _placementListener; }
    void SetPlacementListener(PlacementListener* listener) { _placementListener = listener; }

    // Components.
    template <class T>
    Ref<T> Add();
    Ref<Component> Add(const Type& type);
    // The first on this object; T may be an interface.
    template <class T>
    Ref<T> Get() const {
        return FirstOf<T>(*this);
    }
    template <class T>
    Ref<T> GetOrAdd() {
        auto found = Get<T>();
        return found ? found : Add<T>();
    }
    template <class T>
    std::vector<Ref<T>> GetAll() const;
    // Itself first, then depth first in hierarchy order.
    template <class T>
    Ref<T> FindBelow(bool includeInactive = false) const;
    template <class T>
    std::vector<Ref<T>> FindAllBelow(bool includeInactive = false) const;
    // The nearest on itself or an ancestor, inactive ones included.
    template <class T>
    Ref<T> FindAbove() const;
    const std::vector<Component*>& Components() const { return _components; }

    // Visits this object and everything below it, depth first, until the visitor answers false.
    bool Visit(const std::function<bool(Object&)>& visitor) const;

private:
    friend class Component;
    friend class Lifecycle;
    friend class Scene;

    explicit Object(std::string name);

    template <class T>
    static T* Cast(Component* component);
    template <class T>
    static Ref<T> FirstOf(const Object& object);
    template <class T>
    void AddAllBelow(bool includeInactive, std::vector<Ref<T>>& all) const;
    void PlacementChanged();
    void UpdateWorld() const;
    std::vector<Object*>& Siblings() const;
    void LeaveSiblings();

    std::string _name, _tag;
    Scene* _scene = nullptr;
    Object* _parentPointer = nullptr;
    Ref<Object> _parent;
    std::vector<Object*> _children;
    std::vector<Component*> _components;
    PlacementListener* _placementListener = nullptr;

    Vector3 _localPosition, _localScale{1, 1, 1};
    Quaternion _localRotation;
    mutable Matrix _localToWorld;
    mutable bool _isWorldStale = true;
    std::uint32_t _placementVersion = 0;

    int _layer = 0;
    bool _isActive = true;
    bool _isActiveInHierarchy = false;
    bool _isAwake = false;  // false while a scene or template is still being built
    bool _isMarked = false;
    bool _isHidden = false;
};

template <class T>
T* Object::Cast(Component* component) {
    return dynamic_cast<T*>(component);
}

template <class T>
Ref<T> Object::FirstOf(const Object& object) {
    for (Component* component : object._components)
        if (T* found = Cast<T>(component)) return Ref<T>(found);
    return {};
}

template <class T>
std::vector<Ref<T>> Object::GetAll() const {
    std::vector<Ref<T>> all;
    for (Component* component : _components)
        if (T* found = Cast<T>(component)) all.emplace_back(found);
    return all;
}

template <class T>
Ref<T> Object::FindBelow(bool includeInactive) const {
    if (!includeInactive && !_isActiveInHierarchy) return {};
    if (auto found = FirstOf<T>(*this)) return found;
    for (const Object* child : _children)
        if (auto found = child->FindBelow<T>(includeInactive)) return found;
    return {};
}

template <class T>
std::vector<Ref<T>> Object::FindAllBelow(bool includeInactive) const {
    std::vector<Ref<T>> all;
    AddAllBelow(includeInactive, all);
    return all;
}

template <class T>
void Object::AddAllBelow(bool includeInactive, std::vector<Ref<T>>& all) const {
    if (!includeInactive && !_isActiveInHierarchy) return;
    for (Component* component : _components)
        if (T* found = Cast<T>(component)) all.emplace_back(found);
    for (const Object* child : _children) child->AddAllBelow(includeInactive, all);
}

template <class T>
Ref<T> Object::FindAbove() const {
    for (const Object* object = this; object; object = object->_parentPointer)
        if (auto found = FirstOf<T>(*object)) return found;
    return {};
}

}

#include "engine/object/Component.h"
#include "engine/object/Type.h"

template <class T>
Engine::Ref<T> Engine::Object::Add() {
    return RefCast<T>(Add(Type::Of<T>()));
}
