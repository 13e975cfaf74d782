/*
 * Passes the lists of functions, indexes, urgent functions and queries on to the backend, and
 * holds the small readers that the server's functions share. The lists register in their
 * constructors, so declaring a static one is enough. The readers answer a missing or mistyped
 * member with zero, false or an empty text, while ReadMap refuses what it can't use.
 */
#include "server/Server.h"

#include "engine/object/Guid.h"

#include <algorithm>
#include <random>

namespace Server {

Functions::Functions(
    std::initializer_list<std::pair<const char*, Engine::CloudBackend::Function>> functions, Access access, std::size_t longestRequest) {
    for (const auto& [name, function] : functions) Engine::CloudBackend::AddFunction(name, function, access, longestRequest);
}

Indexes::Indexes(std::initializer_list<Engine::DocumentIndex> indexes) {
    for (const Engine::DocumentIndex& index : indexes) Engine::CloudBackend::AddIndex(index);
}

Urgent::Urgent(std::initializer_list<const char*> functions) {
    for (const char* function : functions) Engine::CloudBackend::AddUrgent(function);
}

Queries::Queries(std::initializer_list<Query> queries) {
    for (const Query& query : queries) Engine::CloudBackend::AddQuery(query.Collection, query.Path, query.Time, query.Whose);
}

// A caller can't tell a missing number from a real 0.
std::int64_t IntegerOf(const Value& map, std::string_view path) {
    const Value* value = map.FindPath(path);
    return value && value->Integer() ? *value->Integer() : 0;
}

bool IsTrue(const Value& map, std::string_view key) {
    const Value* value = map.Find(key);
    return value && value->Bool() && *value->Bool();
}

bool HasText(const Value& map, std::string_view key, std::string_view text) {
    const Value* list = map.Find(key);
    return list && list->AsList() &&
        std::ranges::any_of(*list->AsList(), [&](const Value& one) { return one.Text() && *one.Text() == text; });
}

std::string NumberOfQuestion(const Request& request) {
    // Parsing and writing it again gives one spelling for the same number, so texts can be
    // compared.
    const auto number = Engine::Guid::Parse(TextOf(request.Payload, "question"));
    return number.IsEmpty() ? "" : number.ToText();
}
bool IsAskedAgain(const Request& request, const Value& given) {
    const std::string number = NumberOfQuestion(request);
    // Without the check for empty, two requests without a number would pass for the same question.
    return !number.empty() && number == TextOf(given, "question");
}

// Plain values count as a level too: with 1 level, {"a": {"b": 1}} is too deep, as the 1 is
// reached at -1. Stopping there also bounds the recursion itself.
static bool IsDeeperThan(const Value& value, int levels) {
    if (levels < 0) return true;
    const auto isDeep = [levels](const Value& inner) { return IsDeeperThan(inner, levels - 1); };
    if (const auto* list = value.AsList()) return std::ranges::any_of(*list, isDeep);
    return std::ranges::any_of(value.EntriesOfMap(), [&](const auto& entry) { return isDeep(entry.second); });
}

Value ReadMap(const Request& request, std::string_view key, std::size_t mostBytes, std::size_t mostValues) {
    constexpr int DeepestNesting = 32;
    const std::string& text = request.Text(key, mostBytes);
    Value value;
    try {
        value = Value::FromJson(text, mostValues);
    } catch (const Engine::FormatError&) {
        // Refused below.
    }
    // A text that failed to parse has left the value null, so it is refused here with the same
    // words.
    if (!value.IsMap() || IsDeeperThan(value, DeepestNesting)) throw Refusal("\"" + std::string(key) + "\" can't be read.");
    return value;
}

std::int64_t RandomBelow(std::int64_t end) {
    static std::random_device device;
    // Both bounds of the distribution are included: 8 gives 0 to 7. The end must be at least 1.
    return std::uniform_int_distribution<std::int64_t>(0, end - 1)(device);
}

}
