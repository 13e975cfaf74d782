#pragma once
#include <string>

namespace Engine {

// Where a town is that games reach over the network: "https://town.example.org:4000".
struct CloudAddress {
    std::string Host, Port;
    bool IsSecure;

    // Anything else that says where a town is names a folder.
    static bool IsOne(const std::string& place);
    // Raises an ArgumentError for a wrong one, and for one without TLS ("http://") that leads away from this machine.
    static CloudAddress Parse(const std::string& text);
    static bool IsOfThisMachine(const std::string& host);
};

}
