/*
 * Builds JSON text by appending one token per call to the public Text string; no method writes
 * commas, colons or brackets, so those have to be put into Text directly. Numbers go through
 * std::to_chars, which ignores the locale, and strings are escaped and repaired to valid UTF-8 on
 * the way.
 */
#include "engine/store/JsonWriter.h"

#include <unicode/utf8.h>

#include <charconv>
#include <cmath>

namespace Engine {

void JsonWriter::Integer(std::int64_t value) {
    char text[24];
    Text.append(text, std::to_chars(text, text + sizeof text, value).ptr);
}

// Writes the shortest digits that read back as the same T, so a float must not be widened first:
// 0.1f gives 0.1. A bare 3 becomes 3.0, while 1e+20 stays.
template <class T>
static void Append(std::string& text, T value) {
    // JSON has no such numbers, so they go out as quoted strings.
    if (!std::isfinite(value)) {
        text += std::isnan(value) ? "\"NaN\"" : value > 0 ? "\"Infinity\"" : "\"-Infinity\"";
        return;
    }
    char digits[40];
    const char* end = std::to_chars(digits, digits + sizeof digits, value).ptr;
    const std::string_view written(digits, static_cast<std::size_t>(end - digits));
    text += written;
    if (written.find_first_of(".e") == std::string_view::npos) text += ".0";
}

void JsonWriter::Float(float value) { Append(Text, value); }
void JsonWriter::Double(double value) { Append(Text, value); }

void JsonWriter::String(std::string_view value) {
    Text += '"';
    // Start of the run that is checked but not yet copied.
    std::size_t plain = 0;
    for (std::size_t i = 0; i < value.size(); ++i) {
        const auto c = static_cast<unsigned char>(value[i]);
        if (c >= 0x20 && c < 0x80 && c != '"' && c != '\\') continue;
        if (c >= 0x80) {
            // No reader takes a broken character, and a save that can't be read is lost.
            std::size_t next = i;
            UChar32 character;
            U8_NEXT(value.data(), next, value.size(), character);
            if (character < 0) {
                Text.append(value, plain, i - plain);
                Text += "\uFFFD";
                plain = next;
            }
            // A valid character stays in the run; ++i then steps to next.
            i = next - 1;
            continue;
        }
        Text.append(value, plain, i - plain);
        plain = i + 1;
        switch (c) {
            case '"': Text += "\\\""; break;
            case '\\': Text += "\\\\"; break;
            case '\n': Text += "\\n"; break;
            case '\r': Text += "\\r"; break;
            case '\t': Text += "\\t"; break;
            default:
                Text += "\\u00";
                Text += "0123456789abcdef"[c >> 4];
                Text += "0123456789abcdef"[c & 15];
        }
    }
    Text.append(value, plain, value.size() - plain);
    Text += '"';
}

}
