/*
 * Keeps documents as rows of one table, each marked with the number of the change that wrote it
 * last, and remembers what it has read while those numbers show it is still true. Work reaches the
 * server through Use, which opens a connection when there is none and turns failures of pqxx into
 * DatabaseError. Change and Look open a transaction, let Refresh drop what was rewritten
 * meanwhile, then run the action, whose reads are answered from Known where possible. A write
 * raises the counter in last_change, puts the new number on its row and sends a notice.
 */
#include "town/PostgresDatabase.h"

#include "engine/object/Log.h"

#include <pqxx/pqxx>

#include <algorithm>
#include <map>
#include <unordered_map>

namespace Town {

using Engine::DatabaseError;

// What was read stays true until somebody writes.
class PostgresDatabase::Known {
public:
    using Question = std::pair<std::string, std::vector<std::optional<std::string>>>;  // its words and arguments

    // Each is read only if it isn't known.
    template <class Reading>
    std::optional<std::string> One(const std::string& collection, const std::string& id, const Reading& read) {
        Collection& known = _collections[collection];
        if (const auto found = known.Documents.find(id); found != known.Documents.end()) return found->second;
        std::optional<std::string> text = read();
        // The collection is looked up again because HasRoomFor may have emptied the map, and then
        // known refers to nothing. A missing document is kept too, as an empty optional, so asking
        // for it again costs no query.
        if (HasRoomFor(id.size() + (text ? text->size() : 0))) _collections[collection].Documents.emplace(id, text);
        return text;
    }
    template <class Reading>
    std::vector<Row> All(const std::string& collection, const Question& question, const Reading& read) {
        Collection& known = _collections[collection];
        if (const auto found = known.Lists.find(question); found != known.Lists.end()) return found->second;
        std::vector<Row> rows = read();
        std::size_t size = question.first.size();
        // Arguments and texts are taken as present: ReadAll fills in each argument, and its query
        // leaves out rows without text.
        for (const auto& argument : question.second) size += argument->size();
        for (const Row& row : rows) size += row.Id.size() + row.Text->size();
        if (HasRoomFor(size)) _collections[collection].Lists.emplace(question, rows);
        return rows;
    }
    // A changed document may enter, leave or move within any list of its collection, so all of
    // these go. The size isn't lowered; it only tells when to begin anew.
    void Forget(const std::string& collection, const std::string& id) {
        _collections[collection].Documents.erase(id);
        _collections[collection].Lists.clear();
    }
    void ForgetAll() {
        _collections.clear();
        _size = 0;
    }

    std::int64_t LastChange = -1;  // all that is known is as it was after this one

private:
    struct Collection {
        std::unordered_map<std::string, std::optional<std::string>> Documents;
        std::map<Question, std::vector<Row>> Lists;
    };
    // Few large ones would take the place of many small ones, which are asked for all the time.
    bool HasRoomFor(std::size_t size) {
        // An entry counts as its texts plus 200: an id of 10 bytes with a text of 990 makes 1200.
        // One whose texts exceed 200'000 bytes isn't kept at all. When the sum passes 200'000'000,
        // everything is dropped at once.
        constexpr std::size_t Most = 200'000'000, Largest = Most / 1000, OfEntry = 200;
        if (size > Largest) return false;
        if ((_size += size + OfEntry) > Most) ForgetAll();
        return true;
    }
    std::map<std::string, Collection> _collections;
    std::size_t _size = 0;  // of all that was kept since everything was forgotten
};

// One session with the server and all that ends with it: prepared statements, listening for
// notices, and what is known. A new connection therefore begins with nothing known.
class PostgresDatabase::Connection {
public:
    explicit Connection(const std::string& address) : Server(address), _notices(Server, "changes") {
        // How rows are best found depends on how many there are by now.
        pqxx::nontransaction(Server).exec("SET plan_cache_mode TO force_custom_plan");
    }

