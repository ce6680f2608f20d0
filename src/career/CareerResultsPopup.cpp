#include "career/CareerResultsPopup.h"

#include "engine/Phone.h"

#include <fmt/format.h>

namespace Kwy {

REGISTER_COMPONENT(CareerResultsPopup);

void CareerResultsPopup::SendCareerStageAnalytics(std::int64_t etapeId, bool start, bool firstTry,
                                                  int stars, bool quit) {
    Analytics& analytics = *Phone::Current().analytics;
    const std::string stage = fmt::format("StageId_{}", etapeId);
    if (start || quit) {
        analytics.Design(std::string("CareerStars:") + (start ? "PlayTry:" : "Quit:") + stage);
        return;
    }
    if (stars == 0)
        analytics.Design("CareerStars:Fail:" + stage);
    const char* attempt = firstTry ? "FirstTry" : "RepeatTry";
    analytics.Design(fmt::format("CareerStars:{}Stars:{}", attempt, stage), stars);
    analytics.Design(fmt::format("CareerStars:{}Star_{}:{}", attempt, stars, stage));
}

void CareerResultsPopup::Setup(const EtapeDataPtr& newEtapeData, bool) {
    etapeData = newEtapeData;
    Open();
}

} // namespace Kwy
