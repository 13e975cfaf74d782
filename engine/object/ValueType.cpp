/*
 * Gives value descriptions their fallback behaviour and turns small engine values into text and
 * back. Each optional operation of ValueType has a base version here, nearly all of which throw,
 * so a kind overrides just what it supports. The TextForm functions write through Joined and read
 * through Numbers, except for hex colours, which have their own path. What ToText leaves out, such
 * as a zero Z or a full alpha, FromText fills in again, so the two sides must change together.
 */
#include "engine/object/Reflect.h"

#include "engine/object/Format.h"

#include <charconv>
#include <cctype>

namespace Engine {

void ValueType::WrongKind(const char* operation) const { throw InvalidOperationError(Name() + " does not support " + operation); }

// Unlike its neighbours this one doesn't throw: values of a kind without its own comparison count
// as different, even a value compared with itself.
bool ValueType::Equal(const void*, const void*) const { return false; }
// WrongKind is declared [[noreturn]], which is why these bodies need no return statement.
long long ValueType::Integer(const void*) const { WrongKind("reading as integer"); }
void ValueType::SetInteger(void*, long long) const { WrongKind("setting an integer"); }
double ValueType::Number(const void*) const { WrongKind("reading as number"); }
void ValueType::SetNumber(void*, double) const { WrongKind("setting a number"); }
std::string ValueType::Text(const void*) const { WrongKind("reading as text"); }
void ValueType::SetText(void*, std::string_view) const { WrongKind("setting a text"); }
void* ValueType::Inside(void*) const { WrongKind("looking inside"); }
void* ValueType::Emplace(void*) const { WrongKind("making a value"); }
void ValueType::Reset(void*) const { WrongKind("resetting"); }
std::size_t ValueType::Size(const void*) const { WrongKind("counting"); }
void ValueType::Clear(void*) const { WrongKind("clearing"); }
void* ValueType::At(void*, std::size_t) const { WrongKind("indexing"); }
void* ValueType::Add(void*) const { WrongKind("adding"); }
void* ValueType::AddKey(void*, const void*) const { WrongKind("adding a key"); }
void ValueType::ForEach(const void*, const std::function<void(const void*, void*)>&) const { WrongKind("walking"); }
void* ValueType::SharedTarget(const void*) const { WrongKind("sharing"); }
const Type* ValueType::SharedTargetType(const void*) const { WrongKind("sharing"); }
bool ValueType::SetShared(void*, std::shared_ptr<SharedObject>) const { WrongKind("sharing"); }
std::shared_ptr<SharedObject> ValueType::GetShared(const void*) const { WrongKind("sharing"); }
void* ValueType::EmplaceShared(void*) const { WrongKind("making a shared object"); }
Referable* ValueType::GetReferable(const void*) const { WrongKind("referring"); }
bool ValueType::SetReferable(void*, Referable*) const { WrongKind("referring"); }
std::shared_ptr<const AssetObject> ValueType::GetAsset(const void*) const { WrongKind("holding an asset"); }
bool ValueType::SetAsset(void*, std::shared_ptr<const AssetObject>) const { WrongKind("holding an asset"); }

// Both bounds are allowed values: with 0 and 255, 255 passes and 256 throws.
void Detail::CheckRange(long long number, long long lowest, long long highest) {
    if (number < lowest || number > highest) throw OutOfRangeError("value", number);
}

std::string Detail::ListName(const char* kind, const ValueType& element) { return std::string(kind) + " of " + element.Name(); }

namespace {

// Numbers between blanks or commas: "1 0.5" as well as "1, 0.5".
template <std::size_t N>
std::array<float, N> Numbers(std::string_view text, std::size_t required, std::array<float, N> numbers) {
    // `numbers` comes in filled with the defaults, and places the text doesn't reach keep them. "1
    // 2" read with N = 3, required = 2 and zeros as defaults gives 1, 2, 0. Empty text ends the
    // loop at once and fails on the count, unless nothing is required.
    std::size_t count = 0;
    const char* at = text.data();
    const char* end = at + text.size();
    while (true) {
        while (at < end && (std::isspace(static_cast<unsigned char>(*at)) || *at == ',')) ++at;
        if (at == end) break;
        // Must come before the parsing, which would otherwise write behind the end of the array.
        if (count == N) throw FormatError("\"" + std::string(text) + "\" has too many numbers");
        const auto result = std::from_chars(at, end, numbers[count]);
        // Also reached for a number too large for a float, and for rubbish after a number: "1x"
        // reads 1, then fails at the x.
        if (result.ec != std::errc()) throw FormatError("\"" + std::string(text) + "\" is no list of numbers");
        at = result.ptr;
        ++count;
    }
    if (count < required) throw FormatError("\"" + std::string(text) + "\" has too few numbers");
    return numbers;
}

template <class... F>
std::string Joined(F... numbers) {
    // The fold runs from left to right, and `text` is empty only before the first number, so
    // blanks stand just between numbers.
    std::string text;
    ((text += (text.empty() ? "" : " ") + ToText(numbers)), ...);
    return text;
}

}

std::string TextForm<Vector2>::ToText(const Vector2& v) { return Joined(v.X, v.Y); }
Vector2 TextForm<Vector2>::FromText(std::string_view text) {
    const auto n = Numbers<2>(text, 2, {});
    return {n[0], n[1]};
}
// A zero Z is dropped, and FromText asks for two numbers only and puts the zero back.
std::string TextForm<Vector3>::ToText(const Vector3& v) { return v.Z == 0 ? Joined(v.X, v.Y) : Joined(v.X, v.Y, v.Z); }
Vector3 TextForm<Vector3>::FromText(std::string_view text) {
    const auto n = Numbers<3>(text, 2, {});
    return {n[0], n[1], n[2]};
}
// One number turns about Z, as nearly everything in a flat world does.
std::string TextForm<Quaternion>::ToText(const Quaternion& q) {
    // Euler gives 0..360, so a turn of -90 about Z is written as about 270. The exact comparison
    // with 0 works because a pure Z rotation has X and Y of exactly 0.
    const Vector3 angles = q.Euler();
    return angles.X == 0 && angles.Y == 0 ? Joined(angles.Z) : Joined(angles.X, angles.Y, angles.Z);
}
Quaternion TextForm<Quaternion>::FromText(std::string_view text) {
    // NAN marks a second number that wasn't given, since 0 would be a valid angle. "90" turns 90
    // about Z, while "90 0" turns 90 about X: the first number changes its meaning once a second
    // one follows.
    const auto n = Numbers<3>(text, 1, {0, NAN, 0});
    return std::isnan(n[1]) ? Quaternion::AboutZ(n[0]) : Quaternion::FromEuler({n[0], n[1], n[2]});
}
std::string TextForm<Rect>::ToText(const Rect& r) { return Joined(r.X, r.Y, r.Width, r.Height); }
Rect TextForm<Rect>::FromText(std::string_view text) {
    const auto n = Numbers<4>(text, 4, {});
    return {n[0], n[1], n[2], n[3]};
}

std::string TextForm<Color>::ToText(const Color& c) {
    // Channels outside 0..1 are cut off here, so such a colour doesn't survive the way through
    // text. 0.5 becomes 127.5, rounded to 128, written as 80.
    const auto byte = [](float f) { return static_cast<int>(std::lround(std::clamp(f, 0.0f, 1.0f) * 255)); };
    // Just enough for '#', eight digits and the closing zero.
    char text[10];
    const int a = byte(c.A);
    if (a == 255) std::snprintf(text, sizeof text, "#%02X%02X%02X", byte(c.R), byte(c.G), byte(c.B));
    else std::snprintf(text, sizeof text, "#%02X%02X%02X%02X", byte(c.R), byte(c.G), byte(c.B), a);
    return text;
}
Color TextForm<Color>::FromText(std::string_view text) {
    if (!text.starts_with('#')) {
        // Plain numbers are taken as they are, without a limit to 0..1; a missing alpha means
        // opaque.
        const auto n = Numbers<4>(text, 3, {0, 0, 0, 1});
        return {n[0], n[1], n[2], n[3]};
    }
    std::string digits(text.substr(1));
    // The short form doubles each digit: "#F80" becomes FF8800, "#F808" becomes FF880088.
    if (digits.size() == 3 || digits.size() == 4) {
        std::string doubled;
        for (const char digit : digits) doubled += {digit, digit};
        digits = doubled;
    }
    unsigned value = 0;
    const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
    // from_chars stops quietly at the first character that is no hex digit, so the end must be
    // checked too: "#12345G" would otherwise pass as 12345.
    if (result.ec != std::errc() || result.ptr != digits.data() + digits.size() || (digits.size() != 6 && digits.size() != 8))
        throw FormatError("\"" + std::string(text) + "\" is no colour");
    // Brings six digits into the same RRGGBBAA layout as eight, with full alpha: FF8800 becomes
    // FF8800FF.
    if (digits.size() == 6) value = value << 8 | 0xFF;
    const auto channel = [value](int shift) { return static_cast<float>(value >> shift & 0xFF) / 255.0f; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

}
