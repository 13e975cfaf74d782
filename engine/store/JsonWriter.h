#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Engine {

// The tokens of a JSON text, appended to a string.
class JsonWriter {
public:
    void Null() { Text += "null"; }
    void Bool(bool value) { Text += value ? "true" : "false"; }
    void Integer(std::int64_t value);
    void Float(float value);
    void Double(double value);
    void String(std::string_view value);

    std::string Text;
};

}
