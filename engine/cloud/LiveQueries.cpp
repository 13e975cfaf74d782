/*
 * Turns written documents into what each watch sees of them: added, modified or removed. Begin
 * files a watch under the first text its query wants, and Compare uses that filing to ask only the
 * watches that a document's old or new text leads to. Both work on the same record of documents as
 * they were last seen, which End trims once nobody wants them. Nothing here locks, so calls must
 * not overlap.
 */
#include "engine/cloud/LiveQueries.h"

#include <algorithm>

namespace Engine {

// The documents must not be newer than what Compare has had: See overwrites the last state for all
// watches, and Compare would then find no difference to tell the others. A number already in use
// is ended first.
WatchedChanges LiveQueries::Begin(int number, CloudQuery query, const std::vector<Document>& documents) {
    End(number);
    WatchedChanges first{{number}, {}, true};
    Collection& collection = _collections[query.Collection()];
    const auto [path, text] = query.WantedTexts().at(0);
    // Before the loop, since See files a document only under interests that already exist.
    collection.Wanted[path][text].Watches.insert(number);
    for (const Document& document : documents) {
        first.Snapshot.Changes.push_back({DocumentChange::Kind::Added, document.Id, document.Data});
        collection.See(document.Id, document.Data);
    }
    _queries.emplace(number, std::move(query));
    return first;
}

void LiveQueries::End(int number) {
    const auto query = _queries.find(number);
    if (query == _queries.end()) return;
    const auto collection = _collections.find(query->second.Collection());
    auto& wanted = collection->second.Wanted;
    const auto [path, text] = query->second.WantedTexts().at(0);
    auto& watches = wanted[path][text].Watches;
    watches.erase(number);
    if (watches.empty()) {
        // Moved out first, because the next line destroys the interest. Forget then no longer
        // finds it, and a document stays only if another interest still leads to it.
        const auto documents = std::move(wanted[path][text].Documents);
        wanted[path].erase(text);
        if (wanted[path].empty()) wanted.erase(path);
        for (const std::string& id : documents)
            if (const Value seen = collection->second.Forget(id); !collection->second.InterestsIn(seen).empty())
                collection->second.See(id, seen);
    }
    if (wanted.empty()) _collections.erase(collection);
    _queries.erase(query);
}

std::vector<std::string> LiveQueries::Collections() const {
    std::vector<std::string> names;
    for (const auto& [name, collection] : _collections) names.push_back(name);
    return names;
}

// One lookup for each path, however many watches there are. The pointers hold until their interest
// is erased.
std::vector<LiveQueries::Interest*> LiveQueries::Collection::InterestsIn(const Value& document) {
    std::vector<Interest*> interests;
    for (auto& [path, byText] : Wanted)
        if (const auto found = byText.find(TextOf(document, path)); found != byText.end()) interests.push_back(&found->second);
    return interests;
}

LiveQueries::Watches LiveQueries::Collection::WhoMayWant(const Value& document) {
    Watches watches;
    for (const Interest* interest : InterestsIn(document)) watches.insert(interest->Watches.begin(), interest->Watches.end());
    return watches;
}

void LiveQueries::Collection::See(const std::string& id, const Value& document) {
    // The old text may have led to other interests, and emplace wouldn't replace an entry that is
    // there.
    Forget(id);
    for (Interest* interest : InterestsIn(document)) interest->Documents.insert(id);
    Seen.emplace(id, document.ToJson());
}

Value LiveQueries::Collection::Forget(const std::string& id) {
    const auto seen = Seen.extract(id);
    if (!seen) return {};
    Value document = Value::FromJson(seen.mapped());
    for (Interest* interest : InterestsIn(document)) interest->Documents.erase(id);
    return document;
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
        // Forget takes the document out, so whatever somebody still sees has to be put back below.
        // Null means that nobody saw it.
        const Value& last = before.emplace_back(collection.Forget(changed[i].Id));
        if (last == now) {
            if (!now.IsNull()) collection.See(changed[i].Id, now);
            continue;
        }
        // A text that goes from "a" to "b" concerns both sides: watches of "a" may lose the
        // document, those of "b" may gain it.
        Watches watches = collection.WhoMayWant(now);
        watches.merge(collection.WhoMayWant(last));
        bool isSeen = false;
        for (const int watch : watches) {
            const CloudQuery& query = _queries.at(watch);
            const bool was = !last.IsNull() && query.Matches(last), is = !now.IsNull() && query.Matches(now);
            if (was || is) seen[watch].emplace_back(i, !is ? Kind::Removed : was ? Kind::Modified : Kind::Added);
            isSeen |= is;
        }
        // Seen by nobody, it stays forgotten, and if it matches later it counts as added.
        if (isSeen) collection.See(changed[i].Id, now);
    }

    // Those who see the same in the same order share it.
    std::map<std::pair<std::vector<std::pair<std::size_t, Kind>>, std::string>, WatchedChanges> shared;
    // If watches 3 and 7 both have document 0 as added, in the same order, the second finds the
    // result filled and only adds its number.
    for (const auto& [watch, changes] : seen) {
        const CloudQuery& query = _queries.at(watch);
        WatchedChanges& result = shared[{changes, query.Order()}];
        result.Watches.push_back(watch);
        if (result.Watches.size() > 1) continue;
        // A removed document comes as it was last seen, since it may be null by now.
        for (const auto& [i, kind] : changes)
            result.Snapshot.Changes.push_back({kind, changed[i].Id, kind == Kind::Removed ? before[i] : changed[i].Data});
        query.Sort(result.Snapshot);
    }
    std::vector<WatchedChanges> results;
    for (auto& [changes, result] : shared) results.push_back(std::move(result));
    return results;
}

}
