#pragma once
#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace Engine {

class AssetObject;
class EnumType;
class Referable;
class SharedObject;
class Type;

enum class ValueKind {
    Bool,
    Int32,  // every integer of up to 32 bits
    Int64,  // every wider one
    Float,
    Double,
    Text,
    Enum,
    Formatted,  // small values with a text form: vectors, colours, date-times, GUIDs
    Record,     // a reflected plain struct, held in place
    Optional,   // one value or none
    List,       // std::vector, or std::array with a fixed size
    Map,        // OrderedMap, std::map
    Shared,     // Shared<T>; the object's own type may be derived from T
    Ref,        // a scene object or component
    Asset,
};

// How to handle a value whose C++ type is known only at run time. Content files, JSON, copies of templates and the run-time
// inspector all work through this, so that a class lists its fields just once. `value` always points at the C++ value.
// An operation that doesn't fit the kind raises InvalidOperationError.
class ValueType {
public:
    virtual ~ValueType() = default;

    ValueKind Kind() const { return _kind; }
    // As people read it: "int", "list of Item".
    virtual std::string Name() const = 0;
    virtual const std::type_info& CppType() const = 0;

    virtual std::shared_ptr<void> New() const = 0;
    virtual void Assign(void* value, const void* from) const = 0;
    virtual bool Equal(const void* a, const void* b) const;

    // Bool, integers, enums. Writing one that doesn't fit raises OutOfRangeError.
    virtual long long Integer(const void* value) const;
    virtual void SetInteger(void* value, long long number) const;
    // Integers and floats.
    virtual double Number(const void* value) const;
    virtual void SetNumber(void* value, double number) const;
    // Text and Formatted; enums by name. SetText raises FormatError for what it can't read.
    virtual std::string Text(const void* value) const;
    virtual void SetText(void* value, std::string_view text) const;

    // Formatted values that are a few floats in a row name them here: "x", "y".
    virtual std::span<const char* const> Components() const { return {}; }

    // Formatted values that JSON wraps into an object name its one member here.
    virtual const char* JsonMember() const { return nullptr; }

    virtual const EnumType* Enum() const { return nullptr; }
    // The reflected type of a record, of what a Shared, Ref or Asset holds. None for interfaces and assets without one.
    virtual const Type* Object() const { return nullptr; }
    // What an optional, list or map holds; the key type of a map.
    virtual const ValueType* Element() const { return nullptr; }
    virtual const ValueType* Key() const { return nullptr; }

    // Optional: the value inside, or none. Emplace makes a default one.
    virtual void* Inside(void* value) const;
    virtual void* Emplace(void* value) const;
    virtual void Reset(void* value) const;

    // Lists and maps. Add gives the place of the new element; a map's Add finds or adds the key.
    virtual bool HasFixedSize() const { return false; }
    virtual std::size_t Size(const void* value) const;
    virtual void Clear(void* value) const;
    virtual void* At(void* value, std::size_t index) const;
    virtual void* Add(void* value) const;
    virtual void* AddKey(void* value, const void* key) const;
    virtual void ForEach(const void* value, const std::function<void(const void* key, void* element)>& visit) const;

    // Shared: none, or the object as its most derived address. SetShared answers false for an object of a wrong type.
    virtual void* SharedTarget(const void* value) const;
    virtual const Type* SharedTargetType(const void* value) const;  // the object's own type
    virtual bool SetShared(void* value, std::shared_ptr<SharedObject> object) const;
    virtual std::shared_ptr<SharedObject> GetShared(const void* value) const;
    // For plain records, which have no type names in files: makes a default one in place.
    virtual void* EmplaceShared(void* value) const;

    // Ref. SetReferable looks for the wanted type on the object too; false when the thing is of a wrong type.
    virtual Referable* GetReferable(const void* value) const;
    virtual bool SetReferable(void* value, Referable* thing) const;

    // Asset.
    virtual std::shared_ptr<const AssetObject> GetAsset(const void* value) const;
    virtual bool SetAsset(void* value, std::shared_ptr<const AssetObject> asset) const;
    // The C++ type of the asset, by which loaders are found.
    virtual const std::type_info* AssetType() const { return nullptr; }

protected:
    explicit ValueType(ValueKind kind) : _kind(kind) {}
    [[noreturn]] void WrongKind(const char* operation) const;

private:
    ValueKind _kind;
};

// The description of a C++ type. Include Reflect.h to use it.
template <class T>
const ValueType& ValueTypeOf();

}
