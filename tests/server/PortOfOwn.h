#pragma once
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstdint>
#include <system_error>

// A port of this machine that nobody else is given. A town can be open there, and closed, and open again.
class PortOfOwn {
public:
    PortOfOwn() : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
        // Who reuses addresses, as a town does, may have this one as long as nobody listens; others, and those who take any port, may not.
        const int yes = 1;
        setsockopt(_socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        sockaddr_in place{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof place;
        if (bind(_socket, reinterpret_cast<const sockaddr*>(&place), size) != 0 ||
            getsockname(_socket, reinterpret_cast<sockaddr*>(&place), &size) != 0)
            throw std::system_error(errno, std::generic_category(), "no port for a town");
        _number = ntohs(place.sin_port);
    }
    PortOfOwn(const PortOfOwn&) = delete;
    ~PortOfOwn() { close(_socket); }
    std::uint16_t Number() const { return _number; }

private:
    const int _socket;
    std::uint16_t _number = 0;
};
