#pragma once
#include "engine/cloud/CloudQuery.h"
#include "engine/object/Error.h"

#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace Engine {

class DatabaseError : public Error {
public:
    using Error::Error;
    const char* KindName() const override { return "DatabaseError"; }
};

struct Document {
    std::string Id;
    Value Data;
};

// By what documents of a collection are found at once, however many others there are: by a text of theirs; the first ones by a number; or the
// first ones of those with the text.
struct DocumentIndex {
    std::string Collection, Text, Number = {};

    std::string Name() const { return Collection + (Text.empty() ? "" : "." + Text) + (Number.empty() ? "" : " by " + Number); }
};

// A backend's memory: documents in collections, which several backends may share. One thread uses it. Where they lie, each kind of it knows;
// it stores them as texts. Anybody may have written there: a document that can't be read is reported once, and is as good as none.
class CloudDatabase {
public:
    virtual ~CloudDatabase() = default;

    // Everything inside happens together or, when an error leaves it, not at all. Nobody decides on what is no longer true: others wait
    // meanwhile, or what is inside is begun anew.
    virtual void Change(const std::function<void()>& action) = 0;
    // Everything inside sees the same state, whatever others write.
    virtual void Look(const std::function<void()>& action) = 0;

    // Null when there is no such document.
    Value Get(const std::string& collection, const std::string& id);
    void Set(const std::string& collection, const std::string& id, const Value& document);
    void Delete(const std::string& collection, const std::string& id);
    // In the query's order, else by id.
    std::vector<Document> Find(const CloudQuery& query);
    virtual void AddIndex(const DocumentIndex& index) = 0;

    // True once after anything was written, here or by others.
    virtual bool HasChanged() = 0;
    // What was written last isn't known yet: it will be true once more.
    virtual void ForgetLastLook() = 0;
    // The number of the last write, and the documents of a collection that were written after one. Deleted ones are null.
    virtual std::int64_t LastChange() = 0;
    std::vector<Document> ChangedSince(const std::string& collection, std::int64_t change);
    // Within a change: what was deleted more than 10,000 changes ago has been told to everybody. Takes away the first rows of these; true when
    // there may be more.
    virtual bool ForgetDeletions(int count) = 0;

    // In bytes: what its documents have come to take since it was opened, and what is free within its own file. One that lies elsewhere tells
    // neither.
    virtual std::int64_t Growth() { return 0; }
    virtual std::uintmax_t FreeInside() { return 0; }

protected:
    struct Row {
        std::string Id;
        std::optional<std::string> Text;  // none: it was deleted, and stays as a row so that others learn of it
    };
    virtual std::optional<std::string> Read(const std::string& collection, const std::string& id) = 0;
    // Those that have the texts which the query wants: the first ones, if it says so, else all by id.
    virtual std::vector<Row> ReadAll(const CloudQuery& query) = 0;
    // In the order in which they were written.
    virtual std::vector<Row> ReadChanged(const std::string& collection, std::int64_t change) = 0;
    virtual void Write(const std::string& collection, const std::string& id, const std::optional<std::string>& text) = 0;

private:
    Value Parse(const std::string& collection, const Row& row);

    std::set<std::string> _reported;
};

}
