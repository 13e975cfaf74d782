#pragma once
#include "engine/cloud/CloudDatabase.h"

#include <memory>
#include <set>
#include <unordered_map>

struct sqlite3;
struct sqlite3_stmt;

namespace Engine {

// In one file, which several running games may use.
class FileDatabase final : public CloudDatabase {
public:
    // Quick: writes are done before they are on the device, and games share a piece of memory. Whoever writes into that ends all of them, so
    // where others come and go, each write takes some milliseconds.
    enum class Journal { Quick, Safe };
    // Only its owner may read the file. What is no database, or a damaged one, is put aside as "<path>.unreadable", and a new one begins.
    explicit FileDatabase(const std::string& path, Journal journal = Journal::Quick);
    ~FileDatabase() override;

    void Change(const std::function<void()>& action) override;
    void Look(const std::function<void()>& action) override;
    void AddIndex(const DocumentIndex& index) override;
    bool HasChanged() override;
    void ForgetLastLook() override { _hasWritten = true; }
    std::int64_t LastChange() override;
    std::int64_t Growth() override { return _growth; }
    std::uintmax_t FreeInside() override;
    bool ForgetDeletions(int count) override;

private:
    void Open(const std::string& path, Journal journal);
    class Statement;
    Statement Prepare(const std::string& sql);
    void Run(const std::string& sql);
    std::int64_t Number(const std::string& sql);
    void InTransaction(const char* begin, const std::function<void()>& action);

    std::optional<std::string> Read(const std::string& collection, const std::string& id) override;
    std::vector<Row> ReadAll(const CloudQuery& query) override;
    std::vector<Row> ReadChanged(const std::string& collection, std::int64_t change) override;
    void Write(const std::string& collection, const std::string& id, const std::optional<std::string>& text) override;

    class Line;
    const std::shared_ptr<Line> _line;
    struct Close {
        void operator()(sqlite3* file) const;
    };
    std::unique_ptr<sqlite3, Close> _file;
    std::unordered_map<std::string, sqlite3_stmt*> _statements;
    std::set<std::string> _indexes;  // their names
    std::int64_t _seenVersion = -1, _growth = 0;
    bool _hasWritten = true;
};

}
