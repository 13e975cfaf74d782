#pragma once
#include <string>
#include <string_view>

namespace Util {

// A short fingerprint of a text, as two hexadecimal digits a byte. For comparing, never for secrets.
struct MD5Hasher {
    static std::string ComputeHash(std::string_view input);
};

}
