/*
 * Turns the command line into settings, opens a town with them and keeps it open until a signal
 * ends it. Once the host is built, the main thread only waits for signals and writes a report
 * about every minute. The order counts: the limit on files is raised and the signals are set up
 * before the host is built, because its threads inherit the signal mask. A standard exception on
 * the way is printed, and the process ends with a failure.
 */
#include "engine/object/Error.h"
#include "engine/object/Log.h"
#include "town/Host.h"
#include "town/PostgresDatabase.h"

#include <malloc.h>
#include <sys/resource.h>

#include <charconv>
#include <csignal>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr const char* Help = R"(A town in which games meet over a network, until it is told to end. Options:
  --port N            where it is found; else 4000
  --data DIR          what it knows; the same town goes on whenever it is started with this folder. While less than 100 MB are free there, players
                      chat and duel on, but nobody new comes, and nothing is stored that needs more room than before
  --store ADDRESS     keeps it in a PostgreSQL server instead, "postgresql://user@host/database". Several towns with the same one are one town
                      to their players, side by side behind a load balancer that passes connections on with their addresses: else all players
                      count as one household
  --certificate FILE  proves to games that this is the town they look for: a chain in PEM form, as certificate authorities give it
  --key FILE          the certificate's key, in PEM form
Without a certificate only games on this machine are let in.
)";

// Options come in pairs, so a name at the very end is said to need a value, even if there is no
// such option. Of an option given twice, the last counts.
Town::Host::Settings ReadOptions(int count, char** arguments) {
    Town::Host::Settings settings;
    settings.Port = 4000;
    for (int i = 1; i < count; i += 2) {
        const std::string name = arguments[i];
        if (i + 1 == count) throw Engine::ArgumentError(name + " needs a value");
        const std::string value = arguments[i + 1];
        if (name == "--data") settings.Data.Folder = value, settings.Data.LeastRoom = 100'000'000;
        else if (name == "--store") settings.Data.OpenData = [value] { return std::make_unique<Town::PostgresDatabase>(value); };
        else if (name == "--certificate") settings.Certificate = value;
        else if (name == "--key") settings.Key = value;
        else if (name == "--port") {
            // from_chars stops at the first character that does not belong to the number, so
            // without the test of end, 80x would pass as 80.
            const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), settings.Port);
            if (error != std::errc() || end != value.data() + value.size())
                throw Engine::ArgumentError("--port needs a number up to 65535");
        } else throw Engine::ArgumentError("there is no option " + name + "; --help lists them");
    }
    // Either of the two is enough, and both may be given.
    if (settings.Data.Folder.empty() && !settings.Data.OpenData)
        throw Engine::ArgumentError("--data is missing: the folder where the town keeps what it knows");
    // True when exactly one of them is given.
    if (settings.Certificate.empty() != settings.Key.empty()) throw Engine::ArgumentError("--certificate and --key belong together");
    settings.Data.ContentFolders = Town::Host::ContentFolders();
    return settings;
}

// Each game needs a file, and the usual thousand is soon gone.
void AllowManyConnections() {
    // A process may raise its soft limit as far as the hard one without special rights.
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    limit.rlim_cur = limit.rlim_max;
    setrlimit(RLIMIT_NOFILE, &limit);
}

}

int main(int count, char** arguments) {
    try {
        if (count == 2 && std::string(arguments[1]) == "--help") {
            std::fputs(Help, stdout);
            return EXIT_SUCCESS;
        }
        const auto settings = ReadOptions(count, arguments);
        AllowManyConnections();
        sigset_t ends;
        sigemptyset(&ends);
        for (const int signal : {SIGINT, SIGTERM, SIGHUP}) sigaddset(&ends, signal);
        // With a null action, sigaction changes nothing and only tells how SIGHUP is handled now;
        // nohup starts a program with it ignored.
        struct sigaction atHangUp{};
        sigaction(SIGHUP, nullptr, &atHangUp);
        if (atHangUp.sa_handler == SIG_IGN) sigdelset(&ends, SIGHUP);  // with nohup it goes on when the terminal is closed
        // Otherwise a write to a connection that the other side has closed could end the whole
        // process; now the write fails with an error instead.
        std::signal(SIGPIPE, SIG_IGN);                                 // and what it then says is read by nobody
        // Must come before the host is built. A thread that did not block these signals could
        // receive one, and its default action ends the process without the closing report.
        pthread_sigmask(SIG_BLOCK, &ends, nullptr);                    // in the host's threads, too

        Town::Host host(settings);
        Engine::Log::Info("The town is open at port {0}{1}.", host.Port(), settings.Certificate.empty() ? ", for this machine alone" : "");
        constexpr timespec Minute{60, 0};
        // Gives the signal's number when one has come, and -1 when a minute has passed without; so
        // the body runs after a quiet minute, and a signal ends the loop.
        while (sigtimedwait(&ends, nullptr, &Minute) < 0) {
            Engine::Log::DeliverFromThreads();
            Engine::Log::Info("{0}", host.Report());
            malloc_trim(0);  // what a crowd took goes back to the machine
        }
        Engine::Log::Info("The town closes. {0}", host.Report());
        return EXIT_SUCCESS;
    } catch (const std::exception& error) {
        // The host lives inside the try, so if it was built, it is already destroyed here.
        std::fprintf(stderr, "%s\n", error.what());
        return EXIT_FAILURE;
    }
}
