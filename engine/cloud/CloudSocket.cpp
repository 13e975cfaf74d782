/*
 * Carries whole texts between game and town over one WebSocket, on a plain TCP stream or on TLS.
 * Connect and Accept prepare the stream, wrap it in a Socket and hand that out once the handshakes
 * are done. Its owner then awaits Read again and again, while Send posts each text to the socket's
 * executor, where Add queues it and WriteAll writes the queue one text at a time. Texts in both
 * directions are counted in the same HeldMemory, and a refusal there ends the connection.
 */
#include "engine/cloud/CloudSocket.h"

#include "engine/object/Finally.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl/context.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/asio/this_coro.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/ssl/ssl_stream.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <boost/beast/websocket/stream.hpp>

#include <algorithm>

namespace Engine {

namespace asio = boost::asio;
namespace ssl = boost::asio::ssl;
namespace beast = boost::beast;
namespace websocket = boost::beast::websocket;
using boost::asio::use_awaitable;
using std::chrono::seconds;

namespace {

constexpr auto ToShakeHands = seconds(10);
// A phone that has changed to another network doesn't learn that the old connection is gone, and a turn of a duel takes 30 s. A town can wait.
constexpr auto SilenceOfTown = seconds(5), SilenceOfGame = seconds(60);
// Add compares these before it takes a text, so the last one may go beyond: with exactly
// 20,000,000 bytes waiting one more is still queued, and the one after it closes the connection.
constexpr std::size_t MostUnsentTexts = 2000, MostUnsentBytes = 20'000'000;
constexpr int SmallBuffer = 128 * 1024;  // what lies there delays all that comes after it

using PlainStream = beast::tcp_stream;
using SecureStream = beast::ssl_stream<beast::tcp_stream>;

// The same code serves both kinds of stream; queue and memory count are in the base class, which
// reaches the stream through Write, Close and Executor.
template <class Stream>
class Socket final : public CloudSocket {
public:
    // `context`: kept as long as the connection, if it is its own.
    Socket(Stream stream, seconds silence, std::shared_ptr<ssl::context> context = {}, seconds toShakeHands = ToShakeHands,
        std::shared_ptr<HeldMemory::Sum> neighbours = nullptr)
        : CloudSocket(std::move(neighbours)), _context(std::move(context)), _stream(std::move(stream)) {
        // The deadline set for connecting or for TLS would otherwise still run and cut a working
        // connection; from here on the WebSocket keeps its own times.
        beast::get_lowest_layer(_stream).expires_never();
        // The last value turns on pings, so that an end which is merely quiet answers them and
        // isn't taken for a dead one.
        _stream.set_option(websocket::stream_base::timeout{toShakeHands, silence, true});
    }
    Awaitable<std::shared_ptr<CloudSocket>> ShakeAsGame(std::string host) {
        co_await _stream.async_handshake(host, "/", use_awaitable);
        co_return shared_from_this();
    }
    Awaitable<std::shared_ptr<CloudSocket>> ShakeAsTown() {
        co_await _stream.async_accept(use_awaitable);
        co_return shared_from_this();
    }

    Awaitable<std::string> Read() override {
        constexpr std::size_t LargestPiece = 64 * 1024;
        std::string text;
        auto buffer = asio::dynamic_buffer(text);
        std::size_t held = 0;
        // Runs on return as well as on an error. A finished text is therefore no longer counted
        // once the caller has it.
        const Finally giveBack{[&] { Memory().GiveBack(held); }};
        do {
            // Memory grows with what has come: with 90,000 bytes in a capacity of 100,000, a piece
            // of 65,536 needs 155,536, so 200,000 are reserved and the 100,000 more are counted.
            const std::size_t piece = std::min(_stream.read_size_hint(), LargestPiece), known = text.capacity();
            // Here a lack of memory ends this connection only.
            if (text.size() + piece > known) text.reserve(std::max(text.size() + piece, known * 2));
            // Added before Take is asked, because a refused amount has to be given back too, as
            // Send does.
            held += text.capacity() - known;
            if (!Memory().Take(text.capacity() - known)) throw boost::system::system_error(asio::error::no_buffer_space);
            co_await _stream.async_read_some(buffer, piece, use_awaitable);
        } while (!_stream.is_message_done());
        co_return text;
    }
    void SetLongestText(std::size_t bytes) override { _stream.read_message_max(bytes); }
    void Close() override { beast::get_lowest_layer(_stream).close(); }

private:
    Awaitable<void> Write(const std::string& text) override { co_await _stream.async_write(asio::buffer(text), use_awaitable); }
    asio::any_io_executor Executor() override { return _stream.get_executor(); }

