#include "town/Host.h"

#include "engine/object/Finally.h"
#include "engine/object/Format.h"
#include "engine/object/Guard.h"
#include "engine/object/Log.h"
#include "town/Visitor.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ip/v6_only.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/ssl/context.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/strand.hpp>
#include <boost/asio/thread_pool.hpp>
#include <boost/asio/use_awaitable.hpp>

#include <malloc.h>
#include <sys/resource.h>

#include <algorithm>
#include <cmath>
#include <future>
#include <set>
#include <thread>
#include <unordered_map>

namespace Town {

namespace asio = boost::asio;
using asio::ip::tcp;
using std::chrono::seconds;

class Host::Inside {
public:
    explicit Inside(const Settings& settings);
    ~Inside();
    std::uint16_t Port() const { return _port; }
    std::string Report();

private:
    static tcp::acceptor Open(const asio::any_io_executor& executor, const Settings& settings);
    bool HasRoom();
    void Serve();
    asio::awaitable<void> LetIn();
    asio::awaitable<void> Receive(tcp::socket socket);
    asio::awaitable<std::shared_ptr<Visitor>> Greet(tcp::socket socket, const std::string& address);
    bool IsFull() const;
    bool TakePlace(const std::string& address);
    void LeavePlace(const std::string& address);

    Square _square;
    Desk _mainDesk, _passwordDesk;
    std::atomic<int> _connections = 0, _strangers = 0;  // who of them has not said yet what he wants
    const int _mostOfAddress;
    std::mutex _mutex;
    std::set<std::shared_ptr<Visitor>> _visitors;
    std::unordered_map<std::string, int> _places;  // that are taken, by address

