/*
 * Starts a private PostgreSQL server on first use and hands out databases on it. NewDatabase and
 * LoseConnections both go through TheServer, whose static object makes the folder, runs initdb,
 * forks the server and waits until it accepts a connection. When the process exits normally, its
 * destructor stops the server and removes the folder.
 */
#include "tests/server/TemporaryPostgres.h"

#include <pqxx/pqxx>
#include <pwd.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <thread>

namespace {

class Server {
public:
    Server() {
        std::string name = (std::filesystem::temp_directory_path() / "lodestar-postgres-XXXXXX").string();
        if (!mkdtemp(name.data())) throw std::runtime_error("there is no temporary folder");
        _folder = name;
        // It refuses to run as root.
        const passwd* const user = geteuid() == 0 ? getpwnam("postgres") : nullptr;
        if (user && chown(name.c_str(), user->pw_uid, user->pw_gid) != 0) throw std::runtime_error("postgres can't have " + name);
        // setpriv has the kernel send SIGQUIT to the server when its parent dies, so that it also
        // ends if the tests crash and no destructor runs.
        const std::string as =
            user ? "setpriv --reuid postgres --regid postgres --clear-groups --pdeathsig QUIT " : "setpriv --pdeathsig QUIT ";
        const std::string program = Program(), data = name + "/data", log = " > " + name + "/log 2>&1";
        if (std::system((as + program + "/initdb -D " + data + " -U tester -A trust -E UTF8 --locale C --no-sync" + log).c_str()) != 0)
            throw std::runtime_error("PostgreSQL can't make its folder; see " + name + "/log");
        _process = fork();
        if (_process == 0) {
            // Each exec replaces the program but keeps the process, so _process is the server
            // itself and not a shell around it.
            const std::string command =
                "exec " + as + program + "/postgres -D " + data + " -k " + name + " -c listen_addresses= -c fsync=off" + log;
            execl("/bin/sh", "sh", "-c", command.c_str(), nullptr);
            _exit(127);
        }
        // Tries for at least 30 seconds, 600 times 50 milliseconds; only a failed connection is
        // tried again.
        for (int tries = 0; tries < 600; ++tries) {
            try {
                pqxx::connection connection(Address("postgres"));
                return;
            } catch (const pqxx::broken_connection&) {
                std::this_thread::sleep_for(std::chrono::milliseconds(50));
            }
        }
        throw std::runtime_error("PostgreSQL doesn't start; see " + name + "/log");
    }
    ~Server() {
        kill(_process, SIGQUIT);
        waitpid(_process, nullptr, 0);
        std::error_code ignored;
        std::filesystem::remove_all(_folder, ignored);
    }
    // A host that begins with a slash is the folder of the Unix socket, which -k sets. The server
    // has no TCP port that could collide with another's.
    std::string Address(const std::string& database) const { return "postgresql://tester@/" + database + "?host=" + _folder.string(); }

private:
    // Debian keeps each version in a folder of its own.
    static std::string Program() {
        for (const auto& version : std::filesystem::directory_iterator("/usr/lib/postgresql"))
            if (std::filesystem::exists(version.path() / "bin/initdb")) return (version.path() / "bin").string();
        throw std::runtime_error("PostgreSQL is not installed");
    }
    std::filesystem::path _folder;
    pid_t _process = -1;
};

Server& TheServer() {
    static Server server;
    return server;
}

void Run(const std::string& sql) {
    pqxx::connection connection(TheServer().Address("postgres"));
    // CREATE DATABASE can't run inside a transaction.
    pqxx::nontransaction(connection).exec(sql);
}

}

std::string TemporaryPostgres::NewDatabase() {
    static int number = 0;
    const std::string name = "town" + std::to_string(++number);
    Run("CREATE DATABASE " + name);
    return TheServer().Address(name);
}

// Run itself is connected to the database postgres, which the pattern doesn't match, so it doesn't
// end its own connection.
void TemporaryPostgres::LoseConnections() { Run("SELECT pg_terminate_backend(pid) FROM pg_stat_activity WHERE datname LIKE 'town%'"); }
