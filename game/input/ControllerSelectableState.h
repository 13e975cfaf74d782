#pragma once

namespace ControllerSupport {

// How a list entry looks to who holds a gamepad. Selected and Held together: he carries it.
enum class ControllerSelectableState { Default = 0, Selected = 1, Held = 2 };

// Entries that can show it.
class IControllerSelectable {
public:
    // `instant`: without animation.
    virtual void SetSelectableState(ControllerSelectableState state, bool instant) = 0;

protected:
    ~IControllerSelectable() = default;
};

struct ControllerSelectableStateExtensions {
    static constexpr bool HasAnyFlag(ControllerSelectableState state, ControllerSelectableState flags) { return (Bits(state) & Bits(flags)) != 0; }
    static constexpr bool HasAllFlags(ControllerSelectableState state, ControllerSelectableState flags) {
        return (Bits(state) & Bits(flags)) == Bits(flags);
    }
    // Nothing but these.
    static constexpr bool IsExactMatch(ControllerSelectableState state, ControllerSelectableState flags) {
        return (Bits(state) | Bits(flags)) == Bits(flags);
    }
    // At least one of these, and nothing else.
    static constexpr bool HasOnlyFlags(ControllerSelectableState state, ControllerSelectableState flags) {
        return IsExactMatch(state, flags) && HasAnyFlag(state, flags);
    }

private:
    static constexpr int Bits(ControllerSelectableState state) { return static_cast<int>(state); }
};

}
