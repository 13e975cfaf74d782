#pragma once
#include <string>

namespace Util {

// Flags that live in memory only, until the player returns to the title screen.
class TempBool {
public:
    static void SetBool(const std::string& key, bool value);
    static bool GetBool(const std::string& key, bool defaultValue = false);
    static void Reset();
};

}
