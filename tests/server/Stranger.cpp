/*
 * Plays a raw TCP client against a server on the loopback network, so that a test can send it any
 * bytes. What Listen receives gathers in _heard, from which HearUpTo cuts piece by piece, and
 * _isLate remembers whether the last wait ran out of time. Greeting, SecureGreeting and Frame only
 * build bytes, which Say sends.
 */
#include "tests/server/Stranger.h"

#include <netinet/in.h>
#include <openssl/ssl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <memory>
#include <system_error>
#include <utility>

static sockaddr_in Place(std::uint32_t address, std::uint16_t port) {
    return {AF_INET, htons(port), {htonl((INADDR_LOOPBACK & ~0xffu) + address)}, {}};
}

Stranger::Stranger(std::uint16_t port, std::uint32_t address) : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
    const sockaddr_in here = Place(address, 0), town = Place(1, port);
    const int yes = 1;
    setsockopt(_socket, IPPROTO_IP, IP_BIND_ADDRESS_NO_PORT, &yes, sizeof yes);  // to find one for each takes long once thousands have come
    if ((address != 1 && bind(_socket, reinterpret_cast<const sockaddr*>(&here), sizeof here) != 0) ||
        connect(_socket, reinterpret_cast<const sockaddr*>(&town), sizeof town) != 0)
        throw std::system_error(errno, std::generic_category(), "no connection to the town");
    // After ten seconds of silence recv fails with EAGAIN, which Listen notes as late; without
    // this a test could wait forever.
    const timeval patience{10, 0};
    setsockopt(_socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
}

Stranger::Stranger(Stranger&& other) noexcept
    : _socket(std::exchange(other._socket, -1)), _heard(std::move(other._heard)), _isLate(other._isLate) {}

Stranger::~Stranger() {
    if (_socket >= 0) close(_socket);
}

bool Stranger::Say(std::string_view bytes) {
    while (!bytes.empty()) {
        // One send may take only a part, so the loop goes on with the rest. Without MSG_NOSIGNAL a
        // closed connection would end the whole test process by SIGPIPE.
        const ssize_t sent = send(_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (sent <= 0) return false;
        bytes.remove_prefix(static_cast<std::size_t>(sent));
    }
    return true;
}

std::string Stranger::HearUpTo(const std::string& word) {
    std::size_t end = 0;
    // Searches all that was heard again after each piece, as the word may be split between two.
    while ((end = _heard.find(word)) == std::string::npos)
        if (!Listen()) return {};
    std::string part = _heard.substr(0, end + word.size());
    _heard.erase(0, part.size());
    return part;
}

bool Stranger::IsSentAway() {
    // An end or an error stops the reading and counts as sent away; ten seconds of silence stop it
    // too, but don't count.
    while (Listen()) {}
    return !_isLate;
}

bool Stranger::IsAnswered() const {
    char first = 0;
    // Peeking leaves the byte for Listen.
    return recv(_socket, &first, 1, MSG_PEEK | MSG_DONTWAIT) > 0;
}

bool Stranger::Listen() {
    std::array<char, 4096> bytes;
    const ssize_t count = recv(_socket, bytes.data(), bytes.size(), 0);
    _isLate = count < 0 && errno == EAGAIN;
    if (count > 0) _heard.append(bytes.data(), static_cast<std::size_t>(count));
    return count > 0;
}

const std::string Stranger::Greeting =
    "GET / HTTP/1.1\r\nHost: town\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n"
    "Sec-WebSocket-Version: 13\r\n\r\n";

std::string Stranger::SecureGreeting() {
    const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context(SSL_CTX_new(TLS_client_method()), &SSL_CTX_free);
    SSL_CTX_set1_groups_list(context.get(), "X25519");  // which the town takes: else it is answered at no cost
    const std::unique_ptr<SSL, decltype(&SSL_free)> game(SSL_new(context.get()), &SSL_free);
    BIO* const sent = BIO_new(BIO_s_mem());
    SSL_set_bio(game.get(), BIO_new(BIO_s_mem()), sent);  // both are the game's now
    // Can't finish, as nobody answers: it writes its first message into sent and returns.
    SSL_connect(game.get());
    const char* bytes = nullptr;
    const long size = BIO_get_mem_data(sent, &bytes);
    return {bytes, static_cast<std::size_t>(size)};
}

std::string Stranger::Frame(const std::string& text, std::uint64_t length) {
    if (length == 0) length = text.size();
    // For example, 200 takes two bytes: the frame's second byte becomes 0x80 | 126, then follow
    // 0x00 and 0xC8, highest first.
    const int lengthBytes = length < 126 ? 0 : length < 65'536 ? 2 : 8;
    std::string frame = "\x81";
    frame += static_cast<char>(0x80 | (lengthBytes == 0 ? length : lengthBytes == 2 ? 126 : 127));
    for (int byte = lengthBytes - 1; byte >= 0; --byte) frame += static_cast<char>(length >> 8 * byte & 0xff);
    // A client must mask its text; a mask of zeros leaves it as it is.
    return frame + std::string(4, '\0') + text;
}
