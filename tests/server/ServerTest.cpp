/*
 * Runs SQL straight on the store, past the backend: on Postgres, where an error throws before the
 * commit, or on the SQLite file, where it fails the test.
 */
#include "tests/server/ServerTest.h"

#include <pqxx/pqxx>
#include <sqlite3.h>

void ServerTest::RunInStore(const std::string& sql) {
    if (!_database.empty()) {
        pqxx::connection database(_database);
        pqxx::work work(database);
        work.exec(sql);
        return work.commit();
    }
    sqlite3* file = nullptr;
    sqlite3_open((DataFolder / "town/backend.sqlite").c_str(), &file);
    EXPECT_EQ(sqlite3_exec(file, sql.c_str(), nullptr, nullptr, nullptr), SQLITE_OK) << sqlite3_errmsg(file);
    sqlite3_close(file);
}
