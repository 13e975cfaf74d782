/*
 * Turns a server's record into a reward with a kind and two loosely typed values. FromReply keeps
 * the values as they came; only when they are asked for are they converted to a number or text.
 */
#include "game/ui/framework/Redeem.h"

#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/text/Culture.h"

#include <cmath>
#include <limits>

using Engine::Value;

Redeem Redeem::FromReply(const Value& section) {
    const Value* kind = section.Find("redeem");
    // Only the range of int is tested here, not whether RedeemType has a name for the number.
    if (!kind || !kind->Integer() || !std::in_range<int>(*kind->Integer())) throw Engine::FormatError("a reward needs its kind");
    const auto data = [&](const char* key) {
        const Value* value = section.Find(key);
        return value ? *value : Value();
    };
    Redeem reward;
    reward.redeem = static_cast<RedeemType>(*kind->Integer());
    reward.data1 = data("data1");
    reward.data2 = data("data2");
    return reward;
}

// A number that doesn't fit becomes the nearest one: three billion gold is no debt.
int Redeem::ConvertToInt(const Value& value) {
    using Limits = std::numeric_limits<int>;
    if (value.Integer()) return static_cast<int>(std::clamp<std::int64_t>(*value.Integer(), Limits::min(), Limits::max()));
    // Cuts toward zero, 2.9 to 2 and -2.9 to -2. NaN is caught first because clamping wouldn't
    // remove it, and casting it to int is undefined.
    if (value.Double())
        return std::isnan(*value.Double())
            ? 0
            : static_cast<int>(std::clamp<double>(std::trunc(*value.Double()), Limits::min(), Limits::max()));
    if (value.Text()) return Engine::ParseInt(*value.Text()).value_or(0);
    return value.Bool() && *value.Bool() ? 1 : 0;
}

std::string Redeem::ConvertToText(const Value& value) {
    // Text is returned as it is, since JSON would put quotes around it.
    if (value.Text()) return *value.Text();
    if (value.Double()) return Engine::ToText(*value.Double());
    return value.IsNull() ? "" : value.ToJson();
}
