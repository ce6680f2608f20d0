#include "localbackend/Secrets.h"

#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Random.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <array>

namespace Kwy::LocalBackend {

constexpr int HASH_BYTES = 32;
using Hash = std::array<unsigned char, HASH_BYTES>;

static std::string HexOf(const unsigned char* bytes, std::size_t count) {
    return Hex({reinterpret_cast<const char*>(bytes), count});
}

std::string NewSecret(int bytes) {
    const auto random = SecureBytes(bytes);
    return HexOf(random.data(), random.size());
}

std::string HashPassword(const std::string& password, const std::string& salt, int rounds) {
    Hash hash;
    const auto* saltBytes = reinterpret_cast<const unsigned char*>(salt.data());
    if (PKCS5_PBKDF2_HMAC(password.data(), int(password.size()), saltBytes, int(salt.size()),
                          rounds, EVP_sha256(), HASH_BYTES, hash.data()) != 1)
        throw Error("HashPassword - the hash cannot be made");
    return HexOf(hash.data(), hash.size());
}

bool SameSecret(std::string_view a, std::string_view b) {
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

std::string Signer::Sign(std::string_view text) const {
    Hash hash;
    HMAC(EVP_sha256(), key.data(), int(key.size()),
         reinterpret_cast<const unsigned char*>(text.data()), text.size(), hash.data(), nullptr);
    return HexOf(hash.data(), hash.size());
}

} // namespace Kwy::LocalBackend
