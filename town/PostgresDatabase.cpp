#include "town/PostgresDatabase.h"

#include "engine/object/Log.h"

#include <pqxx/pqxx>

#include <algorithm>
#include <unordered_map>

namespace Town {

using Engine::DatabaseError;

class PostgresDatabase::Connection {
public:
    explicit Connection(const std::string& address) : Server(address), _notices(Server, "changes") {}

    pqxx::result Run(const std::string& sql, const std::vector<std::optional<std::string>>& arguments) {
        const auto [statement, isNew] = _statements.try_emplace(sql, "statement" + std::to_string(_statements.size()));
        if (isNew) Server.prepare(statement->second, sql);
        std::vector<const char*> texts;
        for (const auto& argument : arguments) {
            if (argument && argument->find('\0') != std::string::npos) throw DatabaseError("a text holds what can't be kept");
            texts.push_back(argument ? argument->c_str() : nullptr);
        }
        return Transaction->exec_prepared(statement->second, pqxx::prepare::make_dynamic_params(texts));
    }
    // What runs inside is a part of this transaction.
    template <class Action>
    void Within(pqxx::transaction_base& transaction, const Action& action) {
        Transaction = &transaction;
        try {
            action();
        } catch (...) {
            Transaction = nullptr;
            throw;
        }
        Transaction = nullptr;
        transaction.commit();
    }

