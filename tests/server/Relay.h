#pragma once
#include <cstddef>
#include <cstdint>
#include <memory>

// A network between games and a town at a port of this machine, which breaks when a test says so.
class Relay {
public:
    explicit Relay(std::uint16_t town);
    ~Relay();
    std::uint16_t Port() const;
    // Ends all connections. New ones can be made at once.
    void Cut();
    // They stay, and carry nothing any more: the phone has gone to another network.
    void Forget();
    // Cuts as soon as the town has said so many bytes more.
    void CutAfter(std::size_t bytes);

private:
    class Inside;
    std::unique_ptr<Inside> _inside;
};
