#include "engine/cloud/FileDatabase.h"

#include "engine/object/Log.h"

#include <sqlite3.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>

namespace Engine {

namespace {

// It won't be read tomorrow either, unlike one that is locked or on a device without room.
class DamagedDatabase : public DatabaseError {
public:
    using DatabaseError::DatabaseError;
};

[[noreturn]] void Fail(sqlite3* file) {
    const int code = sqlite3_errcode(file);
    if (code == SQLITE_NOTADB || code == SQLITE_CORRUPT) throw DamagedDatabase(sqlite3_errmsg(file));
    throw DatabaseError(sqlite3_errmsg(file));
}

void Execute(sqlite3* file, const char* sql, int (*onRow)(void*, int, char**, char**) = nullptr, void* argument = nullptr) {
    if (sqlite3_exec(file, sql, onRow, argument, nullptr) != SQLITE_OK) Fail(file);
}

void RefuseDamage(sqlite3* file) {
    std::string found;
    const auto read = [](void* result, int, char** values, char**) {
        *static_cast<std::string*>(result) = values[0];
        return 0;
    };
    Execute(file, "PRAGMA quick_check(1)", read, &found);
    if (found != "ok") throw DamagedDatabase(found);
}

// With its journals, which would find their way into the next one.
void PutAside(const std::string& path) {
    for (const char* const part : {"", "-wal", "-shm", "-journal"}) {
        std::filesystem::remove(path + ".unreadable" + part);
        if (std::filesystem::exists(path + part)) std::filesystem::rename(path + part, path + ".unreadable" + part);
    }
}

}

// Who writes into a file. SQLite lets those who wait look now and then whether it is free: beside somebody who writes all the time they may wait
// for seconds. So within a process they stand in line.
class FileDatabase::Line {
public:
    static std::shared_ptr<Line> For(const std::string& path) {
        static std::mutex mutex;
        static auto& lines = *new std::map<std::string, std::weak_ptr<Line>>();
        const std::lock_guard lock(mutex);
        std::shared_ptr<Line> line = lines[path].lock();
        if (!line) lines[path] = line = std::make_shared<Line>();
        return line;
    }
    void lock() {
        const unsigned place = _last++;
        for (unsigned served = _served; served != place; served = _served) _served.wait(served);
    }
    void unlock() {
        ++_served;
        _served.notify_all();
    }

private:
    std::atomic<unsigned> _last = 0, _served = 0;
};

// A prepared statement with its arguments; ready for the next use when this ends.
class FileDatabase::Statement {
public:
    Statement(sqlite3* file, sqlite3_stmt* statement) : _file(file), _statement(statement) {}
    Statement(const Statement&) = delete;
    ~Statement() {
        sqlite3_reset(_statement);
        sqlite3_clear_bindings(_statement);
    }