    // Declared before the stream, so that it is destroyed after it.
    std::shared_ptr<ssl::context> _context;
    websocket::stream<Stream> _stream;
};

}

CloudSocket::Awaitable<std::shared_ptr<CloudSocket>> CloudSocket::Connect(CloudAddress address) {
    const auto executor = co_await asio::this_coro::executor;
    asio::ip::tcp::resolver resolver(executor);
    const auto places = co_await resolver.async_resolve(address.Host, address.Port, use_awaitable);
    beast::tcp_stream stream(executor);
    // One deadline for connecting and for the TLS handshake together; looking up the name comes
    // before it.
    stream.expires_after(ToShakeHands);
    co_await stream.async_connect(places, use_awaitable);
    stream.socket().set_option(asio::ip::tcp::no_delay(true));
    stream.socket().set_option(asio::socket_base::send_buffer_size(SmallBuffer));
    const std::string host = address.Host + ":" + address.Port;
    if (!address.IsSecure) co_return co_await std::make_shared<Socket<PlainStream>>(std::move(stream), SilenceOfTown)->ShakeAsGame(host);

    const auto context = std::make_shared<ssl::context>(ssl::context::tls_client);
    context->set_default_verify_paths();
    context->set_verify_mode(ssl::verify_peer);
    SecureStream secure(std::move(stream), *context);
    // Without this a good certificate of any other host would do as well.
    secure.set_verify_callback(ssl::host_name_verification(address.Host));
    // Tells the server which name is meant, so that one with several certificates can choose.
    SSL_set_tlsext_host_name(secure.native_handle(), address.Host.c_str());
    co_await secure.async_handshake(ssl::stream_base::client, use_awaitable);
    co_return co_await std::make_shared<Socket<SecureStream>>(std::move(secure), SilenceOfTown, context)->ShakeAsGame(host);
}

CloudSocket::Awaitable<std::shared_ptr<CloudSocket>> CloudSocket::Accept(
    asio::ip::tcp::socket socket, ssl::context* certificate, seconds patience, std::shared_ptr<HeldMemory::Sum> neighbours) {
    socket.set_option(asio::ip::tcp::no_delay(true));
    beast::tcp_stream stream(std::move(socket));
    if (!certificate)
        co_return co_await std::make_shared<Socket<PlainStream>>(std::move(stream), SilenceOfGame, nullptr, patience, neighbours)
            ->ShakeAsTown();
    SecureStream secure(std::move(stream), *certificate);
    // TLS and WebSocket handshake each have the whole patience: with 5 s, a game may take nearly
    // 10 s for both.
    beast::get_lowest_layer(secure).expires_after(patience);
    co_await secure.async_handshake(ssl::stream_base::server, use_awaitable);
    co_return co_await std::make_shared<Socket<SecureStream>>(std::move(secure), SilenceOfGame, nullptr, patience, neighbours)
        ->ShakeAsTown();
}

void CloudSocket::Send(std::string text) {
    const std::size_t size = text.size();
    // Counted on the sender's thread already, so that texts still on their way to the executor are
    // included.
    if (_memory.Take(size))
        return asio::post(Executor(), [self = shared_from_this(), text = std::move(text)]() mutable { self->Add(std::move(text)); });
    _memory.GiveBack(size);
    asio::post(Executor(), [self = shared_from_this()] { self->Close(); });
}

void CloudSocket::Add(std::string text) {
    if (_unsent.size() >= MostUnsentTexts || _unsentBytes > MostUnsentBytes) {
        _memory.GiveBack(text.size());
        return Close();
    }
    _unsentBytes += text.size();
    _unsent.push_back(std::move(text));
    // A text stays in the queue until it is written, so a size of 1 means that no WriteAll is
    // running. A WebSocket allows just one write at a time.
    if (_unsent.size() == 1) asio::co_spawn(Executor(), WriteAll(), asio::detached);
}

void CloudSocket::CloseWhenSent() {
    _closesWhenSent = true;
    // With an empty queue no WriteAll is there to see the flag.
    if (_unsent.empty()) Close();
}

CloudSocket::Awaitable<void> CloudSocket::WriteAll() {
    // Nobody else need hold the socket while this runs detached.
    const auto self = shared_from_this();
    try {
        while (!_unsent.empty()) {
            // Add may append during the wait; a deque leaves its other elements in place then, so
            // the text being written doesn't move.
            co_await Write(_unsent.front());
            _unsentBytes -= _unsent.front().size();
            _memory.GiveBack(_unsent.front().size());
            _unsent.pop_front();
        }
        if (_closesWhenSent) Close();
    } catch (const std::exception&) {
        Close();  // whoever reads learns of it
    }
}

}
