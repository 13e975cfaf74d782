#pragma once
#include "server/Server.h"

namespace Server {

// The characters that players last played, as others see them. Each comes from a stranger's phone and goes to others, whose games must be
// able to read it.
class Characters {
public:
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
