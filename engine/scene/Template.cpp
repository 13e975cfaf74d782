#include "engine/scene/Template.h"

#include "engine/object/Lifecycle.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/scene/ContentReader.h"

#include <array>
#include <unordered_map>

REFLECT(Engine::SharedObject)
END
REFLECT(Engine::AssetObject, Engine::SharedObject)
END
REFLECT(Engine::Template, Engine::AssetObject)
END

namespace Engine {

namespace {

using Copies = std::unordered_map<const Referable*, Referable*>;

void CopyFields(const Type& type, const void* from, void* to, const Copies& copies);

void CopyValue(const ValueType& type, const void* from, void* to, const Copies& copies) {
    void* source = const_cast<void*>(from);
    switch (type.Kind()) {
        case ValueKind::Record: return CopyFields(*type.Object(), from, to, copies);
        case ValueKind::Optional:
            if (void* inside = type.Inside(source)) CopyValue(*type.Element(), inside, type.Emplace(to), copies);
            else type.Reset(to);
            return;
        case ValueKind::List: {
            const std::size_t count = type.Size(from);
            if (!type.HasFixedSize()) {
                type.Clear(to);
                for (std::size_t i = 0; i < count; ++i) type.Add(to);
            }
            for (std::size_t i = 0; i < count; ++i) CopyValue(*type.Element(), type.At(source, i), type.At(to, i), copies);
            return;
        }
        case ValueKind::Map:
            type.Clear(to);
            type.ForEach(from, [&](const void* key, void* element) { CopyValue(*type.Element(), element, type.AddKey(to, key), copies); });
            return;
        case ValueKind::Shared: {
            void* target = type.SharedTarget(from);
            if (!target) return type.Assign(to, from);
            if (const auto shared = type.GetShared(from)) {
                const Type& actual = *type.SharedTargetType(from);
                auto copy = actual.CreateShared();
                if (!copy) return type.Assign(to, from);
                CopyFields(actual, target, dynamic_cast<void*>(copy.get()), copies);
                type.SetShared(to, std::move(copy));
            } else CopyFields(*type.Object(), target, type.EmplaceShared(to), copies);
            return;
        }
        case ValueKind::Ref: {
            const auto copy = copies.find(type.GetReferable(from));
            if (copy == copies.end()) type.Assign(to, from);
            else type.SetReferable(to, copy->second);
            return;
        }
        default: type.Assign(to, from);
    }
}

void CopyFields(const Type& type, const void* from, void* to, const Copies& copies) {
    for (const Field* field : type.Fields())
        if (field->IsStored) CopyValue(*field->Value, field->AddressIn(from), field->Address(to), copies);
}

// Objects and components first, so that references find their copies.
Object* CopyStructure(const Object& original, Object* parent, Copies& copies) {
    Object* copy = Lifecycle::NewDormantObject(original.Name(), parent);
    copies.emplace(&original, copy);
    copy->SetTag(original.Tag());
    copy->SetLayer(original.Layer());
    copy->SetHidden(original.IsHidden());
    copy->SetActive(original.IsActive());
    copy->SetLocalPosition(original.LocalPosition());
    copy->SetLocalRotation(original.LocalRotation());
    copy->SetLocalScale(original.LocalScale());
    for (Component* component : original.Components()) {
        if (component->IsMarked()) continue;
        copies.emplace(component, Lifecycle::AddDormant(*copy, component->GetType()));
    }
    for (const auto& child : original.Children())
        if (!child->IsMarked()) CopyStructure(*child, copy, copies);
    return copy;
}

Object* CopyDormant(const Object& original, Object* parent) {
    Copies copies;
    Object* copy = CopyStructure(original, parent, copies);
    original.Visit([&](Object& object) {
        for (Component* component : object.Components()) {
            const auto twin = copies.find(component);
            if (twin != copies.end())
                CopyFields(component->GetType(), dynamic_cast<void*>(component), dynamic_cast<void*>(twin->second), copies);
        }
        return true;
    });
    return copy;
}

Ref<Object> Place(Object* copy, const Ref<Object>& parent) {
    if (!parent) Scene::MoveObject(*copy, Scene::Active());
    Lifecycle::Awaken(std::span(&copy, 1));
    return copy;
}

}

Template::~Template() { ReleasePrototype(); }

void Template::ReleasePrototype() const {
    if (Object* prototype = std::exchange(_prototype, nullptr)) Lifecycle::DestroyNow(*prototype);
}

const Object& Template::Prototype() const {
    if (_isReading) throw ArgumentError("the template \"" + Key() + "\" contains itself");
    if (!_prototype) {
        _isReading = true;
        ContentReader reader(_file);
        reader.SetFamilies(&_families);
        reader.AddObject(Name(), _root);
        while (reader.BuildNext()) {}
        reader.ResolveReferences();
        reader.ReportMistakes();
        _prototype = reader.TakeRoots().front();
        _isReading = false;
    }
    return *_prototype;
}

Object* Template::BuildDormant(Object* parent) const { return CopyDormant(Prototype(), parent); }

Ref<Object> Instantiate(const Asset<Template>& original, Ref<Object> parent, bool keepsWorldPlacement) {
    Object* copy = original->BuildDormant(keepsWorldPlacement ? nullptr : parent.Get());
    if (keepsWorldPlacement && parent) copy->SetParent(parent);
    return Place(copy, parent);
}

Ref<Object> Instantiate(const Asset<Template>& original, Vector3 position, Ref<Object> parent) {
    Object* copy = original->BuildDormant(parent.Get());
    copy->SetPosition(position);
    return Place(copy, parent);
}

Ref<Object> Instantiate(const Asset<Template>& original, Vector3 position, const Quaternion& rotation, Ref<Object> parent) {
    Object* copy = original->BuildDormant(parent.Get());
    copy->SetPositionAndRotation(position, rotation);
    return Place(copy, parent);
}

Ref<Object> Instantiate(const Object& original, Ref<Object> parent) { return Place(CopyDormant(original, parent.Get()), parent); }

std::shared_ptr<SharedObject> DeepCopy(const SharedObject& original) {
    const Type& type = Type::Of(original);
    auto copy = type.CreateShared();
    if (!copy) throw InvalidOperationError(type.FullName() + " can't be copied");
    CopyFields(type, dynamic_cast<const void*>(&original), dynamic_cast<void*>(copy.get()), {});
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
        case ValueKind::Map: return type.ForEach(value, [&](const void*, void* element) { VisitValue(*type.Element(), element, visit); });
        case ValueKind::Shared: {
            const void* target = type.SharedTarget(value);
            if (!target) return;
            const auto shared = type.GetShared(value);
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
    VisitFields(Type::Of(root), dynamic_cast<const void*>(&root), visit);
}

}
