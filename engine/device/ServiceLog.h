#pragma once
#include <string>
#include <vector>

namespace Engine {

// What the stand-ins of all services were told, in order and in exact words. Tests compare it.
class ServiceLog {
public:
    static void Write(std::string line);  // from any thread
    // Since the last call; of a long run only the newest.
    static std::vector<std::string> Take();
};

}
