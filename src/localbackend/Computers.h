#pragma once

#include <string>
#include <vector>

namespace Kwy::LocalBackend {

struct Call;

// Computer players have profiles like everybody else. Nothing runs them in the background: they
// catch up when a real player asks for something.

// Gives those of the content their profiles, once for each content.
void SettleComputers(Call& call);
bool IsComputer(Call& call, const std::string& profile);

std::vector<std::string> ComputersOn(Call& call, const std::string& board);

// How good one is at something, from 0 to 1: always the same in the same contest or group.
double Talent(const std::string& contest, const std::string& computer);

// Marks some of them as active just now: of that league unless it is empty, without a duel with the
// player, and rather those as strong as he.
void WakeComputers(Call& call, const std::string& league);

// A duel goes on by messages, each with the state after somebody's turn. A computer takes its turn
// and answers after a while.
void AnswerDuel(Call& call, const std::string& computer, const std::string& state);

// Once a day or so a computer begins a duel with the player, if he has ridden any before.
void ChallengePlayer(Call& call);

} // namespace Kwy::LocalBackend
