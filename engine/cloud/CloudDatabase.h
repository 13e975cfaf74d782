#pragma once
#include "engine/cloud/CloudQuery.h"
#include "engine/object/Error.h"

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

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

// The embedded backend's memory: documents in collections, in one file that several running games share. One thread uses it.
// Anybody may have written there: a document that can't be read is reported once, and is as good as none.
class CloudDatabase {
public:
    // Only its owner may read the file.
    explicit CloudDatabase(const std::string& path);
    ~CloudDatabase();
    CloudDatabase(const CloudDatabase&) = delete;
    CloudDatabase& operator=(const CloudDatabase&) = delete;

    // Everything inside happens together or, when an error leaves it, not at all. Other games wait meanwhile.
    void Change(const std::function<void()>& action);
    // Everything inside sees the same state, whatever others write.
    void Look(const std::function<void()>& action);

    // Null when there is no such document.
    Value Get(const std::string& collection, const std::string& id);
    void Set(const std::string& collection, const std::string& id, const Value& document);
    void Delete(const std::string& collection, const std::string& id);
    // In the query's order, else by id.
    std::vector<Document> Find(const CloudQuery& query);
    // Documents that are often looked for by a text of theirs are then found at once, however many others there are.
    void AddIndex(const std::string& collection, const std::string& path);

    // True once after anything was written, here or by another game.
    bool HasChanged();
    // What was written last isn't known yet: it will be true once more.
    void ForgetLastLook() { _hasWritten = true; }
    // The number of the last write, and the documents of a collection that were written after one. Deleted ones are null.
    std::int64_t LastChange();
    std::vector<Document> ChangedSince(const std::string& collection, std::int64_t change);

private:
    class Statement;
    Statement Prepare(const std::string& sql);
    void Run(const std::string& sql);
    void InTransaction(const char* begin, const std::function<void()>& action);
    void Write(const std::string& collection, const std::string& id, const std::string* text);

    Value Read(const std::string& collection, const std::string& id, const std::string& text);

    struct Close {
        void operator()(sqlite3* file) const;
    };
    std::unique_ptr<sqlite3, Close> _file;
    std::unordered_map<std::string, sqlite3_stmt*> _statements;
    std::set<std::string> _reported;
    std::int64_t _seenVersion = -1;
    bool _hasWritten = true;
};

}
