#include "engine/cloud/FileDatabase.h"

#include <sqlite3.h>

#include <filesystem>
#include <fstream>

namespace Engine {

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
        if (result != SQLITE_ROW && result != SQLITE_DONE) throw DatabaseError(sqlite3_errmsg(_file));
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

// Else nobody who plays here could ever meet others again. One that can't be read now is left alone.
static void PutAsideWhatIsNoDatabase(const std::string& path) {
    static constexpr std::string_view Beginning("SQLite format 3\0", 16);
    std::string first(Beginning.size(), '\0');
    std::ifstream file(path, std::ios::binary);
    file.read(first.data(), std::ssize(first));
    if (file.gcount() > 0 && first != Beginning) std::filesystem::rename(path, path + ".unreadable");
}

FileDatabase::FileDatabase(const std::string& path, Journal journal) {
    PutAsideWhatIsNoDatabase(path);
    // It holds what lets people in.
    std::ofstream(path, std::ios::app).close();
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
    Run("PRAGMA synchronous = NORMAL");
    Change([this] {
        // A deleted document stays as a row without text, so that other games learn of it.
        Run("CREATE TABLE IF NOT EXISTS documents (collection TEXT, id TEXT, text TEXT, change INTEGER, PRIMARY KEY (collection, id)) "
            "WITHOUT ROWID");
        Run("CREATE INDEX IF NOT EXISTS changes ON documents (collection, change)");
        Run("CREATE TABLE IF NOT EXISTS last_change (number INTEGER)");
        Run("INSERT INTO last_change SELECT 0 WHERE NOT EXISTS (SELECT * FROM last_change)");
        Run("DELETE FROM documents WHERE text IS NULL AND change < (SELECT number FROM last_change) - 10000");
    });
}

FileDatabase::~FileDatabase() {
    for (const auto& [sql, statement] : _statements) sqlite3_finalize(statement);
}

FileDatabase::Statement FileDatabase::Prepare(const std::string& sql) {
    sqlite3_stmt*& statement = _statements[sql];
    if (!statement && sqlite3_prepare_v3(_file.get(), sql.c_str(), -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr) != SQLITE_OK)
        throw DatabaseError(sqlite3_errmsg(_file.get()));
    return {_file.get(), statement};
}

void FileDatabase::Run(const std::string& sql) {
    if (sqlite3_exec(_file.get(), sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) throw DatabaseError(sqlite3_errmsg(_file.get()));
}

void FileDatabase::Change(const std::function<void()>& action) { InTransaction("BEGIN IMMEDIATE", action); }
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

void FileDatabase::Write(const std::string& collection, const std::string& id, const std::optional<std::string>& text) {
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
static std::string In(const std::string& collection) { return "collection = '" + collection + "' AND text IS NOT NULL"; }

void FileDatabase::AddIndex(const std::string& collection, const std::string& path) {
    Run("CREATE INDEX IF NOT EXISTS \"" + collection + "." + path + "\" ON documents (" + TextAt(path) + ") WHERE " + In(collection));
}

std::vector<FileDatabase::Row> FileDatabase::ReadAll(
    const std::string& collection, const std::vector<std::pair<std::string, std::string>>& texts) {
    std::string sql = "SELECT id, text FROM documents WHERE " + In(collection);
    for (const auto& [path, text] : texts) sql += " AND " + TextAt(path) + " = ?";
    auto row = Prepare(sql + " ORDER BY id");
    for (std::size_t i = 0; i < texts.size(); ++i) row.With(static_cast<int>(i) + 1, texts[i].second);
    std::vector<Row> rows;
    while (row.Step()) rows.push_back({row.Text(0), row.Text(1)});
    return rows;
}

bool FileDatabase::HasChanged() {
    // This number changes with the writes of others only.
    auto row = Prepare("PRAGMA data_version");
    row.Step();
    const std::int64_t version = row.Number(0);
    const bool hasChanged = _hasWritten || version != _seenVersion;
    _seenVersion = version;
    _hasWritten = false;
    return hasChanged;
}

std::int64_t FileDatabase::LastChange() {
    auto row = Prepare("SELECT number FROM last_change");
    row.Step();
    return row.Number(0);
}

std::vector<FileDatabase::Row> FileDatabase::ReadChanged(const std::string& collection, std::int64_t change) {
    auto row = Prepare("SELECT id, text FROM documents WHERE collection = ? AND change > ? ORDER BY change");
    row.With(1, collection).With(2, change);
    std::vector<Row> rows;
    while (row.Step()) rows.push_back({row.Text(0), row.IsNull(1) ? std::nullopt : std::optional(row.Text(1))});
    return rows;
}

}
