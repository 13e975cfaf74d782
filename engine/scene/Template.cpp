/*
 * Builds a dormant prototype from a template's stored nodes on first need and makes copies of it
 * by walking the reflected fields. A copy takes two passes: CopyStructure creates the objects and
 * components, then CopyFields fills them, so that references inside the original can be turned to
 * their twins. References that lead out of the prototype are collected on the way and resolved
 * against the active scene before Place awakens the copy. The same walk serves live objects and
 * single shared values, and a read-only variant visits the polymorphic records that hang in
 * fields.
 */
#include "engine/scene/Template.h"

#include "engine/object/Guard.h"
#include "engine/object/Lifecycle.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/scene/ContentReader.h"

#include <array>
#include <tuple>
#include <unordered_map>

REFLECT(Engine::SharedObject)
END
REFLECT(Engine::AssetObject, Engine::SharedObject)
END
REFLECT(Engine::Template, Engine::AssetObject)
END

namespace Engine {

namespace {

// What stands for what in the copy, and which of its fields the scene must set.
struct Copies {
    std::unordered_map<const Referable*, Referable*> Things;
    std::unordered_map<const void*, const OutsideReference*> Outside;  // by the field in the original
    // Null for live objects and single values. Outside is empty for them, so CopyInside returns
    // before it would use this.
    std::vector<OutsideReference>* Found = nullptr;
    const void* Owner = nullptr;  // the innermost record or component that lies in place, and its field that is copied
    const Field* Field = nullptr;
    // True until the walk steps into an optional, list, map or shared value. For a reference in a
    // nested record, Owner is that record; for one in a list of records, Owner and Field stay at
    // the holder and its list field.
    bool IsInPlace = true;
};

void CopyFields(const Type& type, const void* from, void* to, Copies& copies);
void CopyInside(const ValueType& type, const void* from, void* to, Copies& copies);

void CopyValue(const ValueType& type, const void* from, void* to, Copies& copies) {
    // A record lies within the memory of its holder, so the flag keeps its value here.
    if (type.Kind() == ValueKind::Record) return CopyFields(*type.Object(), from, to, copies);
    const bool wasInPlace = std::exchange(copies.IsInPlace, false);
    CopyInside(type, from, to, copies);
    copies.IsInPlace = wasInPlace;
}

void CopyInside(const ValueType& type, const void* from, void* to, Copies& copies) {
    void* source = const_cast<void*>(from);
    switch (type.Kind()) {
        case ValueKind::Optional:
            if (void* inside = type.Inside(source)) CopyValue(*type.Element(), inside, type.Emplace(to), copies);
            else type.Reset(to);
            return;
        case ValueKind::List: {
            const std::size_t count = type.Size(from);
            // Grown to full size before the first element is filled, because an OutsideReference
            // keeps the address of its element and later growth could move it. Lists of fixed size
            // have their elements already.
            if (!type.HasFixedSize()) {
                type.Clear(to);
                for (std::size_t i = 0; i < count; ++i) type.Add(to);
            }
            for (std::size_t i = 0; i < count; ++i) CopyValue(*type.Element(), type.At(source, i), type.At(to, i), copies);
            return;
        }
        case ValueKind::Map:
            type.Clear(to);
            // The first pass adds just the keys; the second calls AddKey with the same keys to get
            // at the elements.
            type.ForEach(from, [&](const void* key, void*) { type.AddKey(to, key); });
            // Only now, since a growing map moves its elements.
            type.ForEach(from, [&](const void* key, void* element) { CopyValue(*type.Element(), element, type.AddKey(to, key), copies); });
            return;
        case ValueKind::Shared: {
            void* target = type.SharedTarget(from);
            // An empty pointer, or below a type that can't be created, falls back to plain
            // assignment instead of a copy.
            if (!target) return type.Assign(to, from);
            if (const auto shared = type.GetShared(from)) {
                // The actual type and not the declared one, so that a derived record keeps its own
                // fields. The cast to void* gives the start of the whole object, which this type's
                // fields are addressed from.
                const Type& actual = *type.SharedTargetType(from);
                auto copy = actual.CreateShared();
                if (!copy) return type.Assign(to, from);
                CopyFields(actual, target, dynamic_cast<void*>(copy.get()), copies);
                type.SetShared(to, std::move(copy));
            } else CopyFields(*type.Object(), target, type.EmplaceShared(to), copies);
            return;
        }
        case ValueKind::Ref: {
            // A target that has no twin lies outside the copy, and the reference goes on pointing
            // to it.
            const auto copy = copies.Things.find(type.GetReferable(from));
            if (copy == copies.Things.end()) type.Assign(to, from);
            else type.SetReferable(to, copy->second);
            const auto outside = copies.Outside.find(from);
            if (outside == copies.Outside.end()) return;
            // Starts as a duplicate of the prototype's entry and is then turned to the copy: the
            // field to set, the twin of the object that refers, and the place that holds the
            // field. Things.at demands that this object has been copied.
            OutsideReference& found = copies.Found->emplace_back(*outside->second);
            found.Value = to;
            found.From = static_cast<Object*>(copies.Things.at(found.From));
            found.Owner = copies.Owner;
            found.Field = copies.Field;
            return;
        }
        default: type.Assign(to, from);
    }
}

void CopyFields(const Type& type, const void* from, void* to, Copies& copies) {
    // Kept and put back, so that a nested record doesn't leave its own Owner and Field to the
    // record around it.
    const auto outer = std::pair(copies.Owner, copies.Field);
    for (const Field* field : type.Fields()) {
        if (copies.IsInPlace) {
            copies.Owner = to;
            copies.Field = field;
        }
        CopyValue(*field->Value, field->AddressIn(from), field->Address(to), copies);
    }
    std::tie(copies.Owner, copies.Field) = outer;
}

// Objects and components first, so that references find their copies.
Object* CopyStructure(const Object& original, Object* parent, Copies& copies) {
    Object* copy = Lifecycle::NewDormantObject(original.Name(), parent);
    copies.Things.emplace(&original, copy);
    copy->SetTag(original.Tag());
    copy->SetLayer(original.Layer());
    copy->SetHidden(original.IsHidden());
    copy->SetActive(original.IsActive());
    copy->SetLocalPosition(original.LocalPosition());
    copy->SetLocalRotation(original.LocalRotation());
    copy->SetLocalScale(original.LocalScale());
    for (Component* component : original.Components()) {
        // What is marked gets no twin, here and among the children below. References to it keep
        // their old target.
        if (component->IsMarked()) continue;
        copies.Things.emplace(component, Lifecycle::AddDormant(*copy, component->GetType()));
    }
    for (const auto& child : original.Children())
        if (!child->IsMarked()) CopyStructure(*child, copy, copies);
    return copy;
}

Object* CopyDormant(const Object& original, Object* parent, Copies copies = {}) {
    Object* copy = CopyStructure(original, parent, copies);
    original.Visit([&](Object& object) {
        for (Component* component : object.Components()) {
            // CopyStructure may have left a component out; there is nothing to fill then.
            const auto twin = copies.Things.find(component);
            if (twin != copies.Things.end())
                CopyFields(component->GetType(), dynamic_cast<void*>(component), dynamic_cast<void*>(twin->second), copies);
        }
        return true;
    });
    return copy;
}

Ref<Object> Place(Object* copy, const Ref<Object>& parent) {
    // Must come before Awaken, so that the first callbacks find the copy in its scene already.
    if (!parent) Scene::MoveObject(*copy, Scene::Active());
    Lifecycle::Awaken(std::span(&copy, 1));
    return copy;
}

}

Template::~Template() { ReleasePrototype(); }

void Template::ReleasePrototype() const {
    // The pointer is cleared first, so a second call does nothing. A later call of Prototype would
    // build it anew.
    if (Object* prototype = std::exchange(_prototype, nullptr)) Lifecycle::DestroyNow(*prototype);
}

const Object& Template::Prototype() const {
    // Set while the file is being built. If the building comes back to this template, directly or
    // through another one, it ends here instead of going round for ever.
    if (_isReading) throw ArgumentError("the template \"" + Key() + "\" contains itself");
    if (!_prototype) {
        _isReading = true;
        ContentReader reader(_file);
        reader.SetFamilies(&_families);
        reader.AddObject(Name(), _root);
        while (reader.BuildNext()) {}
        _outside = reader.ResolveOwnReferences();
        // One flag for each reference. Copies of the entry carry the same pointer, so all
        // instances of the template share it.
        for (OutsideReference& reference : _outside)
            if (!reference.WasSought) reference.WasSought = std::make_shared<bool>(false);
        reader.ReportMistakes();
        // One object was added to the reader, so the first root is the whole template.
        _prototype = reader.TakeRoots().front();
        _isReading = false;
    }
    return *_prototype;
}

Object* Template::BuildDormant(Object* parent, std::vector<OutsideReference>& outside) const {
    // Has to come before _outside is read, since the first call fills that list too.
    const Object& prototype = Prototype();
    Copies copies;
    copies.Found = &outside;
    // The key is the address of the field in the prototype, which CopyInside meets again as its
    // source. The values point into _outside, so that list must not change while the copy is made.
    for (const OutsideReference& reference : _outside) copies.Outside.emplace(reference.Value, &reference);
    return CopyDormant(prototype, parent, std::move(copies));
}

// In a running game: what the copy wants from the scene is there already.
static Object* BuildInScene(const Template& original, Object* parent) {
    std::vector<OutsideReference> outside;
    Object* const copy = original.BuildDormant(parent, outside);
    // Spares templates without outside references the gathering of roots and the index of the
    // whole scene.
    if (outside.empty()) return copy;
    std::vector<Object*> roots;
    for (const auto& root : Scene::Active().Roots()) roots.push_back(root.Get());
    const ObjectIndex index(roots);
    for (const OutsideReference& reference : outside) {
        // A match nearby goes first; the index of the scene is asked only without one. An empty
        // text means success. A failure is reported and the copy is still returned, with that
        // reference unresolved.
        Referable* const nearby = reference.FindNearby(roots);
        const std::string problem = nearby ? reference.Set(nearby) : reference.Resolve(index);
        if (!problem.empty()) Errors::Report(FormatError(problem), "content");
    }
    return copy;
}

Ref<Object> Instantiate(const Asset<Template>& original, Ref<Object> parent, bool keepsWorldPlacement) {
    // Without a parent the stored placement counts in the world, and the parent is added
    // afterwards. Built below the parent at once, the same numbers would be local to it.
    Object* copy = BuildInScene(*original, keepsWorldPlacement ? nullptr : parent.Get());
    if (keepsWorldPlacement && parent) copy->SetParent(parent);
    return Place(copy, parent);
}

Ref<Object> Instantiate(const Asset<Template>& original, Vector3 position, Ref<Object> parent) {
    Object* copy = BuildInScene(*original, parent.Get());
    // Set before Place awakens the copy, so that OnCreated sees the final position. Rotation and
    // scale stay as stored.
    copy->SetPosition(position);
    return Place(copy, parent);
}

Ref<Object> Instantiate(const Asset<Template>& original, Vector3 position, const Quaternion& rotation, Ref<Object> parent) {
    Object* copy = BuildInScene(*original, parent.Get());
    copy->SetPositionAndRotation(position, rotation);
    return Place(copy, parent);
}

// No outside list is passed, so references that leave the original keep their targets.
Ref<Object> Instantiate(const Object& original, Ref<Object> parent) { return Place(CopyDormant(original, parent.Get()), parent); }

std::shared_ptr<SharedObject> DeepCopy(const SharedObject& original) {
    const Type& type = Type::Of(original);
    auto copy = type.CreateShared();
    if (!copy) throw InvalidOperationError(type.FullName() + " can't be copied");
    Copies copies;
    // Things is empty here: references to objects and components keep their targets, while nested
    // shared records are copied.
    CopyFields(type, dynamic_cast<const void*>(&original), dynamic_cast<void*>(copy.get()), copies);
    return copy;
}

// --- visiting ---

using RecordVisitor = std::function<void(const SharedObject&)>;

static void VisitFields(const Type& type, const void* object, const RecordVisitor& visit);

static void VisitValue(const ValueType& type, void* value, const RecordVisitor& visit) {
    switch (type.Kind()) {
        case ValueKind::Record: return VisitFields(*type.Object(), value, visit);
        case ValueKind::Optional:
            if (void* inside = type.Inside(value)) VisitValue(*type.Element(), inside, visit);
            return;
        case ValueKind::List:
        // Map keys are passed over. References end the walk in the default case, so it doesn't
        // wander from one object to the next.
        case ValueKind::Map: return type.ForEach(value, [&](const void*, void* element) { VisitValue(*type.Element(), element, visit); });
        case ValueKind::Shared: {
            const void* target = type.SharedTarget(value);
            if (!target) return;
            const auto shared = type.GetShared(value);
            // A record is visited before those inside it. A plain shared struct isn't reported,
            // but its fields are still searched.
            if (shared) visit(*shared);
            return VisitFields(shared ? *type.SharedTargetType(value) : *type.Object(), target, visit);
        }
        default: return;
    }
}

static void VisitFields(const Type& type, const void* object, const RecordVisitor& visit) {
    for (const Field* field : type.Fields()) VisitValue(*field->Value, const_cast<void*>(field->AddressIn(object)), visit);
}

void VisitRecords(const Object& root, const RecordVisitor& visit) {
    root.Visit([&](Object& object) {
        for (const Component* component : object.Components())
            VisitFields(component->GetType(), dynamic_cast<const void*>(component), visit);
        return true;
    });
}

void VisitRecords(const SharedObject& root, const RecordVisitor& visit) {
    // The root itself isn't passed to the visitor, just the records in its fields.
    VisitFields(Type::Of(root), dynamic_cast<const void*>(&root), visit);
}

}
