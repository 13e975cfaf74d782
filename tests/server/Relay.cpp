/*
 * Passes bytes both ways between games and a town, with one thread running all the coroutines.
 * LetIn pairs each accepted game with a new connection to the town and starts one Carry for each
 * direction. What breaks the network is only posted to that thread, so sockets and counters need
 * no lock, but a call may return before the break has happened.
 */
#include "tests/server/Relay.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/asio/write.hpp>

#include <array>
#include <limits>
#include <thread>
#include <vector>

namespace asio = boost::asio;
using asio::ip::tcp;
using asio::use_awaitable;

class Relay::Inside {
public:
    explicit Inside(std::uint16_t town) : _town(asio::ip::address_v4::loopback(), town) {
        asio::co_spawn(_context, LetIn(), asio::detached);
        _thread = std::thread([this] { _context.run(); });
    }
    ~Inside() {
        // The thread must end before the members its coroutines use are destroyed.
        _context.stop();
        _thread.join();
    }
    std::uint16_t Port() const { return _port; }
    void Do(std::function<void()> work) { asio::post(_context, std::move(work)); }
    void Cut() {
        for (const auto& socket : _sockets) socket->close();
        _sockets.clear();
        BytesLeft = std::numeric_limits<std::size_t>::max();
    }

    std::size_t BytesLeft = std::numeric_limits<std::size_t>::max();
    int Network = 0;

private:
    using Socket = std::shared_ptr<tcp::socket>;
    asio::awaitable<void> LetIn() {
        while (true) {
            const auto game = std::make_shared<tcp::socket>(co_await _door.async_accept(use_awaitable));
            const auto town = std::make_shared<tcp::socket>(_context);
            _sockets.insert(_sockets.end(), {game, town});
            boost::system::error_code error;
            town->connect(_town, error);
            // Closing the game is enough: reading then fails in Carry, which closes both ends.
            if (error) game->close();
            asio::co_spawn(_context, Carry(game, town, false), asio::detached);
            asio::co_spawn(_context, Carry(town, game, true), asio::detached);
        }
    }
    asio::awaitable<void> Carry(Socket from, Socket to, bool isTowns) {
        std::array<char, 65536> bytes;
        // Kept from the start: once Forget raises Network, this connection still reads but drops
        // what it gets, while later ones carry as usual.
        const int network = Network;
        try {
            while (true) {
                const std::size_t count = co_await from->async_read_some(asio::buffer(bytes), use_awaitable);
                if (network != Network) continue;
                // The highest value means no limit. After CutAfter(100), 60 bytes leave 40; 50
                // more exceed that, so all is cut and the write of those 50 fails.
                if (isTowns && count > BytesLeft) Cut();
                else if (isTowns && BytesLeft != std::numeric_limits<std::size_t>::max()) BytesLeft -= count;
                co_await asio::async_write(*to, asio::buffer(bytes, count), use_awaitable);
            }
        } catch (const boost::system::system_error&) {
            from->close();
            to->close();
        }
    }

    asio::io_context _context;
    tcp::acceptor _door{_context, tcp::endpoint(asio::ip::address_v4::loopback(), 0)};
    // Must stay below _door, which is bound first, to a port the system chooses.
    const std::uint16_t _port = _door.local_endpoint().port();
    const tcp::endpoint _town;
    std::vector<Socket> _sockets;
    std::thread _thread;
};

Relay::Relay(std::uint16_t town) : _inside(std::make_unique<Inside>(town)) {}
Relay::~Relay() = default;
std::uint16_t Relay::Port() const { return _inside->Port(); }
void Relay::Cut() {
    _inside->Do([this] { _inside->Cut(); });
}
void Relay::Forget() {
    _inside->Do([this] { ++_inside->Network; });
}
void Relay::CutAfter(std::size_t bytes) {
    _inside->Do([this, bytes] { _inside->BytesLeft = bytes; });
}
