#include "sponsors/SponsorsData.h"

#include "base/Log.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>

namespace Kwy::Sponsors {

constexpr int MOST_DAYS_IN_A_ROW = 99;

static std::uint32_t Amount(const Modules::InventoryItem& item, std::string_view key) {
    return std::uint32_t(std::max(0, item.Number(key)));
}

SponsorConfig::SponsorConfig(const Modules::InventoryItem& item)
    : IdLabel(item.GetIdLabel()), NameLocId(item.Property("locId")),
      DescriptionLocId(item.Property("descLocId")), DetailsLocId(item.Property("descDetailsLocId")),
      IsCancelable(item.Number("cancelable") == 1), BuildingRequirement(item.Property("build_req")),
      TimeLenghtInDays(item.Number("time")),
      LogoData{item.Property("logo"), item.Property("logo_b")}, RewardType(item.Property("r_type")),
      RewardQuantity_Instant(Amount(item, "rq_instant")),
      RewardQuantity_EverydayAlways(Amount(item, "rq_for_each_day")),
      RewardQuantity_EverydayDailyTask(Amount(item, "rq_for_daily_tasks")),
      RewardQuantity_DayLogin{0} {
    for (int day = 2; day <= MOST_DAYS_IN_A_ROW; ++day) {
        const std::uint32_t amount = Amount(item, fmt::format("rq_d{}", day));
        if (amount == 0)
            break;
        RewardQuantity_DayLogin.push_back(amount);
    }
    if (const std::string currency = item.Property("cancel_price"); !currency.empty())
        CancelationPrice = {{currency, Amount(item, "cancel_price_q")}};
}

std::uint32_t SponsorConfig::RewardsForDaysInARow() const {
    return std::accumulate(RewardQuantity_DayLogin.begin(), RewardQuantity_DayLogin.end(), 0u);
}

std::uint32_t SponsorConfig::MostRewards() const {
    const std::uint32_t days = std::uint32_t(std::max(1, TimeLenghtInDays) - 1);
    return RewardQuantity_Instant +
           days * (RewardQuantity_EverydayAlways + RewardQuantity_EverydayDailyTask) +
           RewardsForDaysInARow();
}

std::vector<SponsorConfigPtr> ReadSponsors(const std::vector<Modules::InventoryItemPtr>& items) {
    std::vector<SponsorConfigPtr> configs;
    for (const Modules::InventoryItemPtr& item : items)
        try {
            configs.push_back(std::make_shared<SponsorConfig>(*item));
        } catch (const Error& error) {
            Log::Error("SponsorsData - " + item->GetIdLabel() +
                       " is left out: " + error.FullText());
        }
    std::ranges::sort(configs,
                      [](const auto& a, const auto& b) { return a->IdLabel < b->IdLabel; });
    return configs;
}

} // namespace Kwy::Sponsors
