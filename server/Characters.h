#pragma once
#include "server/Server.h"

namespace Server {

// The characters that players last played, as others see them. Each comes from a stranger's phone and goes to others, whose games must be
// able to read it.
class Characters {
public:
    // In bytes. Newer games may say more than the town knows, but not without end: whoever meets the character carries all of it.
    static constexpr std::size_t Largest = 30'000, LongestRequest = RequestWith(Largest);

    // The one in this request. Whatever a game couldn't read is refused.
    static Value Read(const Request& request);
    // Whether games can read it: all its fields are of the right type and range. Missing ones are fine.
    static bool IsReadable(const Value& character);
    static std::vector<std::string> FieldNames();

    static void Keep(const Request& request, const std::string& userId, const Value& character);
    // Null when the player has none yet.
    static Value Get(const Request& request, const std::string& userId);
    // Without what identifies the device and its owner.
    static Value WithoutPrivateFields(Value character);
};

}
