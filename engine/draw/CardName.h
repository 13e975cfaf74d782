#pragma once
#include <atomic>

namespace Engine {

// What the graphics card calls something that lies on it. When the card is opened anew, all old names are void.
class CardName {
public:
    unsigned Get() const { return _run == Run().load() ? _name.load() : 0; }
    void Set(unsigned name) {
        _run = Run().load();
        _name = name;
    }
    explicit operator bool() const { return Get() != 0; }

    // Counts how often the card was opened.
    static std::atomic<int>& Run() {
        static std::atomic<int> run = 0;
        return run;
    }

private:
    std::atomic<unsigned> _name = 0;
    std::atomic<int> _run = 0;
};

}
