#pragma once
#include "engine/object/Event.h"

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

namespace Engine {

class Component;
class ValueType;
class Type;

// One stored field of a reflected class.
struct Field {
    std::string Name;
    const ValueType* Value;
    void* (*Address)(void* object);
    bool IsPublic = false;

    const void* AddressIn(const void* object) const { return Address(const_cast<void*>(object)); }
};

// A value that is read, and perhaps written, through methods. Texts and tools ask for it by name.
struct Property {
    std::string Name;
    const ValueType* Value;
    // Copies the value into `result`, which is an object of the value's type.
    void (*Get)(const void* object, void* result);
    void (*Set)(void* object, const void* value);  // none for a read-only one
};

// A method that scene files, animation events and tools call by name, with no argument or one.
struct Operation {
    std::string Name;
    const ValueType* Argument;  // none without argument
    void (*Call)(void* object, const void* argument);
};

// What the registry knows of one class. Found by name, by C++ type, or of a live object.
class Type {
public:
    // "Core.Signals.OnNewDay"
    const std::string& FullName() const { return _fullName; }
    // "OnNewDay"
    const std::string& ShortName() const { return _shortName; }
    const Type* Base() const { return _base; }
    bool Is(const Type& other) const;
    bool IsComponent() const { return _addComponent != nullptr; }

    // This class's own members, in the order of declaration.
    const std::vector<Field>& OwnFields() const { return _fields; }
    const std::vector<Property>& OwnProperties() const { return _properties; }
    const std::vector<Operation>& OwnOperations() const { return _operations; }
    // Base first.
    const std::vector<const Field*>& Fields() const { return _allFields; }
    const Field* FindField(std::string_view name) const;
    const Property* FindProperty(std::string_view name) const;
    const Operation* FindOperation(std::string_view name) const;

    // What a class does once its fields were read from a file, a save or another player: checking outside values.
    void AfterReading(void* object) const;

    // A new object with its constructor's values; none for abstract classes and components.
    std::shared_ptr<SharedObject> CreateShared() const { return _createShared ? _createShared() : nullptr; }
    // A member-wise copy of the most derived class: lists are copied, shared objects and assets inside stay shared.
    std::shared_ptr<SharedObject> CloneShared(const SharedObject& original) const;
    Component* NewComponent() const { return _addComponent(); }

    // Components only: lower numbers are called first (see Component.h).
    int Order() const { return _order; }
    bool HasFixed() const { return _hasFixed; }
    bool HasFrame() const { return _hasFrame; }
    bool HasLate() const { return _hasLate; }
    bool HasTrigger() const { return _hasTrigger; }
    std::type_index CppType() const { return _cppType; }

    static const Type* Find(std::string_view fullName);
    // By full name, or by the short one as long as it means one `base` only: "Door" finds "World.Door".
    static const Type* FindNamed(std::string_view name, const Type& base);
    // By the end of the full name, whatever the case: "newday" finds "Core.Signals.OnNewDay". In order of full names.
    static std::vector<const Type*> FindByEnding(std::string_view ending);
    static const Type* Find(std::type_index cppType);
    template <class T>
    static const Type& Of() {
        return Required(typeid(T));
    }
    template <class T>
    static const Type& Of(const T& object) {
        return Required(typeid(object));
    }
    // All registered types that are a `base`, in order of full names.
    static std::vector<const Type*> DerivedFrom(const Type& base);
    static const std::vector<const Type*>& All();

private:
    template <class T>
    friend class TypeBuilder;
    template <class T>
    friend struct TypeAccess;
    friend class TypeRegistration;
    friend class TypeRegistryBuilder;

    void SetBase(const Type* base) { _base = base; }
    void GatherFields();
    static const Type& Required(std::type_index cppType);

    std::string _fullName, _shortName;
    const Type* _base = nullptr;
    std::type_index _cppType = typeid(void);
    std::vector<Field> _fields;
    std::vector<Property> _properties;
    std::vector<Operation> _operations;
    std::vector<const Field*> _allFields;
    std::shared_ptr<SharedObject> (*_createShared)() = nullptr;
    std::shared_ptr<SharedObject> (*_cloneShared)(const SharedObject&) = nullptr;
    Component* (*_addComponent)() = nullptr;
    void (*_afterReading)(void* object) = nullptr;
    int _order = 0;
    bool _hasFixed = false, _hasFrame = false, _hasLate = false, _hasTrigger = false;
};

}
