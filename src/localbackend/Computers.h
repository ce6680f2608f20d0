#pragma once

#include <string>
#include <vector>

namespace Kwy::LocalBackend {

struct Call;

// Computer players have profiles like everybody else. Nothing moves them but the questions of real
// players: whoever looks finds that they have been busy since the last time.

// Gives those of the content their profiles, once for each content.
void SettleComputers(Call& call);
bool IsComputer(Call& call, const std::string& profile);

std::vector<std::string> ComputersOn(Call& call, const std::string& board);

// How good one is at something, from 0 to 1: always the same in the same contest or group.
double Talent(const std::string& contest, const std::string& computer);

// Some of them, of that league if it is not empty, have just been playing: those that the player
// has no duel with, and rather those as strong as he.
void WakeComputers(Call& call, const std::string& league);

// A duel goes on by messages, each with the state after somebody's turn. A computer takes its turn
// and answers after a while.
void AnswerDuel(Call& call, const std::string& computer, const std::string& state);

// Once a day or so a computer begins a duel with the player, if he has ridden any before.
void ChallengePlayer(Call& call);

} // namespace Kwy::LocalBackend
