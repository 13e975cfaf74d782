/*
 * Turns C++ classes, enumerations and values into run-time descriptions, so that code holding
 * nothing but a void pointer can read, write, copy, compare and walk them. MakeValueType picks a
 * descriptor class from the shape of a C++ type, and ValueTypeOf keeps one instance of it per
 * type; containers lead on to the descriptors of their elements and records to their Type. REFLECT
 * leaves a static TypeRegistration holding a pointer to TypeAccess::Build, which fills a Type
 * first with what the compiler can tell about the class and then, through DescribeType and a
 * TypeBuilder, with the lines written between REFLECT and END. Pointers are cast without a check,
 * so a value must go to the descriptor of exactly its own type.
 */
#pragma once
// Only for .cpp files: lists a class, or an enumeration, for everything that works by name - scene files, saves, designer
// events, tools. It stands outside all namespaces:
//
//     REFLECT(Core::Bootstrap, Engine::Component)      // the base comes first among the class's bases; records have none
//         FIELD(_cursorTexture)                        // in files under this name; defaults are left out there
//         PROPERTY(Tier)                               // Tier(), and SetTier(value) with WRITABLE_PROPERTY
//         OPERATION(Close)                             // scene files and animation events may call it
//         ORDER(-100)                                  // called before components of order 0
//         AFTER_READING(ClampValues)                   // called once the fields were read from outside
//     END
//
//     REFLECT_ENUM(Character::Gender, Male, Female, Both)
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/DesignerEvent.h"
#include "engine/object/DateTime.h"
#include "engine/object/DesignerEvent.h"
#include "engine/object/Enum.h"
#include "engine/object/Guid.h"
#include "engine/object/OrderedMap.h"
#include "engine/object/TextForm.h"
#include "engine/object/Type.h"
#include "engine/object/ValueType.h"

#include <array>
#include <limits>
#include <map>
#include <type_traits>

