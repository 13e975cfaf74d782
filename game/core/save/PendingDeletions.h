#pragma once
#include <string>
#include <vector>

namespace Core {

// Characters that the player deleted while the cloud's copy may still exist. The next synchronisation deletes what is left, so that
// nobody comes back. Notes belong to one user and outlive the run.
class PendingDeletions {
public:
    static void Add(const std::string& userId, const std::string& guid);  // on the device when this returns
    static void Remove(const std::string& userId, const std::string& guid);
    static std::vector<std::string> Of(const std::string& userId);  // GUIDs
};

}
