#include "engine/cloud/CloudQuery.h"

#include "engine/object/Reflect.h"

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

std::vector<std::pair<std::string, std::string>> CloudQuery::WantedTexts() const {
    std::vector<std::pair<std::string, std::string>> texts;
    for (const Filter& filter : _filters)
        if (filter.Kind == Test::Equal) texts.emplace_back(filter.Path, *filter.Wanted.Text());
    return texts;
}

void CloudQuery::FixTimes(std::int64_t now) {
    for (Filter& filter : _filters)
        if (filter.Kind == Test::NotOlderThan) filter = {filter.Path, Test::AtLeast, now - *filter.Wanted.Integer()};
}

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
    if (!left || !right) return left && !right;
    const bool isText = left->Text() && right->Text();
    const bool isLess = isText ? *left->Text() < *right->Text() : left->Number() < right->Number();
    const bool isGreater = isText ? *left->Text() > *right->Text() : left->Number() > right->Number();
    return _isDescending ? isGreater : isLess;
}

}
