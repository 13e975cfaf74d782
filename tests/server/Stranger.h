#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// A connection to a town on this machine that says whatever it is told to.
class Stranger {
public:
    // The machine has many addresses: 127.0.0.1, 127.0.0.2 and so on. To the town each of them is somebody else.
    explicit Stranger(std::uint16_t port, std::uint32_t address = 1);
    Stranger(Stranger&& other) noexcept;
    ~Stranger();

    // False once the town doesn't listen any more.
    bool Say(std::string_view bytes);
    // What the town says next, up to this word. Empty when that doesn't come: the town has ended the connection, or says nothing for long.
    std::string HearUpTo(const std::string& word);
    bool IsSentAway();
    // At this moment.
    bool IsAnswered() const;

    // What begins a WebSocket, and a text as it goes through one, which may say that it is longer than it is.
    static const std::string Greeting;
    // What begins TLS. The town must prove who it is before it learns whether he means it.
    static std::string SecureGreeting();
    static std::string Frame(const std::string& text, std::uint64_t length = 0);

private:
    bool Listen();

    int _socket;
    std::string _heard;
    bool _isLate = false;
};
