#pragma once

#include "base/Dates.h"
#include "engine/Ref.h"
#include "modules/framework/ModuleItem.h"
#include "modules/sponsors/ISponsorsHandlerService.h"

#include <string>
#include <vector>

namespace Kwy {
class Image;
}

// All that the sponsors know of the game.
namespace Kwy::Sponsors::SponsorsBridge {

DateTime GetCurrentTime();
int DayOfYear(); // 1 to 366, by the server's clock
std::vector<Modules::InventoryItemPtr> GetDatabaseItemsWithPrefix(std::string_view prefix);
Modules::InventoryItemPtr GetDatabaseItemByName(const std::string& label);

// The contract, as the player's profile remembers it.
std::string GetSignedSponsor(); // "" for none, or one that is over
std::string GetLastSponsor();   // also after his contract, until CancelSponsor()
DateTime GetSignedSponsorshipEndDate();
std::string GetLastEndDate(); // as it is stored; "" before the first contract
void SignSponsor(const std::string& label, DateTime end);
void CancelSponsor();
int GetSponsorActiveDayOfYear(); // on which the contract was last counted
int GetSponsorActiveDayOfYear_Count();
void SetSponsorActiveDay(int dayOfYear, int count);

// True, or a popup says what he lacks.
bool CanPay(const ItemsCollection& price);
void ShowReward(const std::string& sponsor, const ItemsCollection& rewards, SponsoredAction action);
void TellOfCost(const ItemsCollection& cost);

bool DoesPlayerHaveBuildingOrHigher(const std::string& label); // also where the camp knows none
Modules::BundledDataConfig GetBuildingVisual(const std::string& label);
std::string GetBuildingRequirementText(const std::string& label);
void SponsorRequirementTapped(const std::string& label);

void LoadSprite(Ref<Image> image, const Modules::BundledDataConfig& visual);
std::string GetStringValueWithShortcut(int value);
void SendAnalytics(const std::string& eventName, int value = -1);

} // namespace Kwy::Sponsors::SponsorsBridge
