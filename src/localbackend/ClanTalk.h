#pragma once

#include "base/Dates.h"

#include <string>

namespace Kwy::LocalBackend {

struct Call;

// A computer player of the clan writes into its chat. The moment chooses among the lines of the
// content, "{0}" in them is the name. What has an occasion is said once for it. False when there
// was nobody to say it, or it has been said. Without a speaker one of them is drawn.
bool Say(Call& call, const std::string& clan, const char* moment, const std::string& occasion,
         const std::string& name, DateTime when, const std::string& speaker = "");

std::string NameOf(Call& call, const std::string& profile); // as other players see it

// They greet a new member, and now and then have a word after what a player wrote.
void GreetMember(Call& call, const std::string& clan, const std::string& profile);
void AnswerChat(Call& call, const std::string& clan);

} // namespace Kwy::LocalBackend
