/*
 * Hashes the bytes with MD5 and writes the 16 result bytes as 32 small digits, high half first:
 * 0xA7 becomes "a7".
 */
#include "game/core/MD5Hasher.h"

#include <openssl/evp.h>

namespace Util {

std::string MD5Hasher::ComputeHash(std::string_view input) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    EVP_Digest(input.data(), input.size(), digest, &length, EVP_md5(), nullptr);
    std::string text;
    for (unsigned i = 0; i < length; ++i)
        for (const int half : {digest[i] >> 4, digest[i] & 15}) text += "0123456789abcdef"[half];
    return text;
}

}
