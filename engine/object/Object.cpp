/*
 * Keeps the tree of objects and works out where each one stands in the world. Links go both ways,
 * `_parentPointer` up and `_children` down, while a root stands in its scene's list instead.
 * Placement setters store local values and mark the world matrices of the subtree stale; a matrix
 * is computed when somebody asks for it, ancestors first. What concerns life and activity goes to
 * Lifecycle, after the links and flags here are set.
 */
#include "engine/object/Object.h"

#include "engine/object/Component.h"
#include "engine/object/Guard.h"
#include "engine/object/Lifecycle.h"
#include "engine/object/ParentWatch.h"
#include "engine/object/Scene.h"

#include <algorithm>
#include <cmath>

namespace Engine {

Object::Object(std::string name) : _name(std::move(name)) {}
Object::~Object() = default;

Ref<Object> Object::Create(std::string name, Ref<Object> parent) {
    Object* object = Lifecycle::NewDormantObject(std::move(name), parent.Get());
    if (!parent) {
        Scene& scene = Scene::Active();
        object->_scene = &scene;
        scene._roots.push_back(object);
    } else {
        object->_layer = parent->_layer;
    }
    // Comes last, so that the object already has its scene or its parent's layer when it wakes.
    Lifecycle::Awaken(std::span(&object, 1));
    return object;
}

std::string Object::Path() const { return _parentPointer ? _parentPointer->Path() + "/" + _name : _name; }

void Object::SetLayerWithDescendants(int layer) {
    Visit([layer](Object& object) {
        object._layer = layer;
        return true;
    });
}

Scene& Object::GetScene() const {
    const Object* root = this;
    while (root->_parentPointer) root = root->_parentPointer;
    // Only the root's `_scene` counts. SetParent sets it on the object that moves, not on those
    // below it, so theirs may be out of date.
    if (!root->_scene) throw NullReferenceError("the object is in no scene yet");
    return *root->_scene;
}

void Object::SetActive(bool active) {
    if (_isActive == active) return;
    _isActive = active;
    // An object that isn't awake yet just keeps the flag. A root counts as standing below
    // something active.
    if (Lives() && _isAwake) Lifecycle::Refresh(*this, !_parentPointer || _parentPointer->_isActiveInHierarchy);
}

void Object::Destroy() {
    if (Lives()) Lifecycle::Mark(*this);
}

bool Object::IsMarked() const {
    // Destroy marks through the topmost object, so a mark on any ancestor counts as well.
    for (const Object* object = this; object; object = object->_parentPointer)
        if (object->_isMarked) return true;
    return false;
}

// Without `except` the pointer compared is null, which matches no child, so all of them are
// marked.
void Object::DestroyChildren(Ref<Object> except) {
    for (Object* child : _children)
        if (child != except.Get()) Lifecycle::Mark(*child);
}

void Object::SurviveSceneLoads() {
    // Scene lists hold roots, so it leaves its parent first; by default that keeps its world
    // placement.
    if (_parentPointer) SetParent(nullptr);
    Scene::MoveObject(*this, Scene::Surviving());
}

// A root must have a scene here; LeaveSiblings checks that before it asks.
std::vector<Object*>& Object::Siblings() const { return _parentPointer ? _parentPointer->_children : _scene->_roots; }

void Object::LeaveSiblings() {
    if (!_parentPointer && !_scene) return;
    auto& siblings = Siblings();
    // From the end: what goes is mostly what came last.
    if (const auto found = std::find(siblings.rbegin(), siblings.rend(), this); found != siblings.rend())
        siblings.erase(std::prev(found.base()));
}

void (*ParentWatch::Changed)(const Object& object) = nullptr;

// The order matters. All that can be refused is refused before the first link changes, and the old
// world placement is read while the old parent is still linked, because it is computed through
// that parent.
void Object::SetParent(Ref<Object> parent, bool keepWorldPlacement) {
    if (parent.Get() == _parentPointer) return;
    // IsBelow counts the object itself, so this also refuses an object as its own parent. A cycle
    // would make every walk up the tree endless.
    if (parent && parent->IsBelow(*this)) throw ArgumentError("an object can't go below itself: " + Path());
    const Vector3 position = Position();
    const Quaternion rotation = Rotation();
    const Vector3 scale = WorldScale();
    Scene& scene = parent ? parent->GetScene() : GetScene();
    // Siblings() follows `_parentPointer`, so this must run before the new parent is set, and the
    // push_back after it.
    LeaveSiblings();
    _parentPointer = parent.Get();
    _parent = parent;
    _scene = &scene;
    Siblings().push_back(this);
    if (keepWorldPlacement) {
        const Vector3 parentScale = _parentPointer ? _parentPointer->WorldScale() : Vector3{1, 1, 1};
        // A world scale of 6 below a parent scale of 2 becomes 3 locally. Below a flattened axis
        // no factor can restore it, so the 6 stays as it is instead of becoming infinite.
        const auto divided = [](float a, float b) { return b == 0 ? a : a / b; };
        _localScale = {divided(scale.X, parentScale.X), divided(scale.Y, parentScale.Y), divided(scale.Z, parentScale.Z)};
        _localRotation = _parentPointer ? _parentPointer->Rotation().Inverse() * rotation : rotation;
        _localPosition = _parentPointer ? _parentPointer->PointToLocal(position) : position;
    }
    // Position() above has made the matrix fresh, so the early return for stale objects can't
    // swallow this change.
    PlacementChanged();
    if (_placementListener) _placementListener->OnParentChanged(keepWorldPlacement);
    if (ParentWatch::Changed) ParentWatch::Changed(*this);
    // Activity may differ below the new parent. It is refreshed last, when links and placement
    // already agree.
    if (_isAwake) Lifecycle::Refresh(*this, !_parentPointer || _parentPointer->_isActiveInHierarchy);
}

Ref<Object> Object::Child(int index) const {
    if (index < 0 || index >= ChildCount()) throw OutOfRangeError("index", index);
    return _children[static_cast<std::size_t>(index)];
}

// For "arm/hand/ring" it finds the child "arm" and asks that one for "hand/ring". The first child
// with a matching name decides: if the rest isn't below it, the result is empty, even when a later
// sibling has the same name.
Ref<Object> Object::ChildByName(std::string_view name) const {
    const auto slash = name.find('/');
    const std::string_view first = name.substr(0, slash);
    for (Object* child : _children)
        if (child->_name == first) return slash == std::string_view::npos ? Ref<Object>(child) : child->ChildByName(name.substr(slash + 1));
    return {};
}

std::vector<Ref<Object>> Object::Children() const { return {_children.begin(), _children.end()}; }

int Object::SiblingIndex() const {
    const auto& siblings = Siblings();
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Object::SetSiblingIndex(int index) {
    auto& siblings = Siblings();
    std::erase(siblings, this);
    // The limit is the size after the removal. Moving a to 5 in {a, b, c} leaves {b, c}, limits
    // the index to 2 and gives {b, c, a}. SetLastSibling relies on this, as it passes one more
    // than the last index.
    siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size())), this);
    if (!_parentPointer) return;
    // The parent hasn't moved, but whoever compares its PlacementVersion should notice the new
    // order too. Roots have nobody to tell.
    ++_parentPointer->_placementVersion;
    if (_parentPointer->_placementListener) _parentPointer->_placementListener->OnChildrenReordered();
}

