#pragma once

#include "base/Dates.h"

#include <string>

namespace Kwy::LocalBackend {

struct Call;

// A computer player of the clan writes into its chat. `moment` selects the lines of the content to
// draw from; "{0}" in them becomes the name. Each occasion gets one line only. False if nobody is
// there to say it, or it was said before. Without a speaker one is drawn.
bool Say(Call& call, const std::string& clan, const char* moment, const std::string& occasion,
         const std::string& name, DateTime when, const std::string& speaker = "");

std::string NameOf(Call& call, const std::string& profile); // as other players see it

// Computer players greet a new member, and often answer what a player has written.
void GreetMember(Call& call, const std::string& clan, const std::string& profile);
void AnswerChat(Call& call, const std::string& clan);

} // namespace Kwy::LocalBackend
