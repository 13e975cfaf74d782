/*
 * Turns the texts that a kind of database stores into documents and back. Reads end in Parse, so
 * that a document which can't be read comes out as null instead of breaking the caller.
 */
#include "engine/cloud/CloudDatabase.h"

#include "engine/object/Guard.h"

#include <algorithm>

namespace Engine {

Value CloudDatabase::Parse(const std::string& collection, const Row& row) {
    if (!row.Text) return {};
    try {
        return Value::FromJson(*row.Text);
    } catch (const FormatError& error) {
        // Whoever reads a session's name in a log could use it.
        const std::string name = collection + (collection == "Sessions" ? "" : "/" + row.Id);
        // The insertion fails for a name that is already there, which keeps a second report away.
        // Sessions share one name.
        if (_reported.insert(name).second) Errors::Report(error, "the document " + name);
        return {};
    }
}

Value CloudDatabase::Get(const std::string& collection, const std::string& id) { return Parse(collection, {id, Read(collection, id)}); }

void CloudDatabase::Set(const std::string& collection, const std::string& id, const Value& document) {
    Write(collection, id, document.ToJson());
}

void CloudDatabase::Delete(const std::string& collection, const std::string& id) {
    // Deleting what isn't there writes nothing, so it doesn't count as a change.
    if (Read(collection, id)) Write(collection, id, std::nullopt);
}

std::vector<Document> CloudDatabase::Find(const CloudQuery& query) {
    std::vector<Document> found;
    for (const Row& row : ReadAll(query)) {
        Document document{row.Id, Parse(query.Collection(), row)};
        // ReadAll narrows by texts only, so times and numbers are tested here.
        if (!document.Data.IsNull() && query.Matches(document.Data)) found.push_back(std::move(document));
    }
    if (query.IsOrdered())
        std::ranges::stable_sort(found, [&](const Document& a, const Document& b) { return query.IsBefore(a.Data, b.Data); });
    return found;
}

std::vector<Document> CloudDatabase::ChangedSince(const std::string& collection, std::int64_t change) {
    std::vector<Document> changed;
    // Null ones stay in, unlike in Find: they tell of deletions.
    for (const Row& row : ReadChanged(collection, change)) changed.push_back({row.Id, Parse(collection, row)});
    return changed;
}

}
