#pragma once
#include "engine/cloud/CloudAddress.h"
#include "engine/cloud/HeldMemory.h"

#include <boost/asio/any_io_executor.hpp>
#include <boost/asio/awaitable.hpp>
#include <boost/asio/ip/tcp.hpp>

#include <chrono>
#include <deque>
#include <memory>
#include <string>

namespace boost::asio::ssl {
class context;
}

namespace Engine {

// One end of the connection between a game and a town: whole texts, in order, through a WebSocket, with TLS or without. If nothing else is said, it
// is used on its own executor only. Whatever ends the connection raises a boost::system::system_error where it is read; so does an end that is silent
// for long.
class CloudSocket : public std::enable_shared_from_this<CloudSocket> {
public:
    template <class T> using Awaitable = boost::asio::awaitable<T>;
    virtual ~CloudSocket() = default;

    // The game's end. A certificate that isn't good is an error.
    static Awaitable<std::shared_ptr<CloudSocket>> Connect(CloudAddress address);
    // The town's end, with its certificate and key; none: without TLS. Who takes longer to say what he wants is sent away. What it holds counts
    // for its neighbours, too, who are there until it ends.
    static Awaitable<std::shared_ptr<CloudSocket>> Accept(boost::asio::ip::tcp::socket socket, boost::asio::ssl::context* certificate,
        std::chrono::seconds patience, std::shared_ptr<HeldMemory::Sum> neighbours);

    virtual Awaitable<std::string> Read() = 0;
    // A longer text ends the connection before it is read. However long one says it is, memory is set aside for what has come.
    virtual void SetLongestText(std::size_t bytes) = 0;
    // Returns at once; any thread may send. Who doesn't read what is sent to him loses the connection.
    void Send(std::string text);
    virtual void Close() = 0;
    void CloseWhenSent();
    // Of all that he has said and is told.
    HeldMemory& Memory() { return _memory; }

protected:
    explicit CloudSocket(std::shared_ptr<HeldMemory::Sum> neighbours) : _memory(std::move(neighbours)) {}
    virtual Awaitable<void> Write(const std::string& text) = 0;
    virtual boost::asio::any_io_executor Executor() = 0;

private:
    void Add(std::string text);
    Awaitable<void> WriteAll();

    std::deque<std::string> _unsent;
    std::size_t _unsentBytes = 0;
    HeldMemory _memory;
    bool _closesWhenSent = false;
};

}
