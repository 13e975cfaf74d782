/*
 * Describes which documents are wanted, tests and orders them, and carries queries and snapshots
 * through the network. A document must pass every filter. Ages are relative until FixTimes turns
 * them into fixed bounds, so on the backend AskedBefore comes first, then FixTimes, and only then
 * Matches. The network form is made of lists that hold the numbers of the enums, and reading
 * checks each part before it is used.
 */
#include "engine/cloud/CloudQuery.h"

#include "engine/object/Error.h"
#include "engine/object/Reflect.h"

#include <algorithm>

REFLECT_ENUM(Engine::DocumentChange::Kind, Added, Modified, Removed)

namespace Engine {

CloudQuery& CloudQuery::Equal(std::string path, std::string text) {
    _filters.push_back({std::move(path), Test::Equal, std::move(text)});
    return *this;
}

CloudQuery& CloudQuery::AtLeast(std::string path, std::int64_t number) {
    _filters.push_back({std::move(path), Test::AtLeast, number});
    return *this;
}

CloudQuery& CloudQuery::NotOlderThan(std::string path, std::int64_t milliseconds) {
    _filters.push_back({std::move(path), Test::NotOlderThan, milliseconds});
    return *this;
}

CloudQuery& CloudQuery::OrderBy(std::string path, bool isDescending) {
    _orderBy = std::move(path);
    _isDescending = isDescending;
    return *this;
}

CloudQuery& CloudQuery::First(int count, std::string path, bool isDescending) {
    // This limit isn't part of ToValue, so a query that came through the network has none.
    _first = {count, std::move(path), isDescending};
    return *this;
}

std::vector<std::pair<std::string, std::string>> CloudQuery::WantedTexts() const {
    std::vector<std::pair<std::string, std::string>> texts;
    for (const Filter& filter : _filters)
        if (filter.Kind == Test::Equal) texts.emplace_back(filter.Path, *filter.Wanted.Text());
    return texts;
}

// Filters for equal texts don't count here, and neither does a missing order. With a filter on
// "channel" for a text and both a time and the order on "timestamp", this is true for "timestamp"
// alone.
bool CloudQuery::IsOtherwiseAbout(const std::string& path) const {
    return (_orderBy.empty() || _orderBy == path) &&
        std::ranges::all_of(_filters, [&](const Filter& filter) { return filter.Kind == Test::Equal || filter.Path == path; });
}

// Lengthens the allowed age by the delay, so that the bound stays where it would have been. An age
// of 60,000 asked for 5,000 ago becomes 65,000. After FixTimes there is no such filter left, and
// this does nothing.
void CloudQuery::AskedBefore(std::int64_t milliseconds) {
    for (Filter& filter : _filters)
        if (filter.Kind == Test::NotOlderThan) filter.Wanted = *filter.Wanted.Integer() + milliseconds;
}

void CloudQuery::FixTimes(std::int64_t now) {
    // With now at 1,000,000 an age of 60,000 becomes at least 940,000. As the kind changes too, a
    // second call moves nothing.
    for (Filter& filter : _filters)
        if (filter.Kind == Test::NotOlderThan) filter = {filter.Path, Test::AtLeast, now - *filter.Wanted.Integer()};
}

// A document without the path fails, and so does one whose value there is no integer when a number
// is wanted. A filter that FixTimes hasn't seen would compare the time with the age itself.
bool CloudQuery::Matches(const Value& document) const {
    for (const Filter& filter : _filters) {
        const Value* value = document.FindPath(filter.Path);
        if (!value) return false;
        if (filter.Kind == Test::Equal ? *value != filter.Wanted : !value->Integer() || *value->Integer() < *filter.Wanted.Integer())
            return false;
    }
    return true;
}

bool CloudQuery::IsBefore(const Value& a, const Value& b) const {
    const Value *left = a.FindPath(_orderBy), *right = b.FindPath(_orderBy);
    // Documents without the value come last in either direction, and two of them count as equal.
    if (!left || !right) return left && !right;
    const bool isText = left->Text() && right->Text();
    const bool isLess = isText ? *left->Text() < *right->Text() : left->Number() < right->Number();
    // Descending needs its own comparison: the opposite of "less" would put equal values before
    // each other, which sorting doesn't allow.
    const bool isGreater = isText ? *left->Text() > *right->Text() : left->Number() > right->Number();
    return _isDescending ? isGreater : isLess;
}

void CloudQuery::Sort(DocumentSnapshot& snapshot) const {
    if (!IsOrdered()) return;
    std::ranges::stable_sort(
        snapshot.Changes, [this](const DocumentChange& a, const DocumentChange& b) { return IsBefore(a.Document, b.Document); });
}

// --- through the network ---

// {"collection": "ChatMessages", "filters": [[0, "channel", "town"], [2, "timestamp", 0]], "orderBy": "timestamp", "isDescending": true}
Value CloudQuery::ToValue() const {
    Value::List filters;
    // The order of the enumerators in Test is part of the network form, so both ends must agree on
    // it.
    for (const Filter& filter : _filters) filters.push_back(Value::List{static_cast<int>(filter.Kind), filter.Path, filter.Wanted});
    return Value::MapOf(
        {{"collection", _collection}, {"filters", std::move(filters)}, {"orderBy", _orderBy}, {"isDescending", _isDescending}});
}

// The list still belongs to the value, which must outlive the reference.
static const Value::List& ListOf(const Value& value, std::size_t size) {
    const auto* list = value.AsList();
    if (!list || list->size() != size) throw FormatError("a list is not as long as it must be");
    return *list;
}

static bool IsTime(const Value& value) {
    constexpr std::int64_t Last = 1'000'000'000'000'000;  // nobody lives that long, and sums of two can be computed
    return value.Integer() && *value.Integer() >= -Last && *value.Integer() <= Last;
}

CloudQuery CloudQuery::FromValue(const Value& value) {
    CloudQuery query(TextOf(value, "collection"));
    constexpr std::size_t MostFilters = 5;  // games need two
    const Value *filters = value.Find("filters"), *isDescending = value.Find("isDescending");
    if (!filters || !filters->AsList() || filters->AsList()->size() > MostFilters || !isDescending || !isDescending->Bool())
        throw FormatError("a query can't be read");
    for (const Value& each : *filters->AsList()) {
        const auto& parts = ListOf(each, 3);
        // Whatever is no integer becomes -1 and is refused below, before the number is cast to the
        // enum.
        const std::int64_t kind = parts[0].Integer() ? *parts[0].Integer() : -1;
        const bool isFit = kind == static_cast<int>(Test::Equal) ? parts[2].Text() != nullptr : IsTime(parts[2]);
        if (kind < 0 || kind > static_cast<int>(Test::NotOlderThan) || !parts[1].Text() || !isFit)
            throw FormatError("a query can't be read");
        query._filters.push_back({*parts[1].Text(), static_cast<Test>(kind), parts[2]});
    }
    return query.OrderBy(TextOf(value, "orderBy"), *isDescending->Bool());
}

// [[0, "its id", {...}], ...]
Value DocumentSnapshot::ToValue() const {
    Value::List changes;
    for (const DocumentChange& change : Changes)
        changes.push_back(Value::List{static_cast<int>(change.Change), change.Id, change.Document});
    return changes;
}

// Whether a snapshot came from a cache isn't sent, so it reads as false here.
DocumentSnapshot DocumentSnapshot::FromValue(const Value& value) {
    if (!value.AsList()) throw FormatError("a snapshot can't be read");
    DocumentSnapshot snapshot;
    for (const Value& each : *value.AsList()) {
        const auto& parts = ListOf(each, 3);
        const std::int64_t kind = parts[0].Integer() ? *parts[0].Integer() : -1;
        if (kind < 0 || kind > static_cast<int>(DocumentChange::Kind::Removed) || !parts[1].Text())
            throw FormatError("a change can't be read");
        snapshot.Changes.push_back({static_cast<DocumentChange::Kind>(kind), *parts[1].Text(), parts[2]});
    }
    return snapshot;
}

}
