#pragma once
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Engine {

// The names of one enumeration, in the order of its declaration. Listed once with REFLECT_ENUM (see Reflect.h).
class EnumType {
public:
    struct Member {
        std::string Name;
        long long Value;
    };

    EnumType(std::string fullName, std::vector<Member> members);

    const std::string& FullName() const { return _fullName; }
    const std::vector<Member>& Members() const { return _members; }
    bool IsMember(long long value) const;
    // The member's name, or the digits when there is none.
    std::string NameOf(long long value) const;
    // From a member's name or a decimal number; blanks around are allowed.
    std::optional<long long> Parse(std::string_view text, bool ignoreCase = false) const;

private:
    std::string _fullName;
    std::vector<Member> _members;
    std::vector<std::size_t> _byValue;
    std::vector<std::size_t> _byName;
};

template <class E>
const EnumType& EnumTypeOf();

template <class E>
std::string EnumName(E value) {
    return EnumTypeOf<E>().NameOf(static_cast<long long>(value));
}

template <class E>
bool IsEnumMember(E value) {
    return EnumTypeOf<E>().IsMember(static_cast<long long>(value));
}

template <class E>
std::optional<E> ParseEnum(std::string_view text, bool ignoreCase = false) {
    const auto value = EnumTypeOf<E>().Parse(text, ignoreCase);
    return value ? std::optional<E>(static_cast<E>(*value)) : std::nullopt;
}

// All members in the order of their declaration.
template <class E>
std::vector<E> EnumValues() {
    std::vector<E> values;
    for (const auto& member : EnumTypeOf<E>().Members()) values.push_back(static_cast<E>(member.Value));
    return values;
}

}
