#include "player/EditorOnlyPlayerLastStepsFetcher.h"

#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Profile.h"
#include "base/Log.h"
#include "runtime/ServerTime.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <regex>

namespace Kwy {

using Larkvane::Orbitune::OrderBy;
using Larkvane::Orbitune::Entities::Profile;
using Larkvane::Orbitune::Services::ProfileCriteria;
using Larkvane::Orbitune::Services::Registry;

static std::optional<std::string> LastStepsOf(const Profile& profile) {
    const Value steps = profile.Properties.value_or(Value())["LAST_STEPS"];
    return steps.IsNone() ? std::nullopt : std::optional(steps.ToText());
}

std::string EditorOnlyPlayerLastStepsFetcher::ReportOf(const std::vector<std::string>& lastSteps) {
    const std::regex times("\\(..:..\\)"); // of a step, which differ from player to player
    std::map<std::string, std::vector<std::string>> byWay;
    for (const std::string& steps : lastSteps)
        byWay[std::regex_replace(steps, times, "")].push_back(steps);
    std::vector<std::pair<std::string, std::vector<std::string>>> groups(byWay.begin(),
                                                                         byWay.end());
    std::ranges::stable_sort(
        groups, [](const auto& a, const auto& b) { return a.second.size() > b.second.size(); });
    std::string report;
    for (const auto& [way, players] : groups) {
        report += fmt::format("{} ({})\n", way, players.size());
        for (const std::string& steps : players)
            report += "\t" + steps + "\n";
    }
    return report;
}

Task EditorOnlyPlayerLastStepsFetcher::FetchLastStepsAndWriteToFile(TimeSpan notActiveFor,
                                                                    bool debug,
                                                                    std::uint32_t offset) {
    constexpr std::uint32_t PAGE = 100;
    constexpr std::size_t MOST_WITHOUT_STEPS = 500;
    std::vector<Profile> away;
    for (bool isMore = true; isMore; offset += PAGE) {
        const auto criteria = std::make_shared<ProfileCriteria>();
        criteria->OrderBy = OrderBy(Larkvane::Orbitune::Entities::ProfileFields::Updated,
                                    Larkvane::Orbitune::SortOrders::Descending);
        criteria->Offset = offset;
        criteria->Limit = PAGE;
        const auto found = Registry::ProfileRequestFactory().PrepareGetProfilesRequest(criteria);
        co_await found->Send();
        if (!found->IsSuccessful()) {
            Log::Error("FetchLastStepsAndWriteToFile error! " + found->Error()->FullText());
            break;
        }
        const std::vector<Profile>& page = found->Result();
        for (const Profile& profile : page)
            if (profile.Updated && *profile.Updated < ServerTime::Now() - notActiveFor)
                away.push_back(profile);
        isMore = page.size() == PAGE &&
                 (LastStepsOf(page.back()) || (debug && away.size() < MOST_WITHOUT_STEPS));
    }
    std::vector<std::string> lastSteps;
    for (const Profile& profile : away)
        if (auto steps = LastStepsOf(profile))
            lastSteps.push_back(std::move(*steps));
    std::ofstream("LastPlayerSteps.txt") << ReportOf(lastSteps);
    Log::Warning("Saved");
}

} // namespace Kwy
