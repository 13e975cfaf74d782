#pragma once
#include "engine/cloud/CloudDatabase.h"

#include <chrono>
#include <memory>

namespace pqxx {
class result;
}

namespace Town {

// In a PostgreSQL server, for several towns side by side. Changes are made one after another, whichever town makes them: each holds the row of
// the last one until it is done. Who only reads holds nobody up, and reads nothing again that nobody has changed. Towns hear of changes by the
// server's own notices.
class PostgresDatabase final : public Engine::CloudDatabase {
public:
    // "postgresql://user@host/database"; see there for the many ways to say who may come in.
    explicit PostgresDatabase(std::string address);
    ~PostgresDatabase() override;

    void Change(const std::function<void()>& action) override;
    void Look(const std::function<void()>& action) override;
    void AddIndex(const Engine::DocumentIndex& index) override;
    bool HasChanged() override;
    void ForgetLastLook() override { _hasChanged = true; }
    std::int64_t LastChange() override;
    bool ForgetDeletions(int count) override;

private:
    class Connection;
    class Known;
    struct WantsToWrite {};
    template <class Work>
    auto Use(const Work& work);
    bool IsWithin() const;  // a transaction
    pqxx::result Run(const std::string& sql, const std::vector<std::optional<std::string>>& arguments = {});

    std::optional<std::string> Read(const std::string& collection, const std::string& id) override;
    std::vector<Row> ReadAll(const Engine::CloudQuery& query) override;
    std::vector<Row> ReadChanged(const std::string& collection, std::int64_t change) override;
    void Write(const std::string& collection, const std::string& id, const std::optional<std::string>& text) override;

    const std::string _address;
    std::unique_ptr<Connection> _connection;  // none after it was lost, until it is needed
    std::chrono::steady_clock::time_point _lastTry;
    bool _hasChanged = true;
};

}