namespace Engine {

// Met when both directions exist and convert as stated. MakeValueType asks this before anything
// else, so a TextForm specialization must be visible before the type is first described; the
// answer may not change later in the same .cpp file.
template <class T>
concept HasTextForm = requires(const T& value, std::string_view text) {
    { TextForm<T>::ToText(value) } -> std::convertible_to<std::string>;
    { TextForm<T>::FromText(text) } -> std::convertible_to<T>;
};

// These declarations satisfy HasTextForm for the types below, which would otherwise fall through
// to RecordValue and be looked up as reflected classes.
template <> struct TextForm<Vector2> {
    static std::string ToText(const Vector2&);
    static Vector2 FromText(std::string_view);
};
template <> struct TextForm<Vector3> {
    static std::string ToText(const Vector3&);
    static Vector3 FromText(std::string_view);
};
template <> struct TextForm<Quaternion> {
    static std::string ToText(const Quaternion&);
    static Quaternion FromText(std::string_view);
};
template <> struct TextForm<Color> {
    static std::string ToText(const Color&);
    static Color FromText(std::string_view);
};
template <> struct TextForm<DateTime> {
    static std::string ToText(const DateTime&);
    static DateTime FromText(std::string_view);
};
template <> struct TextForm<TimeSpan> {
    static std::string ToText(const TimeSpan&);
    static TimeSpan FromText(std::string_view);
};
template <> struct TextForm<Guid> {
    static std::string ToText(const Guid&);
    static Guid FromText(std::string_view);
};
template <> struct TextForm<Rect> {
    static std::string ToText(const Rect&);
    static Rect FromText(std::string_view);
};

// REFLECT defines one of these at namespace scope, so the constructor runs during static
// initialization. The order between .cpp files is not fixed: a derived class may register before
// its base, which is why the base comes as a type_index and the description as a function to call,
// not as a finished Type.
class TypeRegistration {
public:
    using Build = void (*)(Type&);
    // For a class without a base, `base` is the index of void.
    TypeRegistration(const char* cppName, std::type_index type, std::type_index base, Build build);
    static void Finish(Type& type, const char* cppName, std::type_index cppType);
};

namespace Detail {

// Containers claim to be comparable whatever they hold, so their elements are asked.
template <class T>
inline constexpr bool IsComparable = requires(const T& x) {
    { x == x } -> std::convertible_to<bool>;
};
// std::vector declares == for whatever it holds and fails only when the body is compiled. The
// question is passed down: for a vector of optionals of a record without ==, vector asks optional,
// optional asks the record, and the answer is false.
template <class T, class A>
inline constexpr bool IsComparable<std::vector<T, A>> = IsComparable<T>;
template <class T, std::size_t N>
inline constexpr bool IsComparable<std::array<T, N>> = IsComparable<T>;
template <class T>
inline constexpr bool IsComparable<std::optional<T>> = IsComparable<T>;
template <class K, class V, class H>
inline constexpr bool IsComparable<OrderedMap<K, V, H>> = IsComparable<V>;
// Only the mapped type is asked, yet comparing two std::maps compares their keys as well, so a key
// type needs an == of its own.
template <class K, class V, class L, class A>
inline constexpr bool IsComparable<std::map<K, V, L, A>> = IsComparable<V>;

// The part that is the same for each kind of value: creating, copying and comparing a T behind a
// void pointer. It holds no T itself; the value is passed in with each call.
template <class T>
class SimpleValue : public ValueType {
public:
    using ValueType::ValueType;
    const std::type_info& CppType() const override { return typeid(T); }
    // Not make_shared, which costs the compiler a dozen functions for every type.
    std::shared_ptr<void> New() const override { return {static_cast<void*>(new T()), &Delete}; }
    void Assign(void* value, const void* from) const override { As(value) = As(from); }
    // The test must be `if constexpr`, because As(a) == As(b) would not compile for a T without
    // ==. For floats this is the plain ==, so a NaN differs even from itself.
    bool Equal(const void* a, const void* b) const override {
        if constexpr (IsComparable<T>) return As(a) == As(b);
        else return ValueType::Equal(a, b);
    }

protected:
    // An unchecked cast: the pointer must have been made from a T*. A pointer to a derived object,
    // or to a base at another address, would be misread.
    static T& As(void* value) { return *static_cast<T*>(value); }
    static const T& As(const void* value) { return *static_cast<const T*>(value); }

private:
    // New hands this to the shared_ptr as its deleter. A shared_ptr<void> knows no destructor, so
    // this function carries the knowledge of T.
    static void Delete(void* value) { delete static_cast<T*>(value); }
};

void CheckRange(long long number, long long lowest, long long highest);
std::string ListName(const char* kind, const ValueType& element);

// Serves bool and the integers of all sizes. The kind tells only the width class: one, two and
// four bytes, signed or not, count as Int32. A std::uint32_t may therefore hold 4000000000 under
// that kind, so read it through Integer, which returns a long long, and not by casting the pointer
// to int.
template <class T>
class IntegerValue final : public SimpleValue<T> {
public:
    IntegerValue() : SimpleValue<T>(std::is_same_v<T, bool> ? ValueKind::Bool : sizeof(T) > 4 ? ValueKind::Int64 : ValueKind::Int32) {}
    std::string Name() const override { return std::is_same_v<T, bool> ? "bool" : sizeof(T) > 4 ? "long" : "int"; }
    // An unsigned 64-bit number beyond the range of long long comes out negative:
    // 18446744073709551615 reads as -1. SetInteger turns -1 back into the same number, so the
    // round trip loses nothing.
    long long Integer(const void* value) const override { return static_cast<long long>(this->As(value)); }
    // The check comes before the cast, which would silently drop the upper bits: 300 for a
    // std::uint8_t is checked against 0 to 255, and 2 for a bool against 0 to 1. Eight-byte types
    // skip it, since their limits either equal those of long long or, when unsigned, don't fit
    // into one.
    void SetInteger(void* value, long long number) const override {
        if constexpr (sizeof(T) < 8)
            CheckRange(
                number, static_cast<long long>(std::numeric_limits<T>::lowest()), static_cast<long long>(std::numeric_limits<T>::max()));
        this->As(value) = static_cast<T>(number);
    }
    double Number(const void* value) const override { return static_cast<double>(this->As(value)); }
    // Cuts off the fraction towards zero, 2.9 to 2 and -2.9 to -2, before the range check. The
    // number must fit into a long long, since converting a larger one or a NaN is undefined.
    void SetNumber(void* value, double number) const override { SetInteger(value, static_cast<long long>(number)); }
};

template <class T>
class FloatValue final : public SimpleValue<T> {
public:
    FloatValue() : SimpleValue<T>(sizeof(T) == 4 ? ValueKind::Float : ValueKind::Double) {}
    std::string Name() const override { return sizeof(T) == 4 ? "float" : "double"; }
    double Number(const void* value) const override { return static_cast<double>(this->As(value)); }
    // Rounds to the precision of T: 0.1 stored in a float reads back through Number as about
    // 0.100000001.
    void SetNumber(void* value, double number) const override { this->As(value) = static_cast<T>(number); }
};

class TextValue final : public SimpleValue<std::string> {
public:
    TextValue() : SimpleValue(ValueKind::Text) {}
    std::string Name() const override { return "text"; }
    std::string Text(const void* value) const override { return As(value); }
    void SetText(void* value, std::string_view text) const override { As(value) = text; }
};

// An enumeration can be read and written as a number or as a name. The names come from EnumTypeOf,
// which REFLECT_ENUM specializes.
template <class T>
class EnumValue final : public SimpleValue<T> {
public:
    EnumValue() : SimpleValue<T>(ValueKind::Enum) {}
    std::string Name() const override { return Enum()->FullName(); }
    const EnumType* Enum() const override { return &EnumTypeOf<T>(); }
    long long Integer(const void* value) const override { return static_cast<long long>(this->As(value)); }
    // Checks the range of the underlying type, not membership: with int beneath and members 0 to
    // 2, the number 7 is accepted. Whoever wants only named members must test for that.
    void SetInteger(void* value, long long number) const override {
        using Underlying = std::underlying_type_t<T>;
        if constexpr (sizeof(T) < 8)
            CheckRange(number, static_cast<long long>(std::numeric_limits<Underlying>::lowest()),
                static_cast<long long>(std::numeric_limits<Underlying>::max()));
        this->As(value) = static_cast<T>(number);
    }
    std::string Text(const void* value) const override { return EnumName(this->As(value)); }
    // An unknown name raises FormatError before anything is written, so the old value stays. A
    // known one goes through SetInteger like any number.
    void SetText(void* value, std::string_view text) const override {
        const auto parsed = EnumTypeOf<T>().Parse(text);
        if (!parsed) throw FormatError("\"" + std::string(text) + "\" is no " + EnumTypeOf<T>().FullName());
        SetInteger(value, *parsed);
    }
};

template <class T>
class FormattedValue final : public SimpleValue<T> {
public:
    FormattedValue() : SimpleValue<T>(ValueKind::Formatted) {}
    std::string Name() const override { return "text form"; }
    std::string Text(const void* value) const override { return TextForm<T>::ToText(this->As(value)); }
    // FromText finishes before the assignment, so if it throws, the old value is kept.
    void SetText(void* value, std::string_view text) const override { this->As(value) = TextForm<T>::FromText(text); }
    // A text form may declare a JsonMember of its own; the requires-expression finds it, and a
    // form without one, like those declared above, gives null.
    const char* JsonMember() const override {
        if constexpr (requires { TextForm<T>::JsonMember; }) return TextForm<T>::JsonMember;
        else return nullptr;
    }
    // These are nothing but floats in a row.
    std::span<const char* const> Components() const override {
        // Static, because the returned span points into these tables after the call. The names
        // must stand in the order of the floats in memory: the second name of a Color, "g",
        // belongs to its second float. Types outside the three branches, Quaternion among them,
        // get an empty span.
        static constexpr const char* Axes[] = {"x", "y", "z", "w"};
        static constexpr const char* Channels[] = {"r", "g", "b", "a"};
        if constexpr (std::is_same_v<T, Vector2>) return std::span(Axes, 2);
        else if constexpr (std::is_same_v<T, Vector3>) return std::span(Axes, 3);
        else if constexpr (std::is_same_v<T, Color>) return Channels;
        else return {};
    }
};

// A value with fields of its own, described by the Type that REFLECT fills. The Type is looked up
// when asked for, not in the constructor.
template <class T>
class RecordValue final : public SimpleValue<T> {
public:
    RecordValue() : SimpleValue<T>(ValueKind::Record) {}
    std::string Name() const override { return Object()->FullName(); }
    const Type* Object() const override { return &Type::Of<T>(); }
};

template <class T>
class OptionalValue final : public SimpleValue<std::optional<T>> {
public:
    OptionalValue() : SimpleValue<std::optional<T>>(ValueKind::Optional) {}
    std::string Name() const override { return ListName("optional", *Element()); }
    const ValueType* Element() const override { return &ValueTypeOf<T>(); }
    // Null stands for an empty optional; otherwise the address of the value within, good until
    // Reset or the next Emplace.
    void* Inside(void* value) const override { return this->As(value) ? &*this->As(value) : nullptr; }
    // Makes a fresh default value even when there was one, so earlier contents are lost and a
    // pointer into them is stale.
    void* Emplace(void* value) const override { return &this->As(value).emplace(); }
    void Reset(void* value) const override { this->As(value).reset(); }
};

// A shared container or text: none, or the container itself.
template <class T>
class SharedContainerValue final : public SimpleValue<Shared<T>> {
public:
    // Reports itself as Optional, so code that handles std::optional through Inside, Emplace and
    // Reset works here unchanged.
    SharedContainerValue() : SimpleValue<Shared<T>>(ValueKind::Optional) {}
    std::string Name() const override { return ListName("optional", *Element()); }
    const ValueType* Element() const override { return &ValueTypeOf<T>(); }
    void* Inside(void* value) const override { return this->As(value).Get(); }
    // New returns a shared_ptr<void>; the second shared_ptr shares its ownership and only gives
    // the pointer its type, so the right deleter still runs. When `made` goes out of scope the
    // value keeps the container alive, and the returned address holds as long as it does. The
    // handle gets a new container and the old one is not emptied, so others sharing that one keep
    // their contents.
    void* Emplace(void* value) const override {
        const std::shared_ptr<void> made = Element()->New();
        this->As(value) = std::shared_ptr<T>(made, static_cast<T*>(made.get()));
        return made.get();
    }
    void Reset(void* value) const override { this->As(value) = nullptr; }
    // Compares contents, not handles: two separate lists of 1, 2 are equal. If either is none the
    // pointers decide, so none equals none and differs from an empty container.
    bool Equal(const void* a, const void* b) const override {
        const T *left = this->As(a).Get(), *right = this->As(b).Get();
        return left && right ? ValueTypeOf<T>().Equal(left, right) : left == right;
    }
};

template <class L>
class ListValue final : public SimpleValue<L> {
public:
    using T = typename L::value_type;
    static_assert(!std::is_same_v<L, std::vector<bool>>, "a list of bool has no addressable elements");
    // A container without emplace_back is taken for a std::array, whose size can't change.
    static constexpr bool IsArray = !requires(L& list) { list.emplace_back(); };

