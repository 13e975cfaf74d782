#include "town/Host.h"

#include "engine/object/Application.h"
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
#include <boost/asio/use_awaitable.hpp>

#include <malloc.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <future>
#include <limits>
#include <set>
#include <thread>
#include <unordered_map>

namespace Town {

namespace asio = boost::asio;
using asio::ip::tcp;
using std::chrono::seconds;

// More than there are cores, so that newcomers find a free one while several households keep theirs busy.
static constexpr std::size_t Threads = 16, ThreadsOfHousehold = 2;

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
    void Welcome(tcp::socket socket);
    asio::awaitable<void> Receive(tcp::socket socket, std::string address, std::shared_ptr<Engine::HeldMemory::Sum> place);
    int AllPlaces() const;

    // All who come from one address. However many they are, they have so many places, so much memory, and a few of the network's threads.
    struct Household {
        std::vector<asio::any_io_executor> Threads;
        std::size_t Comers = 0;
        int Places = 0;
        Engine::HeldMemory::Sum Memory = 0;
    };
    // Null when his household has as many as it may. It is given back when nothing is left of him, also at the desks: on any thread.
    std::shared_ptr<Household> TakePlace(const std::string& address);

    const int _mostOfAddress, _placesInMemory;
    std::mutex _householdsMutex;
    std::unordered_map<std::string, Household> _households;  // by address, while somebody of it is here
    std::atomic<int> _places = 0;                            // that are taken, in all of them

    Square _square;
    Desk _mainDesk, _passwordDesk;
    std::mutex _mutex;
    std::set<std::shared_ptr<Visitor>> _visitors;

    // Connections end with it at the latest, and give back what they hold above.
    asio::io_context _context;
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

// Somebody who only begins to greet costs a quarter of a megabyte with TLS. All of them have half of the machine.
static int PlacesInMemory() {
    const int megabytes = Engine::Application::TotalMemory();
    return megabytes < 0 ? std::numeric_limits<int>::max() : megabytes / 2 * 4;
}

Host::Inside::Inside(const Settings& settings)
    : _mostOfAddress(settings.MostOfAddress),
      _placesInMemory(PlacesInMemory()),
      _mainDesk(settings.Data, [this](const auto& changes) { _square.TellChanges(changes); }),
      _passwordDesk(settings.Data, [](const auto&) {}),
      _door(Open(asio::make_strand(_context), settings)),
      _port(_door.local_endpoint().port()) {
    mallopt(M_MMAP_THRESHOLD, 1'000'000);  // what long texts took goes back to the machine as soon as they are gone
    mallopt(M_ARENA_MAX, 4);               // else each thread keeps what a crowd took, in a place of its own
    if (!settings.Certificate.empty()) {
        _certificate.emplace(asio::ssl::context::tls_server);
        _certificate->set_options(asio::ssl::context::no_tlsv1 | asio::ssl::context::no_tlsv1_1);
        // The others cost the town many times as much for each greeting, and whoever comes would choose.
        SSL_CTX_set1_groups_list(_certificate->native_handle(), "X25519:P-256");
        Try("The certificate " + settings.Certificate, [&] { _certificate->use_certificate_chain_file(settings.Certificate); });
        Try("The key " + settings.Key, [&] { _certificate->use_private_key_file(settings.Key, asio::ssl::context::pem); });
        if (X509_cmp_current_time(X509_get0_notAfter(SSL_CTX_get0_certificate(_certificate->native_handle()))) < 0)
            Engine::Log::Warning("The certificate {0} has expired: games stay away until there is a new one.", settings.Certificate);
    }
    _square.MainDesk = &_mainDesk;
    _square.PasswordDesk = &_passwordDesk;
    asio::co_spawn(_door.get_executor(), LetIn(), asio::detached);
    for (std::size_t i = 0; i < Threads; ++i) _threads.emplace_back([this] { Serve(); });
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
    _context.stop();
    for (std::thread& thread : _threads) thread.join();
    _visitors.clear();
}

// Each connection needs a file, too, and some are left for the town's data.
int Host::Inside::AllPlaces() const {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    return static_cast<int>(std::min(files.rlim_cur - files.rlim_cur / 10, static_cast<rlim_t>(_placesInMemory)));
}

asio::awaitable<void> Host::Inside::LetIn() {
    while (_door.is_open()) {
        boost::system::error_code error;
        tcp::socket socket(_context);
        const bool isFull = _places >= AllPlaces();
        if (!isFull) socket = co_await _door.async_accept(_context, asio::redirect_error(asio::use_awaitable, error));
        if (!isFull && !error) {
            Engine::Guard([&] { Welcome(std::move(socket)); }, [] { return "a newcomer"; });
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
    return {bytes.begin(), bytes.begin() + 7};
}

std::shared_ptr<Host::Inside::Household> Host::Inside::TakePlace(const std::string& address) {
    std::unique_lock lock(_householdsMutex);
    Household& household = _households[address];
    // The first address may have half of all places, and the fewer are free, the smaller a part of them: however many addresses somebody
    // has, others still find one.
    const double all = AllPlaces(), free = all - _places;
    if (household.Places >= std::clamp<double>(2 * free * free / all, 1, _mostOfAddress)) return nullptr;
    while (household.Threads.size() < ThreadsOfHousehold) household.Threads.emplace_back(asio::make_strand(_context));
    ++household.Places;
    ++_places;
    lock.unlock();
    return {&household, [this, address](Household* left) {
                const std::lock_guard lockAgain(_householdsMutex);
                --_places;
                if (--left->Places == 0) _households.erase(address);
            }};
}

// Before he has said a word: greetings are the most expensive part of a short visit.
void Host::Inside::Welcome(tcp::socket socket) {
    boost::system::error_code hasLeft;
    const tcp::endpoint from = socket.remote_endpoint(hasLeft);
    if (hasLeft) return;
    const std::string address = NameOf(from.address());
    const auto household = TakePlace(address);
    if (!household) return;
    const auto& thread = household->Threads[++household->Comers % ThreadsOfHousehold];
    tcp::socket own(thread);
    const int handle = socket.release();
    boost::system::error_code error;
    own.assign(from.protocol(), handle, error);
    if (error) {
        close(handle);
        return;
    }
    asio::co_spawn(thread, Receive(std::move(own), address, {household, &household->Memory}), asio::detached);
}

asio::awaitable<void> Host::Inside::Receive(tcp::socket socket, std::string address, std::shared_ptr<Engine::HeldMemory::Sum> place) {
    constexpr seconds Patience(10);
    const auto executor = socket.get_executor();
    std::shared_ptr<Visitor> visitor;
    try {
        auto connection =
            co_await Engine::CloudSocket::Accept(std::move(socket), _certificate ? &*_certificate : nullptr, Patience, std::move(place));
        visitor = std::make_shared<Visitor>(_square, std::move(connection), executor, address);
    } catch (const std::exception&) {
        co_return;  // somebody else than a game
    }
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
std::vector<std::string> Host::ContentFolders() {
    const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    return {(program / "content").string(), (program / "../../content").lexically_normal().string()};
}
std::uint16_t Host::Port() const { return _inside->Port(); }
std::string Host::Report() { return _inside->Report(); }

}
