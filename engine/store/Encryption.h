#pragma once
#include "engine/object/Error.h"

#include <string>
#include <string_view>

namespace Engine {

// A key that doesn't fit, or a text that this key didn't make.
class CryptographicError : public Error {
public:
    using Error::Error;
    const char* KindName() const override { return "CryptographicException"; }
};

// AES-128 in CBC mode with PKCS7 padding. Key and vector have 16 bytes.
std::string Encrypt(std::string_view plain, std::string_view key, std::string_view vector);
std::string Decrypt(std::string_view cipher, std::string_view key, std::string_view vector);

std::string ToBase64(std::string_view bytes);
// Strict: whole groups of four, padding only at the end, nothing else in between. Raises FormatError.
std::string FromBase64(std::string_view text);

// 32 hexadecimal digits. To name things, not to protect them.
std::string Md5(std::string_view bytes);

// A slow hash with a salt of its own, for passwords.
std::string HashPassword(std::string_view password);
bool IsPassword(std::string_view password, std::string_view hash);

}
