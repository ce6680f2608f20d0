#pragma once

#include <string>
#include <string_view>

namespace Kwy::LocalBackend {

// Random bytes of the system as hexadecimal digits, for session ids and passwords.
std::string NewSecret(int bytes);

// A password as it is stored: hashed over and over, so that a stolen file gives none away.
std::string HashPassword(const std::string& password, const std::string& salt, int rounds);

// Compares without telling by its speed how much fits.
bool SameSecret(std::string_view a, std::string_view b);

// Signs what the stand-ins of the social networks and of the store hand to the game.
class Signer {
public:
    explicit Signer(std::string key) : key(std::move(key)) {}
    std::string Sign(std::string_view text) const;

private:
    std::string key;
};

} // namespace Kwy::LocalBackend
