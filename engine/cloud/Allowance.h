#pragma once
#include <chrono>
#include <mutex>
#include <string>
#include <unordered_map>

namespace Engine {

// So much a minute for each. Who was quiet for long may take so much at once, if nothing else is said that of a minute; who takes more than he has
// pays it off. Any thread may ask.
class Allowance {
public:
    using Clock = std::chrono::steady_clock;
    explicit Allowance(double perMinute) : Allowance(perMinute, perMinute) {}
    Allowance(double perMinute, double atOnce) : _perMinute(perMinute), _atOnce(atOnce) {}
    // False, and nothing is taken, when he has nothing left.
    bool Take(const std::string& who, double amount = 1, Clock::time_point now = Clock::now());

private:
    struct Purse {
        double Left;
        Clock::time_point Counted;
    };
    double Refill(const Purse& purse, Clock::time_point now) const;

    const double _perMinute, _atOnce;
    std::mutex _mutex;
    std::unordered_map<std::string, Purse> _purses;
    std::size_t _mostPurses = 1000;
};

}