    ListValue() : SimpleValue<L>(ValueKind::List) {}
    std::string Name() const override { return ListName("list", *Element()); }
    const ValueType* Element() const override { return &ValueTypeOf<T>(); }
    bool HasFixedSize() const override { return IsArray; }
    std::size_t Size(const void* value) const override { return this->As(value).size(); }
    // An array keeps its length and gets default elements: a std::array of three ints becomes 0,
    // 0, 0. Fill it through At; Add would throw.
    void Clear(void* value) const override {
        if constexpr (IsArray) this->As(value) = L{};
        else this->As(value).clear();
    }
    // An index beyond the end raises std::out_of_range.
    void* At(void* value, std::size_t index) const override { return &this->As(value).at(index); }
    // Growing a vector may move its elements, so finish with the pointer from one Add before
    // calling the next; those from earlier Add and At calls may be stale.
    void* Add(void* value) const override {
        if constexpr (IsArray) throw InvalidOperationError("a list of fixed size can't grow");
        else return &this->As(value).emplace_back();
    }
    // The first argument of `visit` is the key, null for a list. The second may be written
    // through, hence the const_cast, so a visitor can alter a list that was passed as const. It
    // must not add or remove elements, as that would break the running loop.
    void ForEach(const void* value, const std::function<void(const void*, void*)>& visit) const override {
        for (auto& element : const_cast<L&>(this->As(value))) visit(nullptr, &element);
    }
};

// The constness of the key is stripped because the value_type of std::map is a pair with a const
// K, and a key must be created and filled before it can be added.
template <class M>
class MapValue final : public SimpleValue<M> {
public:
    using K = std::remove_const_t<typename M::value_type::first_type>;
    using V = typename M::value_type::second_type;

