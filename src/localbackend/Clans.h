#pragma once

#include "base/Value.h"

#include <string>

namespace Kwy::LocalBackend {

struct Call;

inline constexpr int MOST_MEMBERS = 20;

struct ClanRecord {
    std::string name, tag, description;
    bool open = false;
    Value properties;
};
void MakeClan(Call& call, const std::string& id, const ClanRecord& clan); // without members
void RemoveClan(Call& call, const std::string& clan); // with all that belongs to it
void Enter(Call& call, const std::string& clan, const std::string& profile, const char* role);

// The clan of a profile; empty without one.
std::string ClanOf(Call& call, const std::string& profile);

} // namespace Kwy::LocalBackend