    // Each wording is prepared once per connection and found again by its text, the first as
    // statement0. Needs a Transaction, which Within sets. An empty argument becomes an SQL null.
    pqxx::result Run(const std::string& sql, const std::vector<std::optional<std::string>>& arguments = {}) {
        const auto [statement, isNew] = _statements.try_emplace(sql, "statement" + std::to_string(_statements.size()));
        if (isNew) Server.prepare(statement->second, sql);
        std::vector<const char*> texts;
        for (const auto& argument : arguments) {
            // Arguments are handed on as C strings, which end at the first zero: without this, a
            // text of "ab", a zero and "cd" would be kept as "ab".
            if (argument && argument->find('\0') != std::string::npos) throw DatabaseError("a text holds what can't be kept");
            texts.push_back(argument ? argument->c_str() : nullptr);
        }
        return Transaction->exec_prepared(statement->second, pqxx::prepare::make_dynamic_params(texts));
    }
    // What runs inside is a part of this transaction.
    template <class Action>
    void Within(pqxx::transaction_base& transaction, bool mayWrite, const Action& action) {
        Transaction = &transaction;
        MayWrite = mayWrite;
        HasWritten = false;
        try {
            action();
            Transaction = nullptr;
            transaction.commit();
        } catch (...) {
            // Must be cleared before the error reaches Use, which drops a broken connection only
            // when no transaction stands on it.
            Transaction = nullptr;
            if (HasWritten) Known.ForgetAll();  // it never was true
            throw;
        }
    }
    // At the beginning of a transaction: what others have written since the last one isn't known any more.
    void Refresh(const char* lastChange) {
        // Up to this many changes are looked up one by one, beyond that it is cheaper to begin
        // anew. With 40 known and 43 found, the documents numbered 41 to 43 are forgotten and the
        // rest stays. ForgetDeletions spares the last 10000 changes, so no deletion is missed
        // here.
        constexpr std::int64_t Many = 1000;
        const auto last = Run(lastChange)[0][0].as<std::int64_t>();
        if (last == Known.LastChange) return;
        // The number can be lower after a write that was rolled back: Write had already moved
        // LastChange on, but the counter in the table went back.
        if (last < Known.LastChange || last > Known.LastChange + Many) Known.ForgetAll();
        else
            for (const auto& row : Run("SELECT collection, id FROM documents WHERE change > $1", {std::to_string(Known.LastChange)}))
                Known.Forget(row[0].as<std::string>(), row[1].as<std::string>());
        Known.LastChange = last;
    }

