#pragma once

#include "engine/Phone.h"

#include <functional>
#include <memory>
#include <string>

namespace Kwy {

// The social network of this machine: a sheet asks the player which of two invented people he is.
// `vouch` gives the proof that the backend asks for, or an empty text where it cannot: then nobody
// can log in.
using Vouch = std::function<std::string(const std::string& identity)>; // such as "facebook/USER"
std::shared_ptr<SocialNetwork> MakeLocalSocialNetwork(Phone& phone, Vouch vouch);

// An account of this machine, which the backend knows as "custom/USER".
std::shared_ptr<AppleSignIn> MakeLocalAppleSignIn(Vouch vouch);

} // namespace Kwy