    MapValue() : SimpleValue<M>(ValueKind::Map) {}
    std::string Name() const override { return ListName("map", *Element()); }
    const ValueType* Key() const override { return &ValueTypeOf<K>(); }
    const ValueType* Element() const override { return &ValueTypeOf<V>(); }
    std::size_t Size(const void* value) const override { return this->As(value).size(); }
    void Clear(void* value) const override { this->As(value) = M(); }
    // `key` must point to a K, such as one made by Key()->New(), and is copied. With a std::map, a
    // key that is already there yields its existing element, so a repeated key overwrites and Size
    // doesn't grow.
    void* AddKey(void* value, const void* key) const override { return &this->As(value)[*static_cast<const K*>(key)]; }
    void ForEach(const void* value, const std::function<void(const void*, void*)>& visit) const override {
        for (auto& [key, element] : const_cast<M&>(this->As(value))) visit(&key, &element);
    }
};

// A handle to an object that several owners may share and whose class may derive from T. Target
// and type are therefore asked of the object, while Object() gives the declared class.
template <class T>
class SharedValue final : public SimpleValue<Shared<T>> {
public:
    SharedValue() : SimpleValue<Shared<T>>(ValueKind::Shared) {}
    std::string Name() const override { return Object()->FullName(); }
    const Type* Object() const override { return &Type::Of<T>(); }
    // dynamic_cast to void* gives the start of the whole object, even if T is a base somewhere
    // inside it. The field readers made by AddField cast a void pointer straight to their class
    // and would miss by that offset otherwise.
    void* SharedTarget(const void* value) const override {
        T* target = this->As(value).Get();
        if constexpr (std::is_polymorphic_v<T>) return target ? dynamic_cast<void*>(target) : nullptr;
        else return target;
    }
    const Type* SharedTargetType(const void* value) const override {
        const T* target = this->As(value).Get();
        return target ? &Type::Of(*target) : nullptr;
    }
    // A null object empties the handle and counts as success. An object of another class makes the
    // cast null: the answer is false and the old value stays. `fits` is worked out before `cast`
    // is moved from. Where T is no SharedObject, even null is refused.
    bool SetShared(void* value, std::shared_ptr<SharedObject> object) const override {
        if constexpr (std::is_base_of_v<SharedObject, T>) {
            auto cast = std::dynamic_pointer_cast<T>(object);
            const bool fits = !object || cast;
            if (fits) this->As(value) = Shared<T>(std::move(cast));
            return fits;
        } else return false;
    }
    std::shared_ptr<SharedObject> GetShared(const void* value) const override {
        if constexpr (std::is_base_of_v<SharedObject, T>) return this->As(value).Pointer();
        else return nullptr;
    }
    // An abstract T, or one without a default constructor, can't be made here and is left to the
    // base class. Otherwise the handle gets a new object of exactly T, so the address needs no
    // adjusting as in SharedTarget.
    void* EmplaceShared(void* value) const override {
        if constexpr (std::is_abstract_v<T> || !std::is_default_constructible_v<T>) return ValueType::EmplaceShared(value);
        else {
            this->As(value) = Shared<T>(std::make_shared<T>());
            return this->As(value).Get();
        }
    }
};

template <class T>
class RefValue final : public SimpleValue<Ref<T>> {
public:
    RefValue() : SimpleValue<Ref<T>>(ValueKind::Ref) {}
    std::string Name() const override { return Object() ? Object()->FullName() : "object"; }
    // Find may give null where Type::Of would demand a description: T may be an interface that was
    // never reflected, and Name then falls back to a general word.
    const Type* Object() const override { return Type::Find(typeid(T)); }
    // T may be an interface unrelated to Referable, so the cast goes sideways through the run-time
    // type. A handle whose thing is gone gives null.
    Referable* GetReferable(const void* value) const override { return dynamic_cast<Referable*>(this->As(value).Get()); }
    // Null clears the handle. Otherwise the thing itself is tried as a T first, and only then, if
    // it is a scene object, its component of that type: for a Ref<Collider>, passing the object
    // selects the Collider on it. If neither fits, the answer is false and the old value stays.
    bool SetReferable(void* value, Referable* thing) const override {
        if (!thing) {
            this->As(value) = nullptr;
            return true;
        }
        T* target = dynamic_cast<T*>(thing);
        if constexpr (!std::is_same_v<T, Engine::Object>) {
            // A reference to an object stands for the wanted component on it.
            if (!target)
                if (auto* object = dynamic_cast<Engine::Object*>(thing)) target = object->template Get<T>().Get();
        }
        if (!target) return false;
        this->As(value) = Ref<T>(target);
        return true;
    }
};

template <class T>
class AssetValue final : public SimpleValue<Asset<T>> {
public:
    AssetValue() : SimpleValue<Asset<T>>(ValueKind::Asset) {}
    std::string Name() const override { return Object() ? Object()->FullName() : "asset"; }
    const Type* Object() const override { return Type::Find(typeid(T)); }
    // Known even when T has no reflected Type and Object() gives null.
    const std::type_info* AssetType() const override { return &typeid(T); }
    std::shared_ptr<const AssetObject> GetAsset(const void* value) const override { return this->As(value).Pointer(); }
    // The test comes before the assignment, so an asset of the wrong type leaves the old one in
    // place; null clears the handle and succeeds.
    bool SetAsset(void* value, std::shared_ptr<const AssetObject> asset) const override {
        auto cast = std::dynamic_pointer_cast<const T>(asset);
        if (asset && !cast) return false;
        this->As(value) = Asset<T>(std::move(cast));
        return true;
    }
};

// Template<class...> matches only templates whose parameters are all types. std::array also takes
// a size, so it needs IsStdArray below.
template <class T, template <class...> class Template>
inline constexpr bool IsInstance = false;
template <class... A, template <class...> class Template>
inline constexpr bool IsInstance<Template<A...>, Template> = true;
template <class T>
inline constexpr bool IsStdArray = false;
template <class T, std::size_t N>
inline constexpr bool IsStdArray<std::array<T, N>> = true;

// True for a shared vector or OrderedMap, for which IsInstance with Shared is true as well;
// MakeValueType must therefore ask this first.
template <class T>
inline constexpr bool IsSharedContainer = false;
template <class T>
inline constexpr bool IsSharedContainer<Shared<T>> = IsInstance<T, std::vector> || IsInstance<T, OrderedMap>;

// In files an event is the list of the designers' calls.
template <class E>
class DesignerEventValue final : public SimpleValue<E> {
public:
    DesignerEventValue() : SimpleValue<E>(ValueKind::List) {}
    std::string Name() const override { return "event"; }
    // Copies the designers' calls alone; whatever else the target event holds stays as it was.
    void Assign(void* value, const void* from) const override { this->As(value).Calls = this->As(from).Calls; }
    const ValueType* Element() const override { return &ValueTypeOf<DesignerCall>(); }
    std::size_t Size(const void* value) const override { return this->As(value).Calls.size(); }
    void Clear(void* value) const override { this->As(value).Calls.clear(); }
    void* At(void* value, std::size_t index) const override { return &this->As(value).Calls.at(index); }
    void* Add(void* value) const override { return &this->As(value).Calls.emplace_back(); }
    void ForEach(const void* value, const std::function<void(const void*, void*)>& visit) const override {
        for (auto& call : const_cast<E&>(this->As(value)).Calls) visit(nullptr, &call);
    }
};

// The first matching branch wins, so the order matters: a type with a text form never reaches the
// later tests, and shared containers come before other Shared handles. Whatever matches nothing is
// taken for a record and needs a REFLECT. Each branch returns a different class, which works
// because `if constexpr` discards the others. Example: a vector of optional ints gives a
// ListValue, whose Element is an OptionalValue, whose Element is an IntegerValue.
template <class T>
auto MakeValueType() {
    if constexpr (HasTextForm<T>) return FormattedValue<T>();
    else if constexpr (std::is_enum_v<T>) return EnumValue<T>();
    else if constexpr (std::is_integral_v<T>) return IntegerValue<T>();
    else if constexpr (std::is_floating_point_v<T>) return FloatValue<T>();
    else if constexpr (std::is_same_v<T, std::string>) return TextValue();
    else if constexpr (IsInstance<T, std::vector> || IsStdArray<T>) return ListValue<T>();
    else if constexpr (IsInstance<T, OrderedMap> || IsInstance<T, std::map>) return MapValue<T>();
    else if constexpr (IsInstance<T, std::optional>) return OptionalValue<typename T::value_type>();
    else if constexpr (IsSharedContainer<T>) return SharedContainerValue<std::remove_reference_t<decltype(*std::declval<T>())>>();
    else if constexpr (IsInstance<T, Shared>) return SharedValue<std::remove_reference_t<decltype(*std::declval<T>())>>();
    else if constexpr (IsInstance<T, Ref>) return RefValue<std::remove_reference_t<decltype(*std::declval<T>())>>();
    else if constexpr (IsInstance<T, Asset>) return AssetValue<std::remove_cvref_t<decltype(*std::declval<T>())>>();
    else if constexpr (IsInstance<T, DesignerEvent>) return DesignerEventValue<T>();
    else return RecordValue<T>();
}

// Takes the type of a field from its member pointer. The class is ignored, since &Self::NAME of an
// inherited field names the base that declares it.
template <class M>
struct MemberOf;
template <class C, class V>
struct MemberOf<V C::*> {
    using Value = V;
};

// Operations take no argument or one. Other signatures match no specialization and stop the build
// at the OPERATION line. The argument type loses const and reference: for a `const std::string&`
// the caller passes the address of a std::string.
template <class F>
struct OperationTraits;
template <class C, class R>
struct OperationTraits<R (C::*)()> {
    using Argument = void;
};
template <class C, class R>
struct OperationTraits<R (C::*)() const> {
    using Argument = void;
};
template <class C, class R, class A>
struct OperationTraits<R (C::*)(A)> {
    using Argument = std::remove_cvref_t<A>;
};
template <class C, class R, class A>
struct OperationTraits<R (C::*)(A) const> {
    using Argument = std::remove_cvref_t<A>;
};

}

// Built on first use, so it also works while statics of other .cpp files are still being
// initialized. The descriptors' constructors pass on only a kind and ask for element types later;
// a record holding a list of itself thus doesn't re-enter its own initialization.
template <class T>
const ValueType& ValueTypeOf() {
    static const auto type = Detail::MakeValueType<T>();
    return type;
}

// What REFLECT's lines fill in.
template <class T>
class TypeBuilder {
public:
    explicit TypeBuilder(Type& type) : _type(type) {}

