#pragma once

#include <string>

namespace Kwy::LocalBackend {

struct Call;

// Finds out who calls: fills in the account and its profile. A Refusal without a live session.
void CheckSession(Call& call); // Accounts.cpp
// A Refusal when the relation belongs to somebody else.
void CheckRelation(Call& call, const std::string& relation); // Relations.cpp

// Everything that clients can ask for; Routes.cpp says under which address.

std::string CreateGuest(Call& call); // Accounts.cpp
std::string ChangeAccount(Call& call);
std::string LogIn(Call& call);
std::string ShowSession(Call& call);
std::string ListLinks(Call& call);
std::string LinkIdentity(Call& call);
std::string UnlinkIdentity(Call& call);

std::string CreateProfile(Call& call); // Profiles.cpp
std::string ShowProfile(Call& call);
std::string ListProfiles(Call& call);
std::string ChangeProfile(Call& call);

std::string CreateElement(Call& call); // Relations.cpp
std::string ListElements(Call& call);
std::string ChangeElement(Call& call);
std::string DeleteElement(Call& call);

std::string ShowInventory(Call& call); // Inventories.cpp
std::string RefreshInventory(Call& call);
std::string ModifyInventory(Call& call);

std::string Buy(Call& call); // Purchases.cpp
std::string StartStorePurchase(Call& call);
std::string CompleteStorePurchase(Call& call);
std::string ListTransactions(Call& call);

std::string StartUpgrade(Call& call); // Upgrades.cpp
std::string FinishUpgrade(Call& call);
std::string SpeedUpUpgrade(Call& call);
std::string ListUpgrades(Call& call);

std::string ShowResource(Call& call); // Resources.cpp
std::string ListResources(Call& call);

std::string ListBoards(Call& call); // Boards.cpp
std::string SubmitScore(Call& call);
std::string ShowScore(Call& call);
std::string ListScores(Call& call);

std::string ShowLeague(Call& call); // Leagues.cpp
std::string ChangeLeagueScore(Call& call);
std::string ListGroup(Call& call);

std::string FoundClan(Call& call); // Clans.cpp
std::string ShowClanOf(Call& call);
std::string ListClans(Call& call);
std::string ListMembers(Call& call);
std::string JoinClan(Call& call);
std::string LeaveClan(Call& call);
std::string HandOverClan(Call& call);
std::string ListClanScores(Call& call);

std::string SendMessage(Call& call); // Messages.cpp
std::string ListMessages(Call& call);
std::string DeleteMessage(Call& call);
std::string ClaimMessage(Call& call);

std::string ShowVersion(Call& call); // Routes.cpp
std::string ShowTime(Call& call);

} // namespace Kwy::LocalBackend
