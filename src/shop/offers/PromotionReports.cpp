#include "data/PromotionTables.h"
#include "engine/Phone.h"
#include "player/PlayerStateData.h"
#include "shop/offers/PromotionData.h"
#include "shop/offers/PromotionHistory.h"
#include "team/CyclistData.h"
#include "team/Wording.h"

#include <fmt/format.h>

#include <algorithm>

// How offers are reported to analytics, and the groups of training levels that decide about their
// price and texts.
namespace Kwy {

namespace {

constexpr int MOST_COUNTED = 11;

void SendPromotionAnalyticEvent(const std::string& name) {
    using Player::TestGroupType;
    const TestGroupType group = PlayerState().TestGroupType;
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Design("Promotions:" + name);
    if (group != TestGroupType::NONE)
        analytics.Design(
            (group == TestGroupType::TEST_GROUP_A ? "Promotions_GroupA:" : "Promotions_GroupB:") +
            name);
}

} // namespace

std::size_t PromotionData::GetCyclistPromotionSpecificIAPListIndex() const {
    constexpr int BANDS[] = {10, 20, 35, 40, 45}; // the highest level of each but the last
    const PromotionStaticData* offer = StaticData();
    const CyclistPtr rider =
        offer && offer->ShouldGiveCyclist() ? FindCyclistStaticData(CyclistIdDataToGive) : nullptr;
    if (!rider)
        return 0;
    const auto band = std::lower_bound(std::begin(BANDS), std::end(BANDS), CyclistTrainingData);
    return std::size_t(band - std::begin(BANDS)) +
           (rider->LeagueLevel >= LeagueCategory::GOLD ? std::size(BANDS) + 1 : 0);
}

static std::string AtStep(const std::optional<std::vector<std::string>>& list, std::size_t step,
                          const std::string& otherwise) {
    return list && step < list->size() ? (*list)[step] : otherwise;
}

std::string PromotionData::GetPopupDescriptionId() const {
    const PromotionStaticData* offer = StaticData();
    return offer ? AtStep(offer->PopupTextLocalizationIdsList,
                          GetCyclistPromotionSpecificIAPListIndex(), offer->PopupTextLocalizationId)
                 : "";
}

std::string PromotionData::PackageLabel() const {
    const PromotionStaticData* offer = StaticData();
    const std::string label =
        offer ? AtStep(offer->PriceIAPsDefaultList, GetCyclistPromotionSpecificIAPListIndex(),
                       offer->PriceIAPDefault)
              : "";
    return label.size() > 1 ? label : "";
}

void PromotionData::HandleAnalytics(bool seen, bool bought, bool fromPopup,
                                    bool fromMainHub) const {
    const PromotionStaticData* offer = StaticData();
    if (!offer) {
        Log::Error("PromotionData::HandleAnalytics - StaticData is null!");
        return;
    }
    const std::string id = "PromoId_" + std::to_string(offer->Id), package = PackageLabel();
    const CyclistPtr rider =
        offer->ShouldGiveCyclist() ? FindCyclistStaticData(CyclistIdDataToGive) : nullptr;
    const std::string league = rider ? RarityKey(rider->LeagueLevel) : "";
    const auto send = [&](const std::string& what) { SendPromotionAnalyticEvent(what); };
    const auto sendWithPackage = [&](const std::string& what) {
        if (!package.empty())
            send(what + package);
    };
    if (bought) {
        const Player::PlayerStateData& player = PlayerState();
        send("Bought:" + id);
        sendWithPackage("BoughtByIAP:");
        send(fmt::format(
            "AmountBought:PromoType_{}_{}", offer->Type,
            std::min(MOST_COUNTED,
                     PromotionHistory::Instance().GetAmountOfBoughtPromotion(offer->Type))));
        send(fmt::format("ConsecutiveBoughts:Generic_{}",
                         player.AmountOfPromosBoughtWithoutLeavingOutgame));
        send(fmt::format("ConsecutiveBoughtsBikeParts:BikePartsOnly_{}",
                         player.AmountOfBikePromosBoughtWithoutLeavingOutgame));
        if (rider) {
            send("Cyclist:Bought_" + league);
            send(fmt::format("CyclistTraining:{}_Level_{}", league, CyclistTrainingData));
        }
        const std::string from = fromPopup ? "Popup" : fromMainHub ? "MainHub" : "Shop";
        send("BoughtFrom" + from + ":" + id);
        sendWithPackage("BoughtFrom" + from + "ByIAP:");
        if (rider)
            send("CyclistBoughtFrom" + from + ":Bought_" + league);
    }
    if (seen) {
        send("Seen:" + id);
        sendWithPackage("SeenByIAP:");
        if (rider)
            send("CyclistPromoSeen:Seen_" + league);
    }
}

} // namespace Kwy