    // The member is a template argument, so the lambda captures nothing and becomes a plain
    // function pointer. It casts the object straight to T; for fields of a base to be read at the
    // address of a derived object, that base must lie at its start. The last entry is false for
    // names with a leading underscore: false for "_cursorTexture", true for "Tier".
    template <auto Member>
    void AddField(const char* name) {
        using Value = typename Detail::MemberOf<decltype(Member)>::Value;
        if constexpr (Detail::IsInstance<Value, DesignerEvent>) {
            // Stored as the list of its calls.
            _type._fields.push_back({name, &ValueTypeOf<std::vector<DesignerCall>>(),
                [](void* object) -> void* { return &(static_cast<T*>(object)->*Member).Calls; }, name[0] != '_'});
        } else {
            _type._fields.push_back(
                {name, &ValueTypeOf<Value>(), [](void* object) -> void* { return &(static_cast<T*>(object)->*Member); }, name[0] != '_'});
        }
    }
    // Getter and setter arrive only for their types and are created anew inside the stored
    // functions, so they must be lambdas without captures. The result is assigned, not
    // constructed: `result` must already point to a living Value.
    template <class Getter, class Setter>
    void AddProperty(const char* name, Getter, Setter) {
        using Value = std::remove_cvref_t<std::invoke_result_t<Getter, const T&>>;
        Property property{name, &ValueTypeOf<Value>(),
            [](const void* object, void* result) { *static_cast<Value*>(result) = Getter()(*static_cast<const T*>(object)); }, nullptr};
        // Without a setter, Set stays null, which marks the property as read-only; test it before
        // calling.
        if constexpr (!std::is_same_v<Setter, std::nullptr_t>)
            property.Set = [](void* object, const void* value) { Setter()(*static_cast<T*>(object), *static_cast<const Value*>(value)); };
        _type._properties.push_back(property);
    }
    // The stored function drops whatever the method returns. A null argument type means that none
    // is expected, and the pointer passed is then ignored.
    template <auto Method>
    void AddOperation(const char* name) {
        using Argument = typename Detail::OperationTraits<decltype(Method)>::Argument;
        if constexpr (std::is_void_v<Argument>)
            _type._operations.push_back({name, nullptr, [](void* object, const void*) { (static_cast<T*>(object)->*Method)(); }});
        else
            _type._operations.push_back({name, &ValueTypeOf<Argument>(),
                [](void* object, const void* argument) { (static_cast<T*>(object)->*Method)(*static_cast<const Argument*>(argument)); }});
    }
    void SetOrder(int order) { _type._order = order; }
    // There is one such method for each Type, so a second AFTER_READING in the same class replaces
    // the first.
    template <auto Method>
    void SetAfterReading() {
        _type._afterReading = [](void* object) { (static_cast<T*>(object)->*Method)(); };
    }

private:
    friend struct TypeAccess<T>;
    Type& _type;
};

template <class T>
struct TypeAccess {
    // Base is void for a class without one. Naming a class that isn't a base stops the build here.
    template <class Base>
    static void Build(Type& type) {
        if constexpr (!std::is_void_v<Base>) static_assert(std::is_base_of_v<Base, T>);
        TypeBuilder<T> builder(type);
        if constexpr (std::is_base_of_v<Component, T>) {
            // Only what a class overrides is called.
            type._hasFixed = !std::is_same_v<decltype(&T::OnFixed), void (Component::*)()>;
            // The type of &T::OnFrame names the class that declares the method. If nobody
            // overrides it, that is Component; if T or a class between them does, it is that class
            // and the flag is set. A subclass that merely inherits an override is thus still
            // called.
            type._hasFrame = !std::is_same_v<decltype(&T::OnFrame), void (Component::*)()>;
            type._hasLate = !std::is_same_v<decltype(&T::OnLate), void (Component::*)()>;
            using TriggerCall = void (Component::*)(Ref<Collider>);
            // One flag covers the three trigger callbacks: overriding any of them sets it.
            type._hasTrigger = !std::is_same_v<decltype(&T::OnTriggerEnter), TriggerCall> ||
                !std::is_same_v<decltype(&T::OnTriggerStay), TriggerCall> || !std::is_same_v<decltype(&T::OnTriggerExit), TriggerCall>;
            // An abstract class can be a base for others but gets no factory, so the pointer must
            // be tested before use.
            if constexpr (!std::is_abstract_v<T>) type._addComponent = []() -> Component* { return new T(); };
        } else if constexpr (std::is_base_of_v<SharedObject, T>) {
            if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>)
                type._createShared = []() -> std::shared_ptr<SharedObject> { return std::make_shared<T>(); };
            if constexpr (!std::is_abstract_v<T> && std::is_copy_constructible_v<T>)
                type._cloneShared = [](const SharedObject& original) -> std::shared_ptr<SharedObject> {
                    // The original must be of exactly class T: a derived object would be cut down
                    // to its T part. Look up the function by the object's run-time type.
                    return std::make_shared<T>(static_cast<const T&>(original));
                };
        }
        DescribeType<T>(builder);
    }
};

