#pragma once
#include <string>

namespace Backend {

// A question that is answered with a gift. Its number goes along, and stays the same until the town has answered, with the gift or a refusal:
// so whoever lost the connection in between asks again, and the town knows that it is no second use.
class GiftQuestion {
public:
    // The same name is the same question, also in another run of the game.
    explicit GiftQuestion(const std::string& name) : _key("Question/" + name) {}

    bool IsOpen() const;         // asked, and not answered yet
    std::string Number() const;  // a new one when it isn't open
    void Close() const;

private:
    std::string _key;
};

}