    // Stands before _notices, which is built on it and must be destroyed first.
    pqxx::connection Server;
    // Not owned. Set only while Within runs its action; IsWithin goes by it.
    pqxx::transaction_base* Transaction = nullptr;
    bool MayWrite = false, HasWritten = false;
    PostgresDatabase::Known Known;

private:
    struct Notices : pqxx::notification_receiver {
        using notification_receiver::notification_receiver;
        void operator()(const std::string&, int) override {}  // they are counted where they are taken
    };
    Notices _notices;
    std::unordered_map<std::string, std::string> _statements;  // their names
};

// PostgreSQL reads no JSON with a zero sign in any of its texts. Whoever writes one must be found like all others, so there it is left out.
static const std::string AsJson = R"(replace(replace(document, '\\', '\u005c'), '\u0000', '')::json)";
// A text inside a document; null for documents that can't be read. An index is used where a condition has the same words.
static const std::string TextAtFunction =
    "CREATE OR REPLACE FUNCTION text_at(document text, place text[]) RETURNS text LANGUAGE plpgsql IMMUTABLE AS "
    "$$ BEGIN RETURN " +
    AsJson + " #>> place; EXCEPTION WHEN others THEN RETURN NULL; END $$";
// Whole numbers of up to 18 digits, which surely fit a bigint, count as they are. A missing place,
// a text, 1.5 or a longer number gives 0; a document that can't be read gives null, and ReadAll
// leaves it out when it sorts.
static const std::string NumberAtFunction =
    "CREATE OR REPLACE FUNCTION number_at(document text, place text[]) RETURNS bigint LANGUAGE plpgsql IMMUTABLE AS "
    "$$ DECLARE found json; BEGIN found := " +
    AsJson +
    " #> place; "
    "RETURN CASE WHEN json_typeof(found) = 'number' AND found::text ~ '^-?[0-9]{1,18}$' THEN found::text::bigint ELSE 0 END; "
    "EXCEPTION WHEN others THEN RETURN NULL; END $$";
// Turns a path with dots into an SQL array: "owner.name" with text_at gives text_at(text,
// '{owner,name}').
static std::string At(const char* function, std::string path) {
    std::ranges::replace(path, '.', ',');
    return std::string(function) + "(text, '{" + path + "}')";
}
static std::string TextAt(const std::string& path) { return At("text_at", path); }
static std::string NumberAt(const std::string& path) { return At("number_at", path); }
// Both ReadAll and AddIndex take their condition from here. A partial index serves a query only if
// the query's condition implies its own, so the two must stay alike.
static std::string In(const std::string& collection) { return "collection = '" + collection + "' AND text IS NOT NULL"; }

// Towns that begin at the same moment make these one after another.
static constexpr const char* OneAfterAnother = "SELECT pg_advisory_xact_lock(4000)";

// Whatever goes wrong there is a DatabaseError. A lost connection is made anew for the next one who needs it.
template <class Work>
auto PostgresDatabase::Use(const Work& work) {
    try {
        // Also clears up after a loss inside a transaction: the inner Use had to leave the
        // connection in place, so the next call from outside replaces it here.
        if (_connection && !IsWithin() && !_connection->Server.is_open()) _connection.reset();
        if (!_connection) {
            constexpr std::chrono::seconds BetweenTries(1);
            const auto now = std::chrono::steady_clock::now();
            // While the server is away, callers within the same second fail at once instead of
            // each waiting for a new attempt.
            if (now - _lastTry < BetweenTries) throw DatabaseError("the database is away");
            _lastTry = now;
            _connection = std::make_unique<Connection>(_address);
            _hasChanged = true;  // nobody knows what happened meanwhile
        }
        return work(*_connection);
    } catch (const pqxx::broken_connection& error) {
        if (_connection) Engine::Log::Warning("The connection to the database is lost: {0}", error.what());
        if (!IsWithin()) _connection.reset();  // else the transaction around this still stands on it
        throw DatabaseError("the database is away");
    } catch (const pqxx::failure& error) {
        throw DatabaseError(error.what());
    }
}

PostgresDatabase::PostgresDatabase(std::string address) : _address(std::move(address)) {
    Use([](Connection& connection) {
        pqxx::work work(connection.Server);
        // All in one transaction, and the lock comes before the first CREATE, since IF NOT EXISTS
        // alone doesn't keep two sessions from colliding. It is released at the commit.
        // last_change must hold exactly one row, as it is read and raised without a condition.
        for (const std::string& sql : {std::string("SET client_min_messages TO warning"), std::string(OneAfterAnother),
                 std::string("CREATE TABLE IF NOT EXISTS documents (collection text COLLATE \"C\", id text COLLATE \"C\", text text, "
                             "change bigint, PRIMARY KEY (collection, id))"),
                 std::string("CREATE INDEX IF NOT EXISTS changes ON documents (collection, change)"),
                 std::string("CREATE INDEX IF NOT EXISTS all_changes ON documents (change)"),
                 std::string("CREATE TABLE IF NOT EXISTS last_change (number bigint)"),
                 std::string("INSERT INTO last_change SELECT 0 WHERE NOT EXISTS (SELECT * FROM last_change)"), TextAtFunction,
                 NumberAtFunction, std::string("CREATE INDEX IF NOT EXISTS deletions ON documents (change) WHERE text IS NULL")})
            work.exec(sql);
        work.commit();
    });
}

PostgresDatabase::~PostgresDatabase() = default;

bool PostgresDatabase::IsWithin() const { return _connection && _connection->Transaction; }

pqxx::result PostgresDatabase::Run(const std::string& sql, const std::vector<std::optional<std::string>>& arguments) {
    return Use([&](Connection& connection) {
        // Inside Change or Look the statement joins their transaction and sees what they see;
        // otherwise it runs alone.
        if (connection.Transaction) return connection.Run(sql, arguments);
        pqxx::result result;
        pqxx::nontransaction alone(connection.Server);
        connection.Within(alone, false, [&] { result = connection.Run(sql, arguments); });
        return result;
    });
}

using Reading = pqxx::transaction<pqxx::repeatable_read, pqxx::read_only>;
static constexpr const char* ReadLastChange = "SELECT number FROM last_change";

// Most calls change nothing. So each begins as a reader, and begins anew when it wants to write: then whoever else wants to waits.
void PostgresDatabase::Change(const std::function<void()>& action) {
    // The action may run twice: once reading, and from its beginning again if it met WantsToWrite.
    // So whatever it sets outside the database must bear being set anew. What the first run read
    // stays known, which makes the second cheap.
    Use([&](Connection& connection) {
        try {
            // Repeatable read gives all queries one snapshot, so the number Refresh finds and the
            // documents read after it belong together. Otherwise Known could keep a text that
            // doesn't fit its LastChange.
            Reading look(connection.Server);
            return connection.Within(look, false, [&] {
                connection.Refresh(ReadLastChange);
                action();
            });
        } catch (const WantsToWrite&) {
            // As follows.
        }
        pqxx::work work(connection.Server);
        connection.Within(work, true, [&] {
            // FOR UPDATE holds the counter's row until the commit. Other writers wait, so nothing
            // read from here on can become outdated before this is done.
            connection.Refresh("SELECT number FROM last_change FOR UPDATE");
            action();
        });
    });
}

void PostgresDatabase::Look(const std::function<void()>& action) {
    Use([&](Connection& connection) {
        Reading look(connection.Server);
        connection.Within(look, false, [&] {
            connection.Refresh(ReadLastChange);
            action();
        });
    });
}

std::optional<std::string> PostgresDatabase::Read(const std::string& collection, const std::string& id) {
    const auto read = [&] {
        const auto rows = Run("SELECT text FROM documents WHERE collection = $1 AND id = $2 AND text IS NOT NULL", {collection, id});
        return rows.empty() ? std::nullopt : std::optional(rows[0][0].as<std::string>());
    };
    // Known is only brought up to date when a transaction begins, so outside of one it isn't
    // asked.
    return IsWithin() ? _connection->Known.One(collection, id, read) : read();
}

std::vector<PostgresDatabase::Row> PostgresDatabase::ReadAll(const Engine::CloudQuery& query) {
    Known::Question question{"SELECT id, text FROM documents WHERE " + In(query.Collection()), {}};
    // The wording and its arguments together are also the key under which Known keeps the list.
    // Wanting "x" at "kind" and the 5 highest by "score" adds text_at(text, '{kind}') = $1, then
    // sorts by number_at(text, '{score}') DESC, id DESC with LIMIT $2.
    auto& [sql, arguments] = question;
    for (const auto& [path, text] : query.WantedTexts()) {
        arguments.emplace_back(text);
        sql += " AND " + TextAt(path) + " = $" + std::to_string(arguments.size());
    }
    if (const auto& [count, path, isDescending] = query.FirstOnes(); count > 0) {
        // The id is sorted in the same direction as the number, so an index on both can be read
        // forwards or backwards. It also settles the order of equal numbers.
        const std::string number = NumberAt(path), down = isDescending ? " DESC" : "";
        arguments.emplace_back(std::to_string(count));
        sql += " AND " + number + " IS NOT NULL ORDER BY " + number + down + ", id" + down + " LIMIT $" + std::to_string(arguments.size());
    } else sql += " ORDER BY id";
    const auto read = [&] {
        std::vector<Row> rows;
        for (const auto& row : Run(question.first, question.second)) rows.push_back({row[0].as<std::string>(), row[1].as<std::string>()});
        return rows;
    };
    return IsWithin() ? _connection->Known.All(query.Collection(), question, read) : read();
}

// To be called within Change, which catches WantsToWrite. With the counter at 25000, deletions
// numbered below 15000 go, oldest first. Known needs no change: a deleted document reads as
// missing with or without its row.
bool PostgresDatabase::ForgetDeletions(int count) {
    if (!_connection->MayWrite) throw WantsToWrite();
    const auto forgotten =
        Run("DELETE FROM documents WHERE (collection, id) IN (SELECT collection, id FROM documents "
            "WHERE text IS NULL AND change < (SELECT number FROM last_change) - 10000 ORDER BY change LIMIT $1)",
            {std::to_string(count)});
    // True when the full count was removed, so there may be more.
    return std::cmp_equal(forgotten.affected_rows(), count);
}

// Oldest change first. A document written several times comes once, with its latest number; one
// without text was deleted.
std::vector<PostgresDatabase::Row> PostgresDatabase::ReadChanged(const std::string& collection, std::int64_t change) {
    std::vector<Row> rows;
    for (const auto& row :
        Run("SELECT id, text FROM documents WHERE collection = $1 AND change > $2 ORDER BY change", {collection, std::to_string(change)}))
        rows.push_back({row[0].as<std::string>(), row[1].is_null() ? std::nullopt : std::optional(row[1].as<std::string>())});
    return rows;
}

void PostgresDatabase::Write(const std::string& collection, const std::string& id, const std::optional<std::string>& text) {
    // Alone, it passes through Change: the reading run comes back here, throws below, and the
    // writing run then does the work.
    if (!IsWithin()) return Change([&] { Write(collection, id, text); });
    if (!_connection->MayWrite) throw WantsToWrite();
    // The notice is heard once all is done.
    const auto written =
        Run("WITH last AS (UPDATE last_change SET number = number + 1 RETURNING number, pg_notify('changes', '')) "
            "INSERT INTO documents SELECT $1, $2, $3, number FROM last "
            "ON CONFLICT (collection, id) DO UPDATE SET text = excluded.text, change = excluded.change RETURNING change",
            {collection, id, text});
    // A deletion leaves its row with a null text, so that others find it by its number. If the
    // counter was 7, the row now has 8 and LastChange becomes 8, so the next Refresh won't look up
    // this town's own write.
    _connection->Known.Forget(collection, id);
    _connection->Known.LastChange = written[0][0].as<std::int64_t>();
    _connection->HasWritten = _hasChanged = true;
}

void PostgresDatabase::AddIndex(const Engine::DocumentIndex& index) {
    Use([&](Connection& connection) {
        pqxx::work work(connection.Server);
        work.exec(OneAfterAnother);
        // Equal texts come first, then the number, then the id, in the order ReadAll filters and
        // sorts; an empty path is left out. IF NOT EXISTS goes by the name alone, so an index of
        // that name stays as it is even if its columns differ.
        const std::string text = index.Text.empty() ? "" : TextAt(index.Text) + ", ";
        const std::string number = index.Number.empty() ? "" : NumberAt(index.Number) + ", ";
        work.exec(
            "CREATE INDEX IF NOT EXISTS \"" + index.Name() + "\" ON documents (" + text + number + "id) WHERE " + In(index.Collection));
        work.commit();
    });
}

bool PostgresDatabase::HasChanged() {
    try {
        // Adds to what Write, a new connection or ForgetLastLook has noted already. The answer
        // clears it, so a change is reported once; after a failure it stays noted for the next
        // call.
        Use([this](Connection& connection) { _hasChanged |= connection.Server.get_notifs() > 0; });
    } catch (const DatabaseError&) {
        return false;  // whoever needs the database is told that it is away
    }
    return std::exchange(_hasChanged, false);
}

std::int64_t PostgresDatabase::LastChange() { return Run(ReadLastChange)[0][0].as<std::int64_t>(); }

}
