#pragma once
#include "engine/cloud/CloudQuery.h"
#include "engine/object/Error.h"

#include <functional>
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
class CloudDatabase {
public:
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

    // True once after anything was written, here or by another game.
    bool HasChanged();
    // The number of the last write, and the documents of a collection that were written after one. Deleted ones are null.
    std::int64_t LastChange();
    std::vector<Document> ChangedSince(const std::string& collection, std::int64_t change);

private:
    class Statement;
    Statement Prepare(const char* sql);
    void Run(const char* sql);
    void InTransaction(const char* begin, const std::function<void()>& action);
    void Write(const std::string& collection, const std::string& id, const std::string* text);

    sqlite3* _file = nullptr;
    std::unordered_map<const char*, sqlite3_stmt*> _statements;
    std::int64_t _seenVersion = -1;
    bool _hasWritten = true;
};

}
