/*
 * Builds the registry of reflected types, answers questions about it, and translates between the
 * names and values of enumerations. Static registrations just collect entries; the first question
 * turns them into types in several passes, because types refer to each other in any order. The
 * registry is not freed, so pointers to its types stay valid until the program ends. Lookups by
 * inheritance follow the base pointers upwards from the type that is asked.
 */
#include "engine/object/Reflect.h"

#include "engine/object/Format.h"

#include <algorithm>
#include <cctype>
#include <deque>
#include <unordered_map>

namespace Engine {

namespace {

struct Entry {
    const char* CppName;
    std::type_index CppType, Base;
    TypeRegistration::Build Build;
};

// Static initialisers only note what there is; types are built at the first question, when all of them have run.
std::vector<Entry>& Entries() {
    // Made at first use, so registrations find the list in whatever order the source files
    // initialise their statics.
    static auto& entries = *new std::vector<Entry>();
    return entries;
}

// Turns "::Game::Door" into "Game.Door". Each colon swallows the character after it, so colons
// must come in pairs.
std::string DottedName(std::string_view cppName) {
    if (cppName.starts_with("::")) cppName.remove_prefix(2);
    std::string name;
    for (std::size_t i = 0; i < cppName.size(); ++i) {
        if (cppName[i] == ':') {
            name += '.';
            ++i;
        } else name += cppName[i];
    }
    return name;
}

}

struct TypeRegistry {
    // Pointers to the types go into the maps and to callers, so they stand in a deque: adding at
    // its end doesn't move the earlier ones.
    std::deque<Type> Types;
    std::vector<const Type*> Sorted;
    // The keys are views, so the names they look at must stay unchanged as long as the map is
    // used.
    std::unordered_map<std::string_view, const Type*> ByName;
    std::unordered_multimap<std::string_view, const Type*> ByShortName;
    std::unordered_map<std::type_index, const Type*> ByCppType;
};

TypeRegistration::TypeRegistration(const char* cppName, std::type_index type, std::type_index base, Build build) {
    Entries().push_back({cppName, type, base, build});
}

void TypeRegistration::Finish(Type& type, const char* cppName, std::type_index cppType) {
    type._fullName = DottedName(cppName);
    // Without a dot rfind gives npos, and npos + 1 wraps to 0, so the short name is then the whole
    // name.
    type._shortName = type._fullName.substr(type._fullName.rfind('.') + 1);
    type._cppType = cppType;
}

class TypeRegistryBuilder {
public:
    static const TypeRegistry& Get() {
        static const TypeRegistry& registry = *Build();
        return registry;
    }

private:
    static TypeRegistry* Build() {
        auto* registry = new TypeRegistry();
        // The registry hands its types out as const; this map keeps them changeable for the passes
        // below.
        std::unordered_map<std::type_index, Type*> byCppType;
        for (const Entry& entry : Entries()) {
            Type& type = registry->Types.emplace_back();
            TypeRegistration::Finish(type, entry.CppName, entry.CppType);
            if (!registry->ByName.emplace(type.FullName(), &type).second)
                throw InvalidOperationError("the type " + type.FullName() + " is listed twice");
            // Several types may share a short name, unlike a full one; FindNamed decides between
            // them.
            registry->ByShortName.emplace(type.ShortName(), &type);
            byCppType.emplace(entry.CppType, &type);
        }
        registry->ByCppType.insert(byCppType.begin(), byCppType.end());
        // Must be set before the Build calls below: a question from one of them would otherwise
        // enter Get again while its static is still being initialised, which C++ forbids. Lookups
        // by name and by C++ type work from here on, but All() is empty until the end.
        Current() = registry;
        // A pass of its own, since a type may have been registered before its base.
        for (const Entry& entry : Entries()) SetBase(*byCppType.at(entry.CppType), entry, byCppType);
        for (const Entry& entry : Entries()) entry.Build(*byCppType.at(entry.CppType));
        // Waits until all types are described, because each list takes in the fields of the bases,
        // and a base may be described after the types derived from it.
        for (Type& type : registry->Types) Gather(type);
        for (const Type& type : registry->Types) registry->Sorted.push_back(&type);
        // Sorted by name, so that the order of All() doesn't hang on the order in which static
        // initialisers ran.
        std::sort(
            registry->Sorted.begin(), registry->Sorted.end(), [](const Type* a, const Type* b) { return a->FullName() < b->FullName(); });
        return registry;
    }
    static void SetBase(Type& type, const Entry& entry, const std::unordered_map<std::type_index, Type*>& types);
    static void Gather(Type& type);

public:
    // While types describe themselves they already ask for each other.
    static const TypeRegistry*& Current() {
        static const TypeRegistry* current = nullptr;
        return current;
    }
};

static const TypeRegistry& Registry() {
    if (const TypeRegistry* current = TypeRegistryBuilder::Current()) return *current;
    return TypeRegistryBuilder::Get();
}

void TypeRegistryBuilder::SetBase(Type& type, const Entry& entry, const std::unordered_map<std::type_index, Type*>& types) {
    // void stands for having no base. A base that isn't registered is passed over, and the type
    // then ends its line like a root, so Is() knows nothing of that base.
    if (entry.Base == typeid(void)) return;
    const auto base = types.find(entry.Base);
    if (base != types.end()) type.SetBase(base->second);
}

void TypeRegistryBuilder::Gather(Type& type) { type.GatherFields(); }

void Type::GatherFields() {
    _allFields.clear();
    // Gathered from this type up to its root and then walked backwards, so that the fields of the
    // bases stand first.
    std::vector<const Type*> line;
    for (const Type* type = this; type; type = type->_base) line.push_back(type);
    for (auto type = line.rbegin(); type != line.rend(); ++type)
        for (const Field& field : (*type)->_fields) _allFields.push_back(&field);
}

// A type counts as its own kind, so DerivedFrom(base) contains base itself. Comparing addresses is
// enough, as one registry holds the types.
bool Type::Is(const Type& other) const {
    for (const Type* type = this; type; type = type->_base)
        if (type == &other) return true;
    return false;
}

const Field* Type::FindField(std::string_view name) const {
    // The list begins with the root's fields, so of two fields with one name the base's is found.
    for (const Field* field : _allFields)
        if (field->Name == name) return field;
    return nullptr;
}

// Searches from this type upwards, so a property hides one of the same name in a base, the reverse
// of FindField. FindOperation goes the same way.
const Property* Type::FindProperty(std::string_view name) const {
    for (const Type* type = this; type; type = type->_base)
        for (const Property& property : type->_properties)
            if (property.Name == name) return &property;
    return nullptr;
}

const Operation* Type::FindOperation(std::string_view name) const {
    for (const Type* type = this; type; type = type->_base)
        for (const Operation& operation : type->_operations)
            if (operation.Name == name) return &operation;
    return nullptr;
}

// The root's callback runs first, so each derived one finds the part of its bases already
// finished.
void Type::AfterReading(void* object) const {
    if (_base) _base->AfterReading(object);
    if (_afterReading) _afterReading(object);
}

std::shared_ptr<SharedObject> Type::CloneShared(const SharedObject& original) const {
    if (!_cloneShared) throw InvalidOperationError(_fullName + " can't be copied");
    return _cloneShared(original);
}

const Type* Type::Find(std::string_view fullName) {
    const auto& types = Registry().ByName;
    const auto found = types.find(fullName);
    return found == types.end() ? nullptr : found->second;
}

// A full name takes precedence: if it exists but isn't of the wanted kind, the answer is null, and
// no short name is tried. By short name, just the types derived from base compete, and two of them
// give null rather than a guess. With Game.Door and Menu.Door, "Door" finds Game.Door if that one
// alone derives from base.
const Type* Type::FindNamed(std::string_view name, const Type& base) {
    if (const Type* exact = Find(name)) return exact->Is(base) ? exact : nullptr;
    const Type* found = nullptr;
    const auto [first, end] = Registry().ByShortName.equal_range(name);
    for (auto named = first; named != end; ++named) {
        if (!named->second->Is(base)) continue;
        if (found) return nullptr;
        found = named->second;
    }
    return found;
}

const Type* Type::Find(std::type_index cppType) {
    const auto& types = Registry().ByCppType;
    const auto found = types.find(cppType);
    return found == types.end() ? nullptr : found->second;
}

const Type& Type::Required(std::type_index cppType) {
    const Type* type = Find(cppType);
    if (!type) throw InvalidOperationError(std::string("no REFLECT lists the type ") + cppType.name());
    return *type;
}

std::vector<const Type*> Type::FindByEnding(std::string_view ending) {
    const auto same = [](char a, char b) {
        return std::tolower(static_cast<unsigned char>(a)) == std::tolower(static_cast<unsigned char>(b));
    };
    std::vector<const Type*> found;
    for (const Type* type : All()) {
        const std::string& name = type->FullName();
        // Compares from the last character backwards; the size check keeps it from running past
        // the front of a shorter name. An ending need not begin at a dot: "door" fits Game.Door
        // and Game.TrapDoor, and an empty one fits all types.
        if (name.size() >= ending.size() && std::equal(ending.rbegin(), ending.rend(), name.rbegin(), same)) found.push_back(type);
    }
    return found;
}

std::vector<const Type*> Type::DerivedFrom(const Type& base) {
    std::vector<const Type*> found;
    for (const Type* type : All())
        if (type->Is(base)) found.push_back(type);
    return found;
}

const std::vector<const Type*>& Type::All() { return Registry().Sorted; }

// --- enumerations ---

EnumType::EnumType(std::string fullName, std::vector<Member> members)
    : _fullName(DottedName(fullName)), _members(std::move(members)), _byValue(_members.size()), _byName(_members.size()) {
    // Both lists hold indices into _members, which itself keeps the declared order, and are sorted
    // for binary search.
    for (std::size_t i = 0; i < _members.size(); ++i) _byValue[i] = _byName[i] = i;
    // Stable: of two names for one value the first one speaks for it.
    std::stable_sort(_byValue.begin(), _byValue.end(), [this](auto a, auto b) { return _members[a].Value < _members[b].Value; });
    std::stable_sort(_byName.begin(), _byName.end(), [this](auto a, auto b) { return _members[a].Name < _members[b].Name; });
}

bool EnumType::IsMember(long long value) const {
    const auto found =
        std::lower_bound(_byValue.begin(), _byValue.end(), value, [this](auto i, long long v) { return _members[i].Value < v; });
    return found != _byValue.end() && _members[*found].Value == value;
}

// The search stops at the first of equal values, which the stable sort made the one declared
// first. A value without a member becomes its number as text.
std::string EnumType::NameOf(long long value) const {
    const auto found =
        std::lower_bound(_byValue.begin(), _byValue.end(), value, [this](auto i, long long v) { return _members[i].Value < v; });
    return found != _byValue.end() && _members[*found].Value == value ? _members[*found].Name : ToText(static_cast<std::int64_t>(value));
}

// Takes a member's name or a decimal number, with white space around it ignored. A number is
// accepted even if no member has it, so a caller that needs a real member must also ask IsMember.
std::optional<long long> EnumType::Parse(std::string_view text, bool ignoreCase) const {
    while (!text.empty() && std::isspace(static_cast<unsigned char>(text.front()))) text.remove_prefix(1);
    while (!text.empty() && std::isspace(static_cast<unsigned char>(text.back()))) text.remove_suffix(1);
    if (text.empty()) return std::nullopt;
    // No C++ name begins with a digit or a sign, so the first character tells numbers from names.
    if (std::isdigit(static_cast<unsigned char>(text[0])) || text[0] == '-' || text[0] == '+') {
        const std::string digits(text[0] == '+' ? text.substr(1) : text);
        char* end = nullptr;
        // strtoll sets errno when a number is too large but doesn't clear it on success, so an
        // older error would look like a failure here.
        errno = 0;
        const long long value = std::strtoll(digits.c_str(), &end, 10);
        // All of the text must be used up: "12" gives 12, while "12a", a lone "-" and a number
        // beyond the range give nothing.
        return *end || errno || end == digits.c_str() ? std::nullopt : std::optional(value);
    }
    if (!ignoreCase) {
        const auto found =
            std::lower_bound(_byName.begin(), _byName.end(), text, [this](auto i, std::string_view t) { return _members[i].Name < t; });
        return found != _byName.end() && _members[*found].Name == text ? std::optional(_members[*found].Value) : std::nullopt;
    }
    // _byName is sorted with regard to case and can't serve here, so the members are tried in
    // declared order and the first match wins.
    for (const Member& member : _members)
        if (std::equal(member.Name.begin(), member.Name.end(), text.begin(), text.end(),
                [](char a, char b) { return std::tolower(static_cast<unsigned char>(a)) == std::tolower(static_cast<unsigned char>(b)); }))
            return member.Value;
    return std::nullopt;
}

// Pairs a comma-separated list with its values: "Red, Green" with 0 and 4 gives Red = 0 and Green
// = 4. Everything between two commas, apart from outer white space, becomes the name, so the
// entries must be bare names.
std::vector<EnumType::Member> Detail::NameMembers(const char* names, const long long* values, std::size_t count) {
    std::vector<EnumType::Member> members;
    std::string_view rest = names;
    for (std::size_t i = 0; i < count; ++i) {
        const auto comma = rest.find(',');
        std::string_view name = rest.substr(0, comma);
        while (!name.empty() && std::isspace(static_cast<unsigned char>(name.front()))) name.remove_prefix(1);
        while (!name.empty() && std::isspace(static_cast<unsigned char>(name.back()))) name.remove_suffix(1);
        members.push_back({std::string(name), values[i]});
        // After the last comma the rest stays as it is, so a count larger than the number of names
        // would repeat the last one.
        if (comma != std::string_view::npos) rest.remove_prefix(comma + 1);
    }
    return members;
}

}
