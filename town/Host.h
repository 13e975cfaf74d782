#pragma once
#include "engine/cloud/CloudBackend.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Town {

// A town of its own: the backend for many games at once, which reach it through the network (Engine::CloudWire). It has the functions of server/
// and checks there what players may do; what they watch, CloudBackend checks. Nobody reaches the data in any other way.
//
// Each connection is a Visitor, served by a few threads. He hands what he is asked to a Desk, which serves each in turn, one job after another, and
// is the only place where data are read and written; what it tells goes back to the visitors.
class Host {
public:
    struct Settings {
        Engine::CloudBackend::Settings Data;
        std::uint16_t Port = 0;        // 0: any that is free
        std::string Certificate, Key;  // PEM files. Without them only games on this machine are let in
        int MostOfAddress = 5000;      // games at once, in a small or full town fewer. The customers of a provider share an address
    };
    // Serves from now on. Raises an error when it can't.
    explicit Host(const Settings& settings);
    // Answers what it was asked, for as long as a few seconds allow, and closes.
    ~Host();

    // Those of the program, wherever it is started from.
    static std::vector<std::string> ContentFolders();
    std::uint16_t Port() const;
    // In one line: how many are there, and how long their answers took since the last report.
    std::string Report();

private:
    class Inside;
    std::unique_ptr<Inside> _inside;
};

}