void Object::SetLastSibling() { SetSiblingIndex(static_cast<int>(Siblings().size())); }

bool Object::IsBelow(const Object& ancestor) const {
    for (const Object* object = this; object; object = object->_parentPointer)
        if (object == &ancestor) return true;
    return false;
}

// One false ends the whole walk, not just the branch, and is passed up through each level.
bool Object::Visit(const std::function<bool(Object&)>& visitor) const {
    if (!visitor(const_cast<Object&>(*this))) return false;
    // By index: a visitor may add children.
    for (std::size_t i = 0; i < _children.size(); ++i)
        if (!_children[i]->Visit(visitor)) return false;
    return true;
}

// --- placement ---

// While nobody has looked since the last change, all below knows of it already: a figure turns many joints in each frame.
void Object::PlacementChanged() {
    // This holds because UpdateWorld makes the ancestors fresh before the object itself, so
    // nothing fresh stands below something stale. Code that clears the flag in another way would
    // cut off later changes here.
    if (_isWorldStale) return;
    _isWorldStale = true;
    // Several changes without a look between them count once. PlacementVersion() looks before it
    // answers, so the next change after it counts again.
    ++_placementVersion;
    for (Object* child : _children) child->PlacementChanged();
}

void Object::UpdateWorld() const {
    const Matrix local = Matrix::Of(_localPosition, _localRotation, _localScale);
    // The right factor applies first: local placement, then the parent's. Asking the parent may
    // update the whole chain above.
    _localToWorld = _parentPointer ? _parentPointer->LocalToWorld() * local : local;
    _isWorldStale = false;
}

void Object::SetLocalPosition(Vector3 position) {
    // NaN equals nothing, so it gets past this line and reaches the check below. One NaN or
    // infinity makes the sum non-finite, so a single test covers all three components.
    if (position == _localPosition) return;
    // Nothing can be reached from there, and the physics would end the game.
    if (!std::isfinite(position.X + position.Y + position.Z))
        return Errors::Report(ArgumentError("its new place is no number; it stays where it is"), Path());
    _localPosition = position;
    PlacementChanged();
    // SetPosition ends here too, so the listener hears of world placements as well. Rotation and
    // scale don't tell it.
    if (_placementListener) _placementListener->OnLocalPositionSet();
}

void Object::SetLocalRotation(const Quaternion& rotation) {
    if (rotation == _localRotation) return;
    _localRotation = rotation;
    PlacementChanged();
}

void Object::SetLocalScale(Vector3 scale) {
    if (scale == _localScale) return;
    _localScale = scale;
    PlacementChanged();
}

Vector3 Object::Position() const { return LocalToWorld().Origin; }

void Object::SetPosition(Vector3 position) { SetLocalPosition(_parentPointer ? _parentPointer->PointToLocal(position) : position); }

// Multiplied up the chain rather than taken from the matrix, where scale is mixed in.
Quaternion Object::Rotation() const { return _parentPointer ? _parentPointer->Rotation() * _localRotation : _localRotation; }

void Object::SetRotation(const Quaternion& rotation) {
    SetLocalRotation(_parentPointer ? _parentPointer->Rotation().Inverse() * rotation : rotation);
}

void Object::SetPositionAndRotation(Vector3 position, const Quaternion& rotation) {
    // Both convert through the parent alone, so neither depends on the other's result.
    SetPosition(position);
    SetRotation(rotation);
}

// Multiplies the scales up the chain and ignores rotations, so below a turned parent with uneven
// scale it only approximates what the matrix does.
Vector3 Object::WorldScale() const { return _parentPointer ? _parentPointer->WorldScale() * _localScale : _localScale; }

// --- components ---

Ref<Component> Object::Add(const Type& type) {
    if (!Lives()) throw NullReferenceError("the object is gone");
    Component* component = Lifecycle::AddDormant(*this, type);
    // While the object is still being built, the component stays dormant here. Otherwise it is
    // built before it is switched on.
    if (_isAwake) Lifecycle::Build(*component);
    if (_isActiveInHierarchy) {
        std::vector<Component*> one{component};
        Lifecycle::SwitchOn(one);
    }
    return component;
}

}