    pqxx::connection Server;
    pqxx::transaction_base* Transaction = nullptr;

private:
    struct Notices : pqxx::notification_receiver {
        using notification_receiver::notification_receiver;
        void operator()(const std::string&, int) override {}  // they are counted where they are taken
    };
    Notices _notices;
    std::unordered_map<std::string, std::string> _statements;  // their names
};

// A text inside a document; null for documents that can't be read. An index is used where a condition has the same words.
static constexpr const char* TextAtFunction =
    "CREATE OR REPLACE FUNCTION text_at(document text, place text[]) RETURNS text LANGUAGE plpgsql IMMUTABLE AS "
    "$$ BEGIN RETURN document::json #>> place; EXCEPTION WHEN others THEN RETURN NULL; END $$";
static std::string TextAt(std::string path) {
    std::ranges::replace(path, '.', ',');
    return "text_at(text, '{" + path + "}')";
}
static std::string In(const std::string& collection) { return "collection = '" + collection + "' AND text IS NOT NULL"; }

// Towns that begin at the same moment make these one after another.
static constexpr const char* OneAfterAnother = "SELECT pg_advisory_xact_lock(4000)";

// Whatever goes wrong there is a DatabaseError. A lost connection is made anew for the next one who needs it.
template <class Work>
auto PostgresDatabase::Use(const Work& work) {
    try {
        if (!_connection) {
            constexpr std::chrono::seconds BetweenTries(1);
            const auto now = std::chrono::steady_clock::now();
            if (now - _lastTry < BetweenTries) throw DatabaseError("the database is away");
            _lastTry = now;
            _connection = std::make_unique<Connection>(_address);
            _hasChanged = true;  // nobody knows what happened meanwhile
        }
        return work(*_connection);
    } catch (const pqxx::broken_connection& error) {
        if (_connection) Engine::Log::Warning("The connection to the database is lost: {0}", error.what());
        _connection.reset();
        throw DatabaseError("the database is away");
    } catch (const pqxx::failure& error) {
        throw DatabaseError(error.what());
    }
}

PostgresDatabase::PostgresDatabase(std::string address) : _address(std::move(address)) {
    Use([](Connection& connection) {
        pqxx::work work(connection.Server);
        for (const std::string& sql : {std::string("SET client_min_messages TO warning"), std::string(OneAfterAnother),
                 std::string("CREATE TABLE IF NOT EXISTS documents (collection text COLLATE \"C\", id text COLLATE \"C\", text text, "
                             "change bigint, PRIMARY KEY (collection, id))"),
                 std::string("CREATE INDEX IF NOT EXISTS changes ON documents (collection, change)"),
                 std::string("CREATE TABLE IF NOT EXISTS last_change (number bigint)"),
                 std::string("INSERT INTO last_change SELECT 0 WHERE NOT EXISTS (SELECT * FROM last_change)"), std::string(TextAtFunction),
                 std::string("DELETE FROM documents WHERE text IS NULL AND change < (SELECT number FROM last_change) - 10000")})
            work.exec(sql);
        work.commit();
    });
}

PostgresDatabase::~PostgresDatabase() = default;

pqxx::result PostgresDatabase::Run(const std::string& sql, const std::vector<std::optional<std::string>>& arguments) {
    return Use([&](Connection& connection) {
        if (connection.Transaction) return connection.Run(sql, arguments);
        pqxx::result result;
        pqxx::nontransaction alone(connection.Server);
        connection.Within(alone, [&] { result = connection.Run(sql, arguments); });
        return result;
    });
}

void PostgresDatabase::Change(const std::function<void()>& action) {
    Use([&](Connection& connection) {
        pqxx::work work(connection.Server);
        connection.Within(work, [&] {
            connection.Run("SELECT number FROM last_change FOR UPDATE", {});  // whoever else wants to change anything waits here
            action();
        });
    });
}

void PostgresDatabase::Look(const std::function<void()>& action) {
    Use([&](Connection& connection) {
        pqxx::transaction<pqxx::repeatable_read, pqxx::read_only> look(connection.Server);
        connection.Within(look, action);
    });
}

std::optional<std::string> PostgresDatabase::Read(const std::string& collection, const std::string& id) {
    const auto rows = Run("SELECT text FROM documents WHERE collection = $1 AND id = $2 AND text IS NOT NULL", {collection, id});
    return rows.empty() ? std::nullopt : std::optional(rows[0][0].as<std::string>());
}

std::vector<PostgresDatabase::Row> PostgresDatabase::ReadAll(
    const std::string& collection, const std::vector<std::pair<std::string, std::string>>& texts) {
    std::string sql = "SELECT id, text FROM documents WHERE " + In(collection);
    std::vector<std::optional<std::string>> arguments;
    for (const auto& [path, text] : texts) {
        arguments.emplace_back(text);
        sql += " AND " + TextAt(path) + " = $" + std::to_string(arguments.size());
    }
    std::vector<Row> rows;
    for (const auto& row : Run(sql + " ORDER BY id", arguments)) rows.push_back({row[0].as<std::string>(), row[1].as<std::string>()});
    return rows;
}

std::vector<PostgresDatabase::Row> PostgresDatabase::ReadChanged(const std::string& collection, std::int64_t change) {
    std::vector<Row> rows;
    for (const auto& row :
        Run("SELECT id, text FROM documents WHERE collection = $1 AND change > $2 ORDER BY change", {collection, std::to_string(change)}))
        rows.push_back({row[0].as<std::string>(), row[1].is_null() ? std::nullopt : std::optional(row[1].as<std::string>())});
    return rows;
}

void PostgresDatabase::Write(const std::string& collection, const std::string& id, const std::optional<std::string>& text) {
    if (!_connection || !_connection->Transaction) return Change([&] { Write(collection, id, text); });
    Run("WITH last AS (UPDATE last_change SET number = number + 1 RETURNING number) "
        "INSERT INTO documents SELECT $1, $2, $3, number FROM last "
        "ON CONFLICT (collection, id) DO UPDATE SET text = excluded.text, change = excluded.change",
        {collection, id, text});
    Run("NOTIFY changes");  // heard once it is done
    _hasChanged = true;
}

void PostgresDatabase::AddIndex(const std::string& collection, const std::string& path) {
    Use([&](Connection& connection) {
        pqxx::work work(connection.Server);
        work.exec(OneAfterAnother);
        work.exec(
            "CREATE INDEX IF NOT EXISTS \"" + collection + "." + path + "\" ON documents (" + TextAt(path) + ") WHERE " + In(collection));
        work.commit();
    });
}

bool PostgresDatabase::HasChanged() {
    try {
        Use([this](Connection& connection) { _hasChanged |= connection.Server.get_notifs() > 0; });
    } catch (const DatabaseError&) {
        return false;  // whoever needs the database is told that it is away
    }
    return std::exchange(_hasChanged, false);
}

std::int64_t PostgresDatabase::LastChange() { return Run("SELECT number FROM last_change")[0][0].as<std::int64_t>(); }

}
