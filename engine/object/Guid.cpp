/*
 * Makes, reads and writes 128-bit identities kept as two 64-bit halves, the first 16 digits in
 * High and the rest in Low. Parsing answers bad text with the empty GUID, and the reflection form
 * on top of it turns that into an exception.
 */
#include "engine/object/Guid.h"

#include "engine/object/Error.h"
#include "engine/object/Reflect.h"

#include <random>

namespace Engine {

Guid Guid::New() {
    static std::random_device device("/dev/urandom");  // the processor's own random numbers take a hundred times as long
    const auto word = [] { return static_cast<std::uint64_t>(device()) << 32 | device(); };
    Guid guid{word(), word()};
    guid.High = (guid.High & ~0xF000ull) | 0x4000;  // version 4: random
    // The top two bits become 10, so the fourth group begins with 8, 9, a or b.
    guid.Low = (guid.Low & ~(3ull << 62)) | 2ull << 62;
    return guid;
}

Guid Guid::Parse(std::string_view text) {
    if (text.size() != 36 || text[8] != '-' || text[13] != '-' || text[18] != '-' || text[23] != '-') return {};
    Guid guid;
    int digits = 0;
    for (const char c : text) {
        if (c == '-') continue;
        const int value = c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
        if (value < 0) return {};
        std::uint64_t& word = digits++ < 16 ? guid.High : guid.Low;
        word = word << 4 | static_cast<std::uint64_t>(value);
    }
    // A dash in a digit's place is skipped above, so only the count shows it.
    return digits == 32 ? guid : Guid();
}

std::string Guid::ToText() const {
    std::string text(36, '-');
    int digit = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (i == 8 || i == 13 || i == 18 || i == 23) continue;
        // Digit 0 comes from the top four bits (shift 60), digit 15 from the lowest, and digit 16
        // starts again at the top of Low.
        text[i] = "0123456789abcdef"[(digit < 16 ? High : Low) >> (60 - digit % 16 * 4) & 15];
        ++digit;
    }
    return text;
}

std::string TextForm<Guid>::ToText(const Guid& value) { return value.ToText(); }
Guid TextForm<Guid>::FromText(std::string_view text) {
    const Guid guid = Guid::Parse(text);
    // The all-zero GUID parses as empty too, so its exact text is let through.
    if (guid.IsEmpty() && text != Guid().ToText()) throw FormatError("\"" + std::string(text) + "\" is no GUID");
    return guid;
}

}
