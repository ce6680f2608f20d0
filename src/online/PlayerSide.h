#pragma once

#include "engine/Ref.h"

#include <optional>
#include <string>

// What requests to the backend ask about the player, whose records are in a later folder. All of
// this works before a profile is loaded.
namespace Kwy::PlayerSide {

std::string ProfileId();    // "" before there is one
std::optional<int> Level(); // of his experience
// Notes how far the player came, for those who look into his troubles later.
void SetStepDone(const std::string& stepName);

// The backend's list that holds the player's records of one type; "" when there is none yet.
std::string GetRelationId(const std::string& relationTypeName);
// Saves the id at once: without it the list could not be found again. One of the callbacks runs.
void SetRelationId(const std::string& relationTypeName, const std::string& relationId,
                   Callback<> onSuccess, ErrorCallback onFail);

} // namespace Kwy::PlayerSide
