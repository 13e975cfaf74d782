#pragma once
#include "server/Server.h"

namespace Server {

// The account records of all players, as the game reads them and as they are in this season. What is missing in a stored one has its first
// value.
class Users {
public:
    // Null for an unknown one.
    static Value Get(const Request& request, const std::string& id);
    // Whoever calls. A new player gets a record with a name of his own.
    static Value Caller(const Request& request);
    static void Set(const Request& request, const Value& user);
    // The first ones by a number of theirs.
    static std::vector<Value> First(const Request& request, int count, const char* number, bool isDescending);
    static Value NewRecord(const std::string& id, const std::string& name, std::int64_t now);

    // Claims a name that nobody else has, whatever the case. False when it is taken.
    static bool TakeName(const Request& request, const std::string& name, const std::string& userId);
};

}
