/*
 * Wraps OpenSSL for AES-128 in CBC mode, MD5 as hex text and salted password hashes, and brings
 * its own Base64 to turn bytes into text. Encrypt and Decrypt share Run; HashPassword and
 * IsPassword share Derive and agree only with the same salt and rounds. Malformed Base64 throws a
 * FormatError, a failing cipher or hash a CryptographicError.
 */
#include "engine/store/Encryption.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <array>
#include <memory>

namespace Engine {

namespace {

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;
const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

std::string Run(std::string_view input, std::string_view key, std::string_view vector, bool encrypts) {
    if (key.size() != 16 || vector.size() != 16) throw CryptographicError("key and vector must have 16 bytes");
    const Context context(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    // Padding adds 1 to 16 bytes when encrypting: 5 bytes become 16, and 16 become 32. The spare
    // block makes room for it, and the string is cut to the written length at the end.
    std::string output(input.size() + 16, '\0');
    int length = 0, rest = 0;
    // The order matters: && stops at the first failure, and the last call writes behind the bytes
    // that the second has counted in length.
    const bool isFine = EVP_CipherInit_ex(context.get(), EVP_aes_128_cbc(), nullptr, Bytes(key), Bytes(vector), encrypts) == 1 &&
        EVP_CipherUpdate(context.get(), Bytes(output), &length, Bytes(input), static_cast<int>(input.size())) == 1 &&
        EVP_CipherFinal_ex(context.get(), Bytes(output) + length, &rest) == 1;
    if (!isFine) throw CryptographicError(encrypts ? "the text can't be encrypted" : "the text was not made with this key, or is damaged");
    output.resize(static_cast<std::size_t>(length + rest));
    return output;
}

// The count isn't stored with a hash: after a change here, IsPassword refuses passwords that were
// hashed before.
constexpr int Rounds = 120'000;
std::string Derive(std::string_view password, std::string_view salt) {
    std::string hash(32, '\0');
    if (PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()), Bytes(salt), static_cast<int>(salt.size()), Rounds,
            EVP_sha256(), 32, Bytes(hash)) != 1)
        throw CryptographicError("the password can't be hashed");
    return hash;
}

constexpr std::string_view Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

}

std::string Encrypt(std::string_view plain, std::string_view key, std::string_view vector) { return Run(plain, key, vector, true); }
std::string Decrypt(std::string_view cipher, std::string_view key, std::string_view vector) { return Run(cipher, key, vector, false); }

std::string ToBase64(std::string_view bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        unsigned group = 0;
        // Missing bytes at the end count as 0. The single byte 0x41 gives the group 0x410000, thus
        // the digits 16 and 16 and two signs of padding: QQ==.
        for (std::size_t k = 0; k < 3; ++k) group = group << 8 | (i + k < bytes.size() ? static_cast<unsigned char>(bytes[i + k]) : 0u);
        for (std::size_t k = 0; k < 4; ++k) text += i + k <= bytes.size() ? Digits[group >> (18 - 6 * k) & 63] : '=';
    }
    return text;
}

std::string FromBase64(std::string_view text) {
    if (text.size() % 4 != 0) throw FormatError("a Base64 text has a length that four divides");
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    for (std::size_t i = 0; i < text.size(); i += 4) {
        unsigned group = 0;
        int padding = 0;
        for (std::size_t k = 0; k < 4; ++k) {
            const char c = text[i + k];
            const auto digit = Digits.find(c);
            // Padding may stand only in the last two places of the text, and no digit may follow
            // it: QQ== passes, QQ=A throws.
            if (c == '=' && k >= 2 && i + 4 == text.size()) ++padding;
            else if (digit == std::string_view::npos || padding > 0) throw FormatError("the text is no Base64");
            group = group << 6 | (c == '=' ? 0u : static_cast<unsigned>(digit));
        }
        // Two signs of padding leave one byte: of the group 0x410000 from QQ==, only 0x41 is kept.
        for (int k = 0; k < 3 - padding; ++k) bytes += static_cast<char>(group >> (16 - 8 * k) & 255);
    }
    return bytes;
}

std::string Md5(std::string_view bytes) {
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest{};
    unsigned length = 0;
    if (EVP_Digest(bytes.data(), bytes.size(), digest.data(), &length, EVP_md5(), nullptr) != 1)
        throw CryptographicError("there is no MD5 here");
    std::string text;
    for (unsigned i = 0; i < length; ++i) {
        text += "0123456789abcdef"[digest[i] >> 4];
        text += "0123456789abcdef"[digest[i] & 15];
    }
    return text;
}

// The colon is no Base64 digit, so IsPassword can split at the first one. The result has 24 + 1 +
// 44 characters.
std::string HashPassword(std::string_view password) {
    std::string salt(16, '\0');
    if (RAND_bytes(Bytes(salt), 16) != 1) throw CryptographicError("there are no random numbers");
    return ToBase64(salt) + ":" + ToBase64(Derive(password, salt));
}

// False without a colon, but a FormatError when either part is no Base64.
bool IsPassword(std::string_view password, std::string_view hash) {
    const auto colon = hash.find(':');
    if (colon == std::string_view::npos) return false;
    const std::string wanted = FromBase64(hash.substr(colon + 1));
    const std::string given = Derive(password, FromBase64(hash.substr(0, colon)));
    // The sizes are compared first because CRYPTO_memcmp reads given.size() bytes from both; its
    // time doesn't depend on where they differ.
    return wanted.size() == given.size() && CRYPTO_memcmp(wanted.data(), given.data(), given.size()) == 0;
}

}
