/*
 * Takes a town's address apart into host, port and whether TLS is used, or raises an
 * ArgumentError. Port and brackets are cut off first, so that the host is bare when it is checked
 * and compared with the names of this machine.
 */
#include "engine/cloud/CloudAddress.h"

#include "engine/object/Error.h"

#include <algorithm>

namespace Engine {

bool CloudAddress::IsOne(const std::string& place) { return place.find("://") != std::string::npos; }

bool CloudAddress::IsOfThisMachine(const std::string& host) { return host == "localhost" || host == "127.0.0.1" || host == "::1"; }

CloudAddress CloudAddress::Parse(const std::string& text) {
    const std::size_t scheme = text.find("://");
    const bool isSecure = text.starts_with("https://");
    if (!isSecure && !text.starts_with("http://")) throw ArgumentError("a town's address begins with https://, not as " + text);
    std::string host = text.substr(scheme + 3), port = isSecure ? "443" : "80";
    if (host.ends_with('/')) host.pop_back();
    // The last colon begins the port unless a bracket closes behind it: "[::1]:4000" gives the
    // port 4000, but in "[::1]" the colons belong to the host and the default port stays.
    if (const auto colon = host.rfind(':'); colon != std::string::npos && host.find(']', colon) == std::string::npos) {
        port = host.substr(colon + 1);
        host.resize(colon);
    }
    if (host.starts_with('[') && host.ends_with(']')) host = host.substr(1, host.size() - 2);  // [::1]
    const bool isNumber = !port.empty() && port.size() <= 5 && std::ranges::all_of(port, [](char c) { return c >= '0' && c <= '9'; });
    if (host.empty() || host.find_first_of("/@? ") != std::string::npos || !isNumber)
        throw ArgumentError("a town's address is like https://town.example.org:4000, not as " + text);
    if (!isSecure && !IsOfThisMachine(host)) throw ArgumentError("beyond this machine a town is reached by https:// only, not by " + text);
    return {host, port, isSecure};
}

}
