#include "engine/cloud/CloudDatabase.h"

#include "engine/object/Guard.h"

#include <sqlite3.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace Engine {

// A prepared statement with its arguments; ready for the next use when this ends.
class CloudDatabase::Statement {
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

void CloudDatabase::Close::operator()(sqlite3* file) const { sqlite3_close(file); }

CloudDatabase::CloudDatabase(const std::string& path) {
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
    for (int tries = 0; sqlite3_exec(file, "PRAGMA journal_mode = WAL", nullptr, nullptr, nullptr) == SQLITE_BUSY && tries < 1000; ++tries)
        sqlite3_sleep(10);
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

CloudDatabase::~CloudDatabase() {
    for (const auto& [sql, statement] : _statements) sqlite3_finalize(statement);
}

CloudDatabase::Statement CloudDatabase::Prepare(const std::string& sql) {
    sqlite3_stmt*& statement = _statements[sql];
    if (!statement && sqlite3_prepare_v3(_file.get(), sql.c_str(), -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr) != SQLITE_OK)
        throw DatabaseError(sqlite3_errmsg(_file.get()));
    return {_file.get(), statement};
}

void CloudDatabase::Run(const std::string& sql) {
    if (sqlite3_exec(_file.get(), sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) throw DatabaseError(sqlite3_errmsg(_file.get()));
}

void CloudDatabase::Change(const std::function<void()>& action) { InTransaction("BEGIN IMMEDIATE", action); }
void CloudDatabase::Look(const std::function<void()>& action) { InTransaction("BEGIN", action); }

void CloudDatabase::InTransaction(const char* begin, const std::function<void()>& action) {
    Run(begin);
    try {
        action();
        Run("COMMIT");
    } catch (...) {
        sqlite3_exec(_file.get(), "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
}

Value CloudDatabase::Read(const std::string& collection, const std::string& id, const std::string& text) {
    try {
        return Value::FromJson(text);
    } catch (const FormatError& error) {
        // Whoever reads a session's name in a log could use it.
        const std::string name = collection + (collection == "Sessions" ? "" : "/" + id);
        if (_reported.insert(name).second) Errors::Report(error, "the document " + name);
        return {};
    }
}

Value CloudDatabase::Get(const std::string& collection, const std::string& id) {
    auto row = Prepare("SELECT text FROM documents WHERE collection = ? AND id = ? AND text IS NOT NULL");
    return row.With(1, collection).With(2, id).Step() ? Read(collection, id, row.Text(0)) : Value();
}

void CloudDatabase::Write(const std::string& collection, const std::string& id, const std::string* text) {
    Prepare("UPDATE last_change SET number = number + 1").Step();
    auto row = Prepare(
        "INSERT INTO documents SELECT ?, ?, ?, number FROM last_change WHERE true "
        "ON CONFLICT DO UPDATE SET text = excluded.text, change = excluded.change");
    row.With(1, collection).With(2, id);
    if (text) row.With(3, *text);
    row.Step();
    _hasWritten = true;
}

void CloudDatabase::Set(const std::string& collection, const std::string& id, const Value& document) {
    const std::string text = document.ToJson();
    Write(collection, id, &text);
}

void CloudDatabase::Delete(const std::string& collection, const std::string& id) {
    const bool exists =
        Prepare("SELECT 1 FROM documents WHERE collection = ? AND id = ? AND text IS NOT NULL").With(1, collection).With(2, id).Step();
    if (exists) Write(collection, id, nullptr);
}

// A text inside a document; null for documents that can't be read. An index is used where a condition has the same words.
static std::string TextAt(const std::string& path) { return "CASE WHEN json_valid(text) THEN json_extract(text, '$." + path + "') END"; }
static std::string In(const std::string& collection) { return "collection = '" + collection + "' AND text IS NOT NULL"; }

void CloudDatabase::AddIndex(const std::string& collection, const std::string& path) {
    Run("CREATE INDEX IF NOT EXISTS \"" + collection + "." + path + "\" ON documents (" + TextAt(path) + ") WHERE " + In(collection));
}

std::vector<Document> CloudDatabase::Find(const CloudQuery& query) {
    std::vector<Document> found;
    const auto wanted = query.WantedTexts();
    std::string sql = "SELECT id, text FROM documents WHERE " + In(query.Collection());
    for (const auto& [path, text] : wanted) sql += " AND " + TextAt(path) + " = ?";
    auto row = Prepare(sql + " ORDER BY id");
    for (std::size_t i = 0; i < wanted.size(); ++i) row.With(static_cast<int>(i) + 1, wanted[i].second);
    while (row.Step()) {
        Document document{row.Text(0), Read(query.Collection(), row.Text(0), row.Text(1))};
        if (!document.Data.IsNull() && query.Matches(document.Data)) found.push_back(std::move(document));
    }
    if (query.IsOrdered())
        std::stable_sort(found.begin(), found.end(), [&](const Document& a, const Document& b) { return query.IsBefore(a.Data, b.Data); });
    return found;
}

bool CloudDatabase::HasChanged() {
    // This number changes with the writes of others only.
    auto row = Prepare("PRAGMA data_version");
    row.Step();
    const std::int64_t version = row.Number(0);
    const bool hasChanged = _hasWritten || version != _seenVersion;
    _seenVersion = version;
    _hasWritten = false;
    return hasChanged;
}

std::int64_t CloudDatabase::LastChange() {
    auto row = Prepare("SELECT number FROM last_change");
    row.Step();
    return row.Number(0);
}

std::vector<Document> CloudDatabase::ChangedSince(const std::string& collection, std::int64_t change) {
    std::vector<Document> changed;
    auto row = Prepare("SELECT id, text FROM documents WHERE collection = ? AND change > ? ORDER BY change");
    row.With(1, collection).With(2, change);
    while (row.Step()) changed.push_back({row.Text(0), row.IsNull(1) ? Value() : Read(collection, row.Text(0), row.Text(1))});
    return changed;
}

}