    // Connections end with it at the latest, and give back what they hold above.
    asio::io_context _context;
    asio::thread_pool _longTexts{1};
    std::optional<asio::ssl::context> _certificate;
    tcp::acceptor _door;
    const std::uint16_t _port;
    std::vector<std::thread> _threads;
};

// Whoever hosts reads what can't be done, and why.
template <class Action>
static void Try(const std::string& what, const Action& action) {
    try {
        action();
    } catch (const boost::system::system_error& error) {
        throw Engine::InvalidOperationError(what + " can't be used: " + error.code().message());
    }
}

// Without a certificate nobody outside this machine hears anything.
tcp::acceptor Host::Inside::Open(const asio::any_io_executor& executor, const Settings& settings) {
    const bool isPublic = !settings.Certificate.empty();
    tcp::acceptor door(executor);
    boost::system::error_code isOldNetwork;  // some machines know no addresses of version 6; where there are any, the door is for both
    if (isPublic) door.open(tcp::v6(), isOldNetwork);
    const bool isForBoth = door.is_open();
    if (!isForBoth) door.open(tcp::v4());
    door.set_option(asio::socket_base::reuse_address(true));
    if (isForBoth) door.set_option(asio::ip::v6_only(false));
    const tcp::endpoint everywhere(isForBoth ? tcp::v6() : tcp::v4(), settings.Port), here(asio::ip::address_v4::loopback(), settings.Port);
    Try("Port " + std::to_string(settings.Port), [&] {
        door.bind(isPublic ? everywhere : here);
        door.listen(4096);
    });
    return door;
}

Host::Inside::Inside(const Settings& settings)
    : _mainDesk(settings.Data, [this](const auto& changes) { _square.TellChanges(changes); }),
      _passwordDesk(settings.Data, [](const auto&) {}),
      _mostOfAddress(settings.MostOfAddress),
      _door(Open(asio::make_strand(_context), settings)),
      _port(_door.local_endpoint().port()) {
    mallopt(M_MMAP_THRESHOLD, 1'000'000);  // what long texts took goes back to the machine as soon as they are gone
    if (!settings.Certificate.empty()) {
        _certificate.emplace(asio::ssl::context::tls_server);
        _certificate->set_options(asio::ssl::context::no_tlsv1 | asio::ssl::context::no_tlsv1_1);
        Try("The certificate " + settings.Certificate, [&] { _certificate->use_certificate_chain_file(settings.Certificate); });
        Try("The key " + settings.Key, [&] { _certificate->use_private_key_file(settings.Key, asio::ssl::context::pem); });
        if (X509_cmp_current_time(X509_get0_notAfter(SSL_CTX_get0_certificate(_certificate->native_handle()))) < 0)
            Engine::Log::Warning("The certificate {0} has expired: games stay away until there is a new one.", settings.Certificate);
    }
    _square.MainDesk = &_mainDesk;
    _square.PasswordDesk = &_passwordDesk;
    _square.LongTexts = _longTexts.get_executor();
    asio::co_spawn(_door.get_executor(), LetIn(), asio::detached);
    for (unsigned i = 0; i < std::max(2u, std::thread::hardware_concurrency() / 2); ++i) _threads.emplace_back([this] { Serve(); });
}

// When there is no memory left, whoever needed it loses his connection.
void Host::Inside::Serve() {
    while (!_context.stopped()) Engine::Guard([this] { _context.run(); }, [] { return "a connection"; });
}

Host::Inside::~Inside() {
    constexpr seconds ToHearAnswers(2);
    asio::post(_door.get_executor(), [this] { _door.close(); });
    _mainDesk.Close();
    _passwordDesk.Close();
    const auto isEmpty = [this] {
        const std::lock_guard lock(_mutex);
        return _visitors.empty();
    };
    {
        const std::lock_guard lock(_mutex);
        for (const auto& visitor : _visitors) visitor->SendAway();
    }
    for (auto end = std::chrono::steady_clock::now() + ToHearAnswers; !isEmpty() && std::chrono::steady_clock::now() < end;)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    _longTexts.stop();
    _longTexts.join();
    _context.stop();
    for (std::thread& thread : _threads) thread.join();
    _visitors.clear();
}

// Each connection needs a file, and some are left for the town's data.
bool Host::Inside::IsFull() const {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    return static_cast<rlim_t>(_connections) >= files.rlim_cur - files.rlim_cur / 10;
}

asio::awaitable<void> Host::Inside::LetIn() {
    while (_door.is_open()) {
        boost::system::error_code error;
        tcp::socket socket(_context);
        const bool isFull = IsFull();
        if (!isFull) socket = co_await _door.async_accept(asio::make_strand(_context), asio::redirect_error(asio::use_awaitable, error));
        if (!isFull && !error) {
            const auto executor = socket.get_executor();
            Engine::Guard([&] { asio::co_spawn(executor, Receive(std::move(socket)), asio::detached); }, [] { return "a newcomer"; });
        } else if (_door.is_open()) {
            // Whoever waits may come in as soon as one has left.
            asio::steady_timer pause(_door.get_executor(), std::chrono::milliseconds(50));
            co_await pause.async_wait(asio::redirect_error(asio::use_awaitable, error));
        }
    }
}

// Whoever has a whole network of addresses counts as one.
static std::string NameOf(const asio::ip::address& address) {
    if (address.is_v4()) return address.to_string();
    const auto six = address.to_v6();
    if (six.is_v4_mapped()) return asio::ip::make_address_v4(asio::ip::v4_mapped, six).to_string();
    const auto bytes = six.to_bytes();
    return {bytes.begin(), bytes.begin() + 8};
}

// Null when he is somebody else than a game.
asio::awaitable<std::shared_ptr<Visitor>> Host::Inside::Greet(tcp::socket socket, const std::string& address) {
    constexpr int ManyStrangers = 1000;
    // In a crowd of those who say nothing nobody has much time.
    const seconds patience(++_strangers > ManyStrangers ? 2 : 10);
    const Engine::Finally leaveStrangers{[this] { --_strangers; }};
    try {
        const auto executor = socket.get_executor();
        auto connection = co_await Engine::CloudSocket::Accept(
            std::move(socket), _certificate ? &*_certificate : nullptr, patience, _square.MemoryOf(address));
        co_return std::make_shared<Visitor>(_square, std::move(connection), executor, address);
    } catch (const std::exception&) {
        co_return nullptr;
    }
}

bool Host::Inside::TakePlace(const std::string& address) {
    const std::lock_guard lock(_mutex);
    int& taken = _places[address];
    if (taken >= _mostOfAddress) return false;
    ++taken;
    return true;
}

void Host::Inside::LeavePlace(const std::string& address) {
    const std::lock_guard lock(_mutex);
    if (--_places[address] == 0) _places.erase(address);
}

asio::awaitable<void> Host::Inside::Receive(tcp::socket socket) {
    ++_connections;
    const Engine::Finally leaveAll{[this] { --_connections; }};
    const auto executor = socket.get_executor();
    boost::system::error_code hasLeft;
    const std::string address = NameOf(socket.remote_endpoint(hasLeft).address());
    if (hasLeft) co_return;
    const auto visitor = co_await Greet(std::move(socket), address);
    if (!visitor || !TakePlace(address)) co_return;
    const Engine::Finally leavePlace{[&] { LeavePlace(address); }};
    {
        const std::lock_guard lock(_mutex);
        _visitors.insert(visitor);
    }
    const auto timer = std::make_shared<asio::steady_timer>(executor, seconds(30));
    const Engine::Finally leave{[&] {
        timer->cancel();
        const std::lock_guard lock(_mutex);
        _visitors.erase(visitor);
    }};
    timer->async_wait([visitor, timer](const boost::system::error_code& error) {
        if (!error) visitor->LeaveIfSilent();
    });
    co_await visitor->Stay();
}

bool Host::Inside::HasRoom() {
    const auto answer = std::make_shared<std::promise<bool>>();
    _mainDesk.Do({"the host", 0}, [answer](const Engine::CloudBackend& backend) {
        answer->set_value(backend.HasRoom());
        return [] {};
    });
    auto hasRoom = answer->get_future();
    return hasRoom.wait_for(seconds(5)) != std::future_status::ready || hasRoom.get();
}

std::string Host::Inside::Report() {
    std::vector<double> times;
    {
        const std::lock_guard lock(_square.TimesMutex);
        times = std::exchange(_square.Times, {});
    }
    std::ranges::sort(times);
    const auto slowest = [&](double part) {
        return times.empty() ? 0.0 : std::round(10 * times[static_cast<std::size_t>(static_cast<double>(times.size() - 1) * part)]) / 10;
    };
    return Engine::Format("{0} players are here. {1} calls were answered in {2} ms, the slowest hundredth in {3} ms or more.{4}",
        _square.Players.load(), times.size(), slowest(0.5), slowest(0.99),
        HasRoom() ? "" : " The disk is nearly full: nobody new is let in, and no further characters are stored.");
}

Host::Host(const Settings& settings) : _inside(std::make_unique<Inside>(settings)) {}
Host::~Host() = default;
std::uint16_t Host::Port() const { return _inside->Port(); }
std::string Host::Report() { return _inside->Report(); }

}
