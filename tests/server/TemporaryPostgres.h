#pragma once
#include <string>

// A PostgreSQL server for tests, in a temporary folder. It starts when it is first needed, and ends with the process, however that ends.
class TemporaryPostgres {
public:
    // An empty database of its own.
    static std::string NewDatabase();
    // Ends all connections, as a server does that starts anew.
    static void LoseConnections();
};
