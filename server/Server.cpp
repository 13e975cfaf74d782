#include "server/Server.h"

#include <random>

namespace Server {

Functions::Functions(std::initializer_list<std::pair<const char*, Engine::CloudBackend::Function>> functions, Access access) {
    for (const auto& [name, function] : functions) Engine::CloudBackend::AddFunction(name, function, access);
}

std::string TextOf(const Value& map, std::string_view key) {
    const Value* value = map.Find(key);
    return value && value->Text() ? *value->Text() : "";
}

std::int64_t IntegerOf(const Value& map, std::string_view key) {
    const Value* value = map.Find(key);
    return value && value->Integer() ? *value->Integer() : 0;
}

bool IsTrue(const Value& map, std::string_view key) {
    const Value* value = map.Find(key);
    return value && value->Bool() && *value->Bool();
}

Value ReadMap(const Request& request, std::string_view key) {
    const std::string& text = request.Text(key);
    if (text.size() > 8'000'000) throw Refusal("\"" + std::string(key) + "\" is too large.");
    Value value;
    try {
        value = Value::FromJson(text);
    } catch (const Engine::FormatError&) {
        // Refused below.
    }
    if (!value.IsMap()) throw Refusal("\"" + std::string(key) + "\" can't be read.");
    return value;
}

std::int64_t RandomBelow(std::int64_t end) {
    static std::random_device device;
    return std::uniform_int_distribution<std::int64_t>(0, end - 1)(device);
}

}
