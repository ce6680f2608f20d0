#pragma once

#include <string>

namespace Kwy::LocalBackend {

struct Call;

// Clans of computer players. They keep the same records in their profiles as the game does for real
// ones: their chat, their help and their points reach a new member like those of friends.

// Founds the clans of the content, once for each content.
void SettleClans(Call& call);

// Brings the fans of all computer players in clans up to date.
void MoveScores(Call& call);

// Tells what the computer players of a clan did since a member last looked.
void AdvanceClan(Call& call, const std::string& clan);

} // namespace Kwy::LocalBackend
