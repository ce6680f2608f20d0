#include "data/NameHelpers.h"

#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/DecimalText.h"
#include "data/LocalizationManager.h"
#include "engine/Bundle.h"
#include "engine/Object.h"
#include "engine/Widgets.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <span>
#include <utility>

namespace Kwy {

namespace {

// What a kind from outside is called; the fallback where the number is beyond the list.
template <typename Kind>
const char* Pick(std::span<const char* const> names, Kind kind, const char* fallback) {
    const int at = int(kind);
    return at >= 0 && at < int(names.size()) ? names[at] : fallback;
}

void ShowSprite(Image& image, const std::string& sheet, const std::string& name) {
    Bundle::Find(sheet); // opens it when it is there
    image.sprite = Picture::Named(sheet + "/" + name);
}

} // namespace

bool Helpers::ShouldDisplayMilesNotKilometers() {
    return LocalizationManager::Instance().CurrentLanguage() == Language::ENGLISH;
}

float Helpers::KilometersInMilesIfNecessary(float kilometers) {
    return ShouldDisplayMilesNotKilometers() ? kilometers / 1.61f : kilometers;
}

// English has four endings, French one for the first, the other languages one for all places.
std::string Helpers::GetRankSuffix(int rank) {
    constexpr const char* ENGLISH[] = {"th", "st", "nd", "rd"};
    const std::string ending = Localized("ID_RANK_ENDING");
    const int last = rank % 10;
    const bool isTeen = rank / 10 % 10 == 1;
    if (rank == 1 && LocalizationManager::Instance().CurrentLanguage() == Language::FRENCH)
        return "er";
    return ending == ENGLISH[0] && last < 4 && !isTeen ? ENGLISH[last] : ending;
}

std::string Helpers::GetRankText(int rank) {
    return NumberText(rank) + GetRankSuffix(rank);
}

std::string Helpers::GetLocalizedDayOfWeek(int day) {
    constexpr const char* DAYS[] = {"ID_MONDAY", "ID_TUESDAY",  "ID_WEDNESDAY", "ID_THURSDAY",
                                    "ID_FRIDAY", "ID_SATURDAY", "ID_SUNDAY"};
    return Localized(Pick(DAYS, day - 1, DAYS[0]));
}

std::string Helpers::GetLocalizedMonth(int month) {
    constexpr const char* MONTHS[] = {"ID_JANUARY",   "ID_FEBRUARY", "ID_MARCH",    "ID_APRIL",
                                      "ID_MAY",       "ID_JUNE",     "ID_JULY",     "ID_AUGUST",
                                      "ID_SEPTEMBER", "ID_OCTOBER",  "ID_NOVEMBER", "ID_DECEMBER"};
    return Localized(Pick(MONTHS, month - 1, MONTHS[0]));
}

std::string Helpers::GetTimeLeftString(TimeSpan left) {
    const std::string time = NumberText(left.Hours()) + ":" + PaddedText(left.Minutes(), 2) + ":" +
                             PaddedText(left.Seconds(), 2);
    return left.Days() < 1 ? time : Localized("ID_DAYS_AND_TIME", {NumberText(left.Days()), time});
}

std::string Helpers::GetTimeAgoString(TimeSpan since) {
    const auto text = [](int count, const char* unit) {
        return NumberText(count) + " " + Localized(unit);
    };
    if (since.TotalMinutes() < 1)
        return Localized("ID_JUST_NOW");
    const std::string time = since.TotalHours() < 1  ? text(since.Minutes(), "ID_CLANS_MINUTES")
                             : since.TotalDays() < 1 ? text(since.Hours(), "ID_CLANS_HOURS")
                                                     : text(since.Days(), "ID_CLANS_DAYS");
    return Localized("ID_CLAN_AGO", {time});
}

std::string Helpers::GetDistanceText(float kilometers) {
    const float shown = std::round(KilometersInMilesIfNecessary(kilometers) * 10) / 10;
    return DecimalText(NumberText(shown)) + " " + Localized("ID_DISTANCE_SUFFIX");
}

std::string Helpers::WithValue(const std::string& title, const std::string& value) {
    return Localized("ID_WITH_VALUE", {title, value});
}

std::string Helpers::WithAmount(int amount, const std::string& thing) {
    const bool isGerman = LocalizationManager::Instance().CurrentLanguage() == Language::GERMAN;
    return GroupedText(amount) + " " + (isGerman ? thing : LowerCase(thing));
}

std::string Helpers::GetLocalizedNationality(std::string_view nationality) {
    return Localized(UpperCase(nationality));
}

std::string Helpers::GetSpecialityName(CyclistType type) {
    constexpr const char* NAMES[] = {"ID_SPRINTER",   "ID_BAROUDEUR",       "ID_ROULEUR",
                                     "ID_CLIMBER",    "ID_PUNCHER",         "ID_TIME_TRIALIST",
                                     "ID_DOMESTIQUE", "ID_THE_LEAD_OUT_MAN"};
    const char* name = Pick(NAMES, int(type) - 1, nullptr);
    return name ? Localized(name) : "[Error]";
}

std::string Helpers::GetParamName(SkillSetType type, bool forBike) {
    constexpr const char* NAMES[] = {"ID_PARAM_NAME_PACELINE",     "ID_PARAM_NAME_SLIPSTREAM",
                                     "ID_PARAM_NAME_TRAIN_ESCAPE", "ID_PARAM_NAME_SPRINT",
                                     "ID_PARAM_NAME_CATCH",        "ID_PARAM_NAME_AWAIT_SUPPLIES"};
    const std::string name = Localized(Pick(NAMES, type, "[ERROR]"));
    return forBike ? Localized("ID_PARAM_BIKE_BONUS") + " " + name : name;
}

std::string Helpers::GetWeatherName(WeatherType type) {
    constexpr const char* NAMES[] = {"ID_WEATHER_SUN", "ID_WEATHER_FOG", "ID_WEATHER_RAIN",
                                     "ID_WEATHER_SNOW"};
    return Localized(Pick(NAMES, type, ""));
}

std::string Helpers::GetFlagNameFromLanguage(std::string_view language) {
    constexpr std::pair<std::string_view, const char*> FLAGS[] = {
        {"Danish", "DENMARK"},          {"Romanian", "ROMANIA"},
        {"German", "GERMANY"},          {"English", "USA"},
        {"Estonian", "ESTONIA"},        {"Czech", "CZECH_REPUBLIC"},
        {"ChineseSimplified", "CHINA"}, {"ChineseTraditional", "CHINA"},
        {"SerboCroatian", "CROATIA"},   {"Russian", "RUSSIA"},
        {"Ukrainian", "UKRAINE"},       {"Latvian", "LATVIA"},
        {"Swedish", "SWEDEN"},          {"Thai", "THAILAND"},
        {"Belarusian", "BELARUS"},      {"French", "FRANCE"},
        {"Japanese", "JAPAN"},          {"Norwegian", "NORWAY"},
        {"Polish", "POLAND"},           {"Korean", "SOUTH_KOREA"},
        {"Slovenian", "SLOVENIA"},      {"Dutch", "NETHERLANDS"},
        {"Spanish", "SPAIN"},           {"Turkish", "TURKEY"},
        {"Slovak", "SLOVAKIA"},         {"Portuguese", "PORTUGAL"},
        {"Italian", "ITALY"},           {"Lithuanian", "LITHUANIA"},
    };
    const auto found = std::find_if(std::begin(FLAGS), std::end(FLAGS),
                                    [&](const auto& flag) { return flag.first == language; });
    return found == std::end(FLAGS) ? "FRANCE" : found->second;
}

std::string Helpers::GetJerseyImageName(JerseyType type) {
    return type == JerseyType::MOUNTAIN_RANKING_JERSEY ? "mountain"
           : type == JerseyType::SPRINT_RANKING_JERSEY ? "sprint"
                                                       : "time";
}

std::string Helpers::GetMultiJerseyImageName(JerseyType type) {
    return type == JerseyType::MOUNTAIN_RANKING_JERSEY ? "polkaRanks"
           : type == JerseyType::SPRINT_RANKING_JERSEY ? "greenRanks"
                                                       : "yellowRanks";
}

Color Helpers::GetJerseyColor(JerseyType type, CompetitionType competitionType) {
    struct Colors {
        Color mountain, time, sprint;
    };
    constexpr Colors VELMARRE{
        {1, 0.21f, 0.04f}, {1, 0.92156863f, 0.015686275f}, {0.55f, 0.83f, 0.1f}};
    constexpr Colors OSTRANA{
        {0.14f, 0.345f, 0.705f}, {0.604f, 0.086f, 0.086f}, {0.55f, 0.83f, 0.1f}};
    constexpr Colors BRENZIA{{0, 0.17f, 0.47f}, {0.94f, 0.46f, 0.6f}, {0.83f, 0.1f, 0.37f}};
    const Colors& colors = competitionType == CompetitionType::OSTRANA_RULES_COMPETITION ? OSTRANA
                           : competitionType == CompetitionType::BRENZIA_RULES_COMPETITION
                               ? BRENZIA
                               : VELMARRE;
    switch (type) {
    case JerseyType::MOUNTAIN_RANKING_JERSEY:
        return colors.mountain;
    case JerseyType::TIME_RANKING_JERSEY:
        return colors.time;
    case JerseyType::SPRINT_RANKING_JERSEY:
        return colors.sprint;
    default:
        return {};
    }
}

void Helpers::SetCorrectIngameJersey(Image& jerseyImage, CompetitionType competitionType,
                                     JerseyType jerseyType, bool disableImageIfNeeded,
                                     bool useRankingsBundle) {
    constexpr const char* LANDS[] = {"kwy", "ostrana", "brenzia"};
    constexpr const char* SPRITES[] = {nullptr, "mountain", "time", "sprint", "additional"};
    const char* land = Pick(LANDS, competitionType, nullptr);
    const char* sprite = Pick(SPRITES, jerseyType, nullptr);
    if (disableImageIfNeeded)
        jerseyImage.object->SetActive(land && sprite);
    if (land && sprite)
        ShowSprite(jerseyImage,
                   (useRankingsBundle ? "rankings-buttons-" : "ingame-jerseys-") +
                       std::string(land),
                   sprite);
}

void Helpers::SetSpecialityImage(CyclistType type, Image& image) {
    constexpr const char* ICONS[] = {"sprinter_icon",   "baroudeur_icon", "rouler_icon",
                                     "climber_icon",    "puncher_icon",   "timetrialist_icon",
                                     "domestique_icon", "leadoutman_icon"};
    if (const char* icon = Pick(ICONS, int(type) - 1, nullptr))
        ShowSprite(image, "small-icons-gfx", icon);
}

} // namespace Kwy