namespace Detail {
// Supplies void when REFLECT names no base, so the macro can use one form for both cases.
template <class T, class Base = void>
struct Registered {
    static constexpr auto Build = &TypeAccess<T>::template Build<Base>;
    static std::type_index BaseIndex() { return typeid(Base); }
};
// The preprocessor delivers the names as one text, such as "Male, Female, Both", next to an array
// of three values. The two are matched by position, so both must come from the same list.
std::vector<EnumType::Member> NameMembers(const char* names, const long long* values, std::size_t count);
}

}

// Two steps are needed because ## pastes its arguments unexpanded: directly, the name would end in
// the word __COUNTER__, while through ENGINE_JOIN it becomes typeRegistration0, typeRegistration1
// and so on.
#define ENGINE_JOIN2(a, b) a##b
#define ENGINE_JOIN(a, b) ENGINE_JOIN2(a, b)

// DescribeType is declared before Build is named, since a specialization must be known before its
// first use. The macro ends inside the function's open body, where the following lines use `type`
// and `Self`; END closes it.
#define REFLECT(CLASS, ...)                                                                                 \
    template <>                                                                                             \
    void Engine::DescribeType<CLASS>(Engine::TypeBuilder<CLASS>&);                                          \
    static const Engine::TypeRegistration ENGINE_JOIN(typeRegistration, __COUNTER__)(#CLASS, typeid(CLASS), \
        Engine::Detail::Registered<CLASS __VA_OPT__(, ) __VA_ARGS__>::BaseIndex(),                          \
        Engine::Detail::Registered<CLASS __VA_OPT__(, ) __VA_ARGS__>::Build);                               \
    template <>                                                                                             \
    void Engine::DescribeType<CLASS>([[maybe_unused]] Engine::TypeBuilder<CLASS> & type) {                  \
        using Self [[maybe_unused]] = CLASS;

// The file name is the member's own name, so renaming the member changes what files must say;
// FIELD_AS can keep the old name.
#define FIELD(NAME) type.template AddField<&Self::NAME>(#NAME);
// For a member whose name in files differs from its name in code.
#define FIELD_AS(NAME, FILE_NAME) type.template AddField<&Self::NAME>(FILE_NAME);
#define PROPERTY(NAME) type.AddProperty(#NAME, [](const Self& self) { return self.NAME(); }, nullptr);
// The setter is found by name: Tier is written through SetTier, which must accept the type that
// Tier() returns.
#define WRITABLE_PROPERTY(NAME) \
    type.AddProperty(#NAME, [](const Self& self) { return self.NAME(); }, [](Self& self, const auto& value) { self.Set##NAME(value); });
#define OPERATION(NAME) type.template AddOperation<&Self::NAME>(#NAME);
#define ORDER(NUMBER) type.SetOrder(NUMBER);
#define AFTER_READING(METHOD) type.template SetAfterReading<&Self::METHOD>();
#define END }

#define REFLECT_ENUM(ENUM, ...)                                                                                      \
    template <>                                                                                                      \
    const Engine::EnumType& Engine::EnumTypeOf<ENUM>() {                                                             \
        static const Engine::EnumType type = [] {                                                                    \
            using enum ENUM;                                                                                         \
            const ENUM members[] = {__VA_ARGS__};                                                                    \
            std::vector<long long> values;                                                                           \
            for (const ENUM member : members) values.push_back(static_cast<long long>(member));                      \
            return Engine::EnumType(#ENUM, Engine::Detail::NameMembers(#__VA_ARGS__, values.data(), values.size())); \
        }();                                                                                                         \
        return type;                                                                                                 \
    }
