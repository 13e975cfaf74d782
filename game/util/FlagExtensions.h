#pragma once

namespace Util {

// The four questions that the game asks all its sets of flags.
template <class Flags>
struct FlagExtensions {
    static constexpr bool HasAnyFlag(Flags lhs, Flags rhs) { return (Bits(lhs) & Bits(rhs)) != 0; }
    static constexpr bool HasAllFlags(Flags lhs, Flags rhs) { return (Bits(rhs) & ~Bits(lhs)) == 0; }
    // Nothing but these.
    static constexpr bool IsExactMatch(Flags lhs, Flags rhs) { return (Bits(lhs) | Bits(rhs)) == Bits(rhs); }
    // At least one of these, and nothing else.
    static constexpr bool HasOnlyFlags(Flags lhs, Flags rhs) { return HasAnyFlag(lhs, rhs) && IsExactMatch(lhs, rhs); }

private:
    static constexpr int Bits(Flags flags) { return static_cast<int>(flags); }
};

}
