#include "engine/cloud/LiveQueries.h"

#include <algorithm>

namespace Engine {

WatchedChanges LiveQueries::Begin(int number, CloudQuery query, const std::vector<Document>& documents) {
    End(number);
    WatchedChanges first{{number}, {}, true};
    Collection& collection = _collections[query.Collection()];
    for (const Document& document : documents) {
        first.Snapshot.Changes.push_back({DocumentChange::Kind::Added, document.Id, document.Data});
        collection.Seen.insert_or_assign(document.Id, document.Data);
    }
    const auto [path, text] = query.WantedTexts().at(0);
    collection.Wanted[path][text].insert(number);
    _queries.emplace(number, std::move(query));
    return first;
}

void LiveQueries::End(int number) {
    const auto query = _queries.find(number);
    if (query == _queries.end()) return;
    const auto collection = _collections.find(query->second.Collection());
    auto& wanted = collection->second.Wanted;
    const auto [path, text] = query->second.WantedTexts().at(0);
    auto& watches = wanted[path][text];
    watches.erase(number);
    if (watches.empty()) wanted[path].erase(text);
    if (wanted[path].empty()) wanted.erase(path);
    if (wanted.empty()) _collections.erase(collection);
    _queries.erase(query);
}

std::vector<std::string> LiveQueries::Collections() const {
    std::vector<std::string> names;
    for (const auto& [name, collection] : _collections) names.push_back(name);
    return names;
}

LiveQueries::Watches LiveQueries::Collection::WhoMayWant(const Value& document) const {
    Watches watches;
    for (const auto& [path, byText] : Wanted)
        if (const auto found = byText.find(TextOf(document, path)); found != byText.end())
            watches.insert(found->second.begin(), found->second.end());
    return watches;
}

std::vector<WatchedChanges> LiveQueries::Compare(const std::string& name, const std::vector<Document>& changed) {
    using Kind = DocumentChange::Kind;
    const auto found = _collections.find(name);
    if (found == _collections.end()) return {};
    Collection& collection = found->second;

    std::vector<Value> before;
    std::map<int, std::vector<std::pair<std::size_t, Kind>>> seen;  // of each watch, which documents have done what
    for (std::size_t i = 0; i < changed.size(); ++i) {
        const Value& now = changed[i].Data;
        const Value& last = before.emplace_back(std::exchange(collection.Seen[changed[i].Id], now));
        if (last == now) continue;
        Watches watches = collection.WhoMayWant(now);
        watches.merge(collection.WhoMayWant(last));
        bool isSeen = false;
        for (const int watch : watches) {
            const CloudQuery& query = _queries.at(watch);
            const bool was = !last.IsNull() && query.Matches(last), is = !now.IsNull() && query.Matches(now);
            if (was || is) seen[watch].emplace_back(i, !is ? Kind::Removed : was ? Kind::Modified : Kind::Added);
            isSeen |= is;
        }
        if (!isSeen) collection.Seen.erase(changed[i].Id);
    }

    // Those who see the same in the same order share it.
    std::map<std::pair<std::vector<std::pair<std::size_t, Kind>>, std::string>, WatchedChanges> shared;
    for (const auto& [watch, changes] : seen) {
        const CloudQuery& query = _queries.at(watch);
        WatchedChanges& result = shared[{changes, query.Order()}];
        result.Watches.push_back(watch);
        if (result.Watches.size() > 1) continue;
        for (const auto& [i, kind] : changes)
            result.Snapshot.Changes.push_back({kind, changed[i].Id, kind == Kind::Removed ? before[i] : changed[i].Data});
        query.Sort(result.Snapshot);
    }
    std::vector<WatchedChanges> results;
    for (auto& [changes, result] : shared) results.push_back(std::move(result));
    return results;
}

}
