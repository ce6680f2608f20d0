#include "career/CareerLook.h"

#include "data/CareerTables.h"
#include "data/LocalizationManager.h"
#include "engine/SceneFile.h"
#include "engine/Widgets.h"
#include "runtime/RunningLesson.h"

namespace Kwy::CareerLook {

Color HeadColor(CompetitionType type) {
    constexpr const char* COLORS[] = {"velmarre", "ostrana", "brenzia"};
    return Theme::ColorNamed(COLORS[int(type)]);
}

// A race in Brenzia has the type of Velmarre, but a colour of its own.
Color HeadColor(const CompetitionStaticData& race) {
    const bool isBrenzia = race.TypeRawValue == int(CompetitionType::BRENZIA_RULES_COMPETITION);
    return HeadColor(isBrenzia ? CompetitionType::BRENZIA_RULES_COMPETITION : race.Type);
}

std::string KindIcon(EtapeSubType type) {
    switch (type) {
    case EtapeSubType::NORMAL_BUMPY:
        return "icons/kind-hilly";
    case EtapeSubType::NORMAL_MOUNTAIN:
        return "icons/mountain";
    case EtapeSubType::TIME_TRIAL:
        return "icons/clock";
    case EtapeSubType::TEAM_TIME_TRIAL:
        return "icons/kind-team-trial";
    case EtapeSubType::CLOBBERSTONE:
        return "icons/kind-cobbles";
    default:
        return "icons/kind-flat";
    }
}

std::string KindName(EtapeSubType type) {
    switch (type) {
    case EtapeSubType::NORMAL_BUMPY:
        return Localized("ID_ETAPE_DETAILS_BUMPY");
    case EtapeSubType::NORMAL_MOUNTAIN:
        return Localized("ID_ETAPE_DETAILS_MOUNTAIN");
    case EtapeSubType::TIME_TRIAL:
        return Localized("ID_ETAPE_DETAILS_TIME_TRIAL");
    case EtapeSubType::TEAM_TIME_TRIAL:
        return Localized("ID_ETAPE_DETAILS_TEAM_TIME_TRIAL");
    case EtapeSubType::CLOBBERSTONE:
        return Localized("ID_ETAPE_DETAILS_PAVEMENT");
    default:
        return Localized("ID_ETAPE_DETAILS_FLAT");
    }
}

// A lesson's race is not a stage of the career, so its title has no number.
std::string StageTitle(const EtapeStaticData& stage) {
    if (*RunningLesson::OUTGAME_TUTORIAL_I || *RunningLesson::OUTGAME_TUTORIAL_II)
        return Localized("ID_TUTORIAL_STAGE");
    return Localized("ID_ETAPE_DETAILS_STAGE") + " " + std::to_string(stage.EtapeNumber);
}

std::string WeatherIcon(WeatherType type) {
    constexpr const char* ICONS[] = {"icons/weather-sun", "icons/weather-fog", "icons/weather-rain",
                                     "icons/weather-snow"};
    return ICONS[int(type)];
}

void ShowWeather(Image& icon, const WeatherPtr& weather) {
    if (weather)
        icon.sprite = Picture::Named(WeatherIcon(weather->WeatherType));
}

} // namespace Kwy::CareerLook