    Statement& With(int place, const std::string& text) {
        sqlite3_bind_text(_statement, place, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
        return *this;
    }
    Statement& With(int place, std::int64_t number) {
        sqlite3_bind_int64(_statement, place, number);
        return *this;
    }
    // True while there is a row.
    bool Step() {
        const int result = sqlite3_step(_statement);
        if (result != SQLITE_ROW && result != SQLITE_DONE) Fail(_file);
        return result == SQLITE_ROW;
    }
    bool IsNull(int column) const { return sqlite3_column_type(_statement, column) == SQLITE_NULL; }
    std::int64_t Number(int column) const { return sqlite3_column_int64(_statement, column); }
    std::string Text(int column) const {
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(_statement, column));
        return {text, static_cast<std::size_t>(sqlite3_column_bytes(_statement, column))};
    }

private:
    sqlite3* _file;
    sqlite3_stmt* _statement;
};

void FileDatabase::Close::operator()(sqlite3* file) const { sqlite3_close(file); }

FileDatabase::FileDatabase(const std::string& path, Journal journal) : _line(Line::For(path)) {
    try {
        Open(path, journal);
    } catch (const DamagedDatabase& damage) {
        // Else nobody who plays here could ever meet others again.
        Log::Warning("{0} is damaged ({1}). It is put aside, and a new one begins.", path, damage.what());
        _file.reset();
        PutAside(path);
        Open(path, journal);
    }
}

void FileDatabase::Open(const std::string& path, Journal journal) {
    // It holds what lets people in. One that is there isn't opened here: closing it would end the locks of whoever else uses it in this process.
    if (!std::filesystem::exists(path)) std::ofstream(path, std::ios::app).close();
    std::error_code ignored;  // a folder that knows no owners
    std::filesystem::permissions(path, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write, ignored);
    sqlite3* file = nullptr;
    const int result = sqlite3_open(path.c_str(), &file);
    _file.reset(file);
    if (result != SQLITE_OK) throw DatabaseError(sqlite3_errmsg(file));
    sqlite3_busy_timeout(file, 10'000);
    // Of two games that begin a new folder at the same moment one is refused here, whatever time it was given.
    const char* const mode = journal == Journal::Quick ? "PRAGMA journal_mode = WAL" : "PRAGMA journal_mode = TRUNCATE";
    for (int tries = 0; sqlite3_exec(file, mode, nullptr, nullptr, nullptr) == SQLITE_BUSY && tries < 1000; ++tries) sqlite3_sleep(10);
    RefuseDamage(file);
    Run("PRAGMA synchronous = NORMAL");
    Change([this] {
        // A deleted document stays as a row without text, so that other games learn of it. It needs the hidden numbers of its rows: without them
        // whoever looks for a name reads whole texts on his way, and few large ones slow everybody down.
        Run("CREATE TABLE IF NOT EXISTS documents (collection TEXT, id TEXT, text TEXT, change INTEGER, PRIMARY KEY (collection, id))");
        Run("CREATE INDEX IF NOT EXISTS changes ON documents (collection, change)");
        Run("CREATE TABLE IF NOT EXISTS last_change (number INTEGER)");
        Run("INSERT INTO last_change SELECT 0 WHERE NOT EXISTS (SELECT * FROM last_change)");
        Run("CREATE INDEX IF NOT EXISTS deletions ON documents (change) WHERE text IS NULL");
    });
}

FileDatabase::~FileDatabase() {
    for (const auto& [sql, statement] : _statements) sqlite3_finalize(statement);
}

FileDatabase::Statement FileDatabase::Prepare(const std::string& sql) {
    sqlite3_stmt*& statement = _statements[sql];
    if (!statement && sqlite3_prepare_v3(_file.get(), sql.c_str(), -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr) != SQLITE_OK)
        Fail(_file.get());
    return {_file.get(), statement};
}

void FileDatabase::Run(const std::string& sql) { Execute(_file.get(), sql.c_str()); }

void FileDatabase::Change(const std::function<void()>& action) {
    const std::lock_guard place(*_line);
    InTransaction("BEGIN IMMEDIATE", action);
}
void FileDatabase::Look(const std::function<void()>& action) { InTransaction("BEGIN", action); }

void FileDatabase::InTransaction(const char* begin, const std::function<void()>& action) {
    Run(begin);
    try {
        action();
        Run("COMMIT");
    } catch (...) {
        sqlite3_exec(_file.get(), "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
}

std::optional<std::string> FileDatabase::Read(const std::string& collection, const std::string& id) {
    auto row = Prepare("SELECT text FROM documents WHERE collection = ? AND id = ? AND text IS NOT NULL");
    return row.With(1, collection).With(2, id).Step() ? std::optional(row.Text(0)) : std::nullopt;
}

// In whole pages, as the file has them: a document that grows a little needs no more room.
static std::int64_t RoomFor(std::int64_t size) {
    constexpr std::int64_t Page = 4096;
    return (size + Page - 1) / Page * Page;
}

void FileDatabase::Write(const std::string& collection, const std::string& id, const std::optional<std::string>& text) {
    {
        auto before = Prepare("SELECT length(CAST(text AS BLOB)) FROM documents WHERE collection = ? AND id = ?");
        if (before.With(1, collection).With(2, id).Step()) _growth -= RoomFor(before.Number(0));
        if (text) _growth += RoomFor(std::ssize(*text));
    }
    Prepare("UPDATE last_change SET number = number + 1").Step();
    auto row = Prepare(
        "INSERT INTO documents SELECT ?, ?, ?, number FROM last_change WHERE true "
        "ON CONFLICT DO UPDATE SET text = excluded.text, change = excluded.change");
    row.With(1, collection).With(2, id);
    if (text) row.With(3, *text);
    row.Step();
    _hasWritten = true;
}

// A text inside a document; null for documents that can't be read. An index is used where a condition has the same words.
static std::string TextAt(const std::string& path) { return "CASE WHEN json_valid(text) THEN json_extract(text, '$." + path + "') END"; }
static std::string NumberAt(const std::string& path) {
    const std::string place = "(text, '$." + path + "')";
    return "CASE WHEN json_valid(text) THEN CASE json_type" + place + " WHEN 'integer' THEN json_extract" + place + " ELSE 0 END END";
}
static std::string In(const std::string& collection) { return "collection = '" + collection + "' AND text IS NOT NULL"; }

void FileDatabase::AddIndex(const DocumentIndex& index) {
    const std::string text = index.Text.empty() ? "" : TextAt(index.Text) + ", ";
    const std::string number = index.Number.empty() ? "" : NumberAt(index.Number) + ", ";
    Run("CREATE INDEX IF NOT EXISTS \"" + index.Name() + "\" ON documents (" + text + number + "id) WHERE " + In(index.Collection));
    _indexes.insert(index.Name());
}

std::vector<FileDatabase::Row> FileDatabase::ReadAll(const CloudQuery& query) {
    const auto texts = query.WantedTexts();
    const auto& [count, path, isDescending] = query.FirstOnes();
    // SQLite itself can't tell how much an index spares: it would rather walk the whole collection in its order.
    const std::string index = DocumentIndex{query.Collection(), texts.empty() ? "" : texts[0].first, path}.Name();
    std::string sql = "SELECT id, text FROM documents" + (_indexes.contains(index) ? " INDEXED BY \"" + index + "\"" : "") + " WHERE " +
        In(query.Collection());
    for (const auto& [place, text] : texts) sql += " AND " + TextAt(place) + " = ?";
    if (count > 0) {
        const std::string number = NumberAt(path), down = isDescending ? " DESC" : "";
        sql += " AND " + number + " IS NOT NULL ORDER BY " + number + down + ", id" + down + " LIMIT " + std::to_string(count);
    } else sql += " ORDER BY id";
    auto row = Prepare(sql);
    for (std::size_t i = 0; i < texts.size(); ++i) row.With(static_cast<int>(i) + 1, texts[i].second);
    std::vector<Row> rows;
    while (row.Step()) rows.push_back({row.Text(0), row.Text(1)});
    return rows;
}

std::int64_t FileDatabase::Number(const std::string& sql) {
    auto row = Prepare(sql);
    row.Step();
    return row.Number(0);
}

std::uintmax_t FileDatabase::FreeInside() {
    return static_cast<std::uintmax_t>(Number("PRAGMA freelist_count") * Number("PRAGMA page_size"));
}

bool FileDatabase::HasChanged() {
    const std::int64_t version = Number("PRAGMA data_version");  // changes with the writes of others only
    const bool hasChanged = _hasWritten || version != _seenVersion;
    _seenVersion = version;
    _hasWritten = false;
    return hasChanged;
}

std::int64_t FileDatabase::LastChange() { return Number("SELECT number FROM last_change"); }

bool FileDatabase::ForgetDeletions(int count) {
    auto rows = Prepare(
        "DELETE FROM documents WHERE (collection, id) IN (SELECT collection, id FROM documents "
        "WHERE text IS NULL AND change < (SELECT number FROM last_change) - 10000 ORDER BY change LIMIT ?)");
    rows.With(1, std::int64_t{count}).Step();
    return sqlite3_changes(_file.get()) == count;
}

std::vector<FileDatabase::Row> FileDatabase::ReadChanged(const std::string& collection, std::int64_t change) {
    auto row = Prepare("SELECT id, text FROM documents WHERE collection = ? AND change > ? ORDER BY change");
    row.With(1, collection).With(2, change);
    std::vector<Row> rows;
    while (row.Step()) rows.push_back({row.Text(0), row.IsNull(1) ? std::nullopt : std::optional(row.Text(1))});
    return rows;
}

}
