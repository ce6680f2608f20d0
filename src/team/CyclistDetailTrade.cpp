#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "online/OrbituneManager.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "team/BikeManager.h"
#include "team/CyclistDetailScreen.h"
#include "team/SellRiderConfirmationPopup.h"
#include "ui/GenericPopups.h"

#include <algorithm>

// How the player changes the bike of a rider, and sells riders and bikes.
namespace Kwy {

using Content = CyclistDetailScreen::Content;

constexpr float REFUSAL_DELAY_SECONDS = 0.1f;

// The player can replace a rider only in the selected team. So a rider in any other team must be
// taken out there first.
static std::string WhyBikeStaysWith(int cyclistId) {
    const SellingCyclistsBlockers blocker = CanSellCyclist(cyclistId);
    if (blocker == SellingCyclistsBlockers::ASSIGNED_TO_CLUB_EVENT)
        return Localized("ID_SELL_BLOCKED_BECAUSE_CLAN_EVENT");
    if (blocker == SellingCyclistsBlockers::FEATURED_CYCLIST_IN_CYCLIST_EVENT)
        return Localized("ID_SELL_BLOCKED_BECAUSE_CYCLIST_EVENT");
    const int team = TeamOfCyclist(cyclistId);
    if (team != MultiplayerState().SelectedTeamNumber + 1)
        return Localized("ID_SELL_BLOCKED_BECAUSE_TEAMSET", {std::to_string(team)});
    const CyclistPtr rider = FindCyclistStaticData(cyclistId);
    return Localized("ID_BIKE_NEEDED_IN_TEAM", {rider ? rider->Name : ""});
}

void CyclistDetailScreen::ChangeBikeTapped() {
    ShowBikeSelection(true);
}

void CyclistDetailScreen::CloseBikeSelection() {
    ShowBikeSelection(false);
}

// The list has its own title, since a long name of the rider would overlap it.
void CyclistDetailScreen::ShowBikeSelection(bool shown) {
    bikeSelection->SetActive(shown);
    cyclistNameTitleLabel->object->SetActive(!shown);
}

void CyclistDetailScreen::ChangeBike_SelectedBikeId(int bikeGeneratedId) {
    BikeManager& bikes = BikeManager::Instance();
    const BikeDataPtr picked = bikes.GetBikeData(bikeGeneratedId);
    const BikeCardState state = bikes.GetProperCardStateFor(picked, cyclistData.get());
    if (state == BikeCardState::ASSIGNED_BLOCKED ||
        state == BikeCardState::CURRENTLY_USED_BY_SELECTED_RIDER_BLOCKED) {
        KWYScreenManager::Instance()->DisappearingMessageModal()->Setup(
            WhyBikeStaysWith(picked->PairedCyclistId));
        return;
    }
    if (picked && TellIfSold(*picked))
        return;
    ShowBikeSelection(false);
    if (!cyclistData)
        return;
    ShowWaitingForServer(true);
    bikes.ChangeBike(cyclistData->CyclistId(), bikeGeneratedId, Bind([this] {
                         bikeData = nullptr; // his next one is looked up again
                         EndRequest(Content::Rider);
                     }),
                     Bind([this](ErrorPtr error) { FailRequest(Content::Rider, error); }));
}

void CyclistDetailScreen::SellCyclistTapped() {
    Phone::Current().analytics->Design("Selling:SellTapped");
    OrbituneManager& backend = OrbituneManager::Instance();
    const auto sold = Bind([this] { LeaveAfterSale(); });
    const auto failed = Bind([this](ErrorPtr error) {
        if (IsGone()) // sold by the first of two taps, or on another phone
            LeaveAfterSale();
        else
            FailRequest(currentContentToDisplay, error);
    });
    if (IsCurrentContentBikeContent()) {
        if (!bikeData)
            return;
        if (const auto blocker = CanSellBike(*bikeData); blocker != SellingCyclistsBlockers::NONE) {
            ShowSellingBlockedPopup(blocker, bikeData->PairedCyclistId);
            return;
        }
        const auto& bikes = BikeManager::Instance().BikesDataList();
        const int value = bikeData->GetOverallValueAsInt(false);
        const bool isNotTheWeakest = std::ranges::any_of(bikes, [value](const BikeDataPtr& bike) {
            return bike->GetOverallValueAsInt(false) < value;
        });
        AskToSell(backend.GetSellingBikeReward(bikeData), isNotTheWeakest, Bind([=, this] {
                      ShowWaitingForServer(true);
                      OrbituneManager::Instance().SellBike(bikeData, sold, failed, true);
                  }));
        return;
    }
    const int id = cyclistData ? cyclistData->CyclistId() : 0;
    if (id < 1)
        return;
    if (const auto blocker = CanSellCyclist(id); blocker != SellingCyclistsBlockers::NONE) {
        ShowSellingBlockedPopup(blocker, -1);
        return;
    }
    const auto& cards = PlayerInventory::Instance().GetOwnedCyclists();
    const int value = cyclistData->GetOverallValueAsInt(); // a card of equal value is not weaker
    const bool isNotTheWeakest = std::ranges::any_of(cards, [value](const auto& card) {
        const CyclistPtr row = FindCyclistStaticData(card->CyclistId);
        return row && CyclistData(row).GetOverallValueAsInt() < value;
    });
    AskToSell(backend.GetSellingCyclistReward(id), isNotTheWeakest, Bind([=, this] {
                  ShowWaitingForServer(true);
                  OrbituneManager::Instance().SellCyclist(id, sold, failed, true);
              }));
}

void CyclistDetailScreen::AskToSell(std::uint32_t reward, bool isNotTheWeakest, Callback<> sell) {
    const Ref<SellRiderConfirmationPopup> popup =
        screenManager ? screenManager->SellRiderConfirmationPopup() : nullptr;
    if (popup)
        popup->Setup(ShownRider(), ShownBike(), reward, Bind([sell] {
                         Phone::Current().analytics->Design("Selling:SellConfirmed");
                         sell();
                     }),
                     {}, {.isNotTheWeakest = isNotTheWeakest});
}

// One of them is always -1.
int CyclistDetailScreen::ShownRider() const {
    return IsCurrentContentBikeContent() || !cyclistData ? -1 : cyclistData->CyclistId();
}
int CyclistDetailScreen::ShownBike() const {
    return IsCurrentContentBikeContent() && bikeData ? bikeData->GeneratedBikeId : -1;
}

bool CyclistDetailScreen::IsGone() const {
    return IsCurrentContentBikeContent()
               ? bikeData && !BikeManager::Instance().GetBikeData(bikeData->GeneratedBikeId)
               : cyclistData &&
                     !PlayerInventory::Instance().GetOwnedCyclist(cyclistData->CyclistId());
}

void CyclistDetailScreen::LeaveAfterSale() {
    ShowWaitingForServer(false);
    if (const Ref<KWYScreenManager> menu = KWYScreenManager::Instance())
        menu->refreshUI();
    if (screenManager)
        screenManager->Change(CustomPrevScreen());
}

void CyclistDetailScreen::ShowSellingBlockedPopup(SellingCyclistsBlockers blocker,
                                                  int pairedCyclistId) {
    constexpr const char* REASONS[] = {"",
                                       "ID_SELL_BLOCKED_BECAUSE_CAREER",
                                       "ID_SELL_BLOCKED_BECAUSE_TRAINING",
                                       "ID_SELL_BLOCKED_BECAUSE_BIKE_UPGRADE",
                                       "ID_SELL_BLOCKED_BECAUSE_TEAMSET",
                                       "ID_SELL_BLOCKED_BECAUSE_LAST_FIVE",
                                       "ID_SELL_BLOCKED_BECAUSE_CLAN_EVENT",
                                       "ID_SELL_BLOCKED_BECAUSE_CYCLIST_EVENT",
                                       "ID_SELL_BIKE_BLOCKED_UPGRADE_IN_PROGRESS",
                                       "ID_SELL_BIKE_BLOCKED_PAIRED"};
    Phone::Current().analytics->Design(std::string("Selling:SellBlocked:") + NameOf(blocker));
    const CyclistPtr rider = blocker == SellingCyclistsBlockers::BIKE_PAIRED_WITH_RIDER
                                 ? FindCyclistStaticData(pairedCyclistId)
                                 : nullptr;
    const int team = cyclistData ? TeamOfCyclist(cyclistData->CyclistId()) : 0;
    const std::string reason = Localized(REASONS[int(blocker)], {std::to_string(team)});
    After(REFUSAL_DELAY_SECONDS, Bind([this, reason, rider] {
              const Ref<SellRiderConfirmationPopup> popup =
                  screenManager ? screenManager->SellRiderConfirmationPopup() : nullptr;
              if (popup && rider) // the popup opens his page, where the bike can be taken off
                  popup->Setup(ShownRider(), ShownBike(), 0,
                               Bind([this, rider] { ShowRider(rider); }), {},
                               {.sellBlockedText = reason,
                                .buttonText = Localized("ID_GO_TO_RIDER_PROFILE", {rider->Name})});
              else if (popup)
                  popup->Setup(ShownRider(), ShownBike(), 0, {}, {}, {.sellBlockedText = reason});
          }));
}

void CyclistDetailScreen::ShowRider(const CyclistPtr& rider) {
    Setup(std::make_shared<CyclistData>(rider), nullptr,
          OrbituneManager::Instance().GetCyclistStatisticsData(rider->CyclistId), Content::Rider);
}

} // namespace Kwy
