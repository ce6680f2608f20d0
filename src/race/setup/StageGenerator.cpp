#include "race/setup/StageGenerator.h"

#include "base/Random.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "data/StageMaps.h"

#include <fmt/format.h>

#include <algorithm>
#include <vector>

namespace Kwy {

namespace {

constexpr const char *FLAT = "2", *LIGHT_ASC = "4", *LIGHT_DESC = "12", *HARD_ASC = "6";
constexpr const char *SPRINT = "20", *SUMMIT = "35";
constexpr int SHORTEST_WISH = 50, LONGEST_WISH = 1000; // a rival's phone may choose the length

// `place` counts from 0; after the end of the list it begins again.
std::string Environment(std::size_t place) {
    const std::vector<std::string>& all = GameDataManager::Instance().AvailableEnvironments;
    return all.empty() ? "" : all[place % all.size()];
}

int LengthOf(const StageWish& wish, Random& random) {
    if (wish.length)
        return std::clamp(*wish.length, SHORTEST_WISH, LONGEST_WISH);
    switch (wish.lesson) {
    case RaceLesson::RIDING:
        return 202;
    case RaceLesson::CLIMBING:
        return 315;
    case RaceLesson::SPRINTING:
        return 350;
    case RaceLesson::LAST:
        return 160;
    default:
        return random.Between(160, 499);
    }
}

std::string EnvironmentOf(const StageWish& wish, Random& random) {
    if (!wish.environment.empty())
        return wish.environment;
    switch (wish.lesson) {
    case RaceLesson::NONE:
        return Environment(std::size_t(random.Between(0, 1000)));
    case RaceLesson::RIDING:
        return Environment(1);
    case RaceLesson::CLIMBING:
        return Environment(4);
    default:
        return Environment(8);
    }
}

using TileRow = std::vector<std::string>;

// Rows of tiles may end before a slope or a gate of the lesson.
void Lay(TileRow& row, std::size_t from, std::size_t to, const char* code) {
    for (std::size_t tile = from; tile <= to && tile < row.size(); ++tile)
        row[tile] = code;
}

std::string WriteMap(const StageWish& wish, std::size_t length) {
    TileRow road(length, wish.isMountain ? HARD_ASC : FLAT), gates(length, "0");
    int kilometres = 11;
    if (wish.lesson == RaceLesson::CLIMBING) {
        Lay(road, 125, 171, LIGHT_ASC);
        Lay(road, 177, 223, LIGHT_DESC);
        Lay(road, 264, 310, LIGHT_ASC);
        Lay(gates, 174, 174, SUMMIT);
        Lay(gates, 313, 313, SUMMIT);
        kilometres = 145;
    } else if (wish.lesson == RaceLesson::SPRINTING) {
        Lay(gates, 90, 90, SPRINT);
        Lay(gates, 205, 205, SPRINT);
        kilometres = 183;
    }
    std::string rows = "\n" + Join(road, ",") + "\n" + Join(gates, ",") + "\n";
    for (int row = 0; row < 3; ++row)
        rows += Join(TileRow(length, "0"), ",") + "\n";

    const auto object = [](int id, const char* name, const char* x, int y,
                           const std::string& property, const std::string& value) {
        return fmt::format(R"(<object id="{}" name="{}" x="{}" y="{}" width="32" height="32">)"
                           R"(<properties><property name="{}" value="{}"/></properties></object>)",
                           id, name, x, y, property, value);
    };
    return R"(<?xml version="1.0" encoding="UTF-8"?>)" +
           fmt::format(R"(<map version="1.0" orientation="orthogonal" renderorder="right-down" )"
                       R"(width="{0}" height="5" tilewidth="32" tileheight="32" nextobjectid="4">)"
                       R"(<tileset firstgid="1" name="road_tiles" tilewidth="32" tileheight="32">)"
                       R"(<image source="road_tiles.bmp" width="256" height="256"/></tileset>)"
                       R"(<layer name="Tile Layer 1" width="{0}" height="5">)"
                       R"(<data encoding="csv">)",
                       length) +
           rows + R"(</data></layer><objectgroup name="Object Layer 1">)" +
           object(1, "Race Circuit", "-16", 64, "name", "Race Circuit") +
           object(2, "Race Circuit", "3486", 58, "name", "Race Circuit") +
           object(3, "MAPINFO", "0", 96, "RealKilometersLength", std::to_string(kilometres)) +
           "</objectgroup></map>";
}

// A generated road has the towns of the career's first stage. The lessons ride the other stages of
// that race backwards, from the last one on.
void NameTowns(EtapeStaticData& stage, RaceLesson lesson) {
    constexpr int STAGES = 5;
    const bool isBackwards = lesson != RaceLesson::NONE;
    const EtapePtr known = GameDataManager::Instance().CareerStaticData.FindEtapeStaticData(
        stage.EtapeId + (isBackwards ? STAGES - int(lesson) : 0));
    if (!known)
        return;
    stage.StartCity = isBackwards ? known->EndCity : known->StartCity;
    stage.EndCity = isBackwards ? known->StartCity : known->EndCity;
}

} // namespace

GeneratedStage GenerateRandomEtapeStaticData(const StageWish& wish, Random& random) {
    const int length = LengthOf(wish, random);
    auto stage = std::make_shared<EtapeStaticData>();
    stage->EtapeId = 100101;
    stage->CompetitionId = 101;
    stage->EtapeNumber = 1;
    NameTowns(*stage, wish.lesson);
    stage->DistanceKM = float(length) / 3;
    stage->Type = EtapeType::ETAPE_NORMAL;
    stage->TimeFakingMultiplicator = 1;
    stage->SubType = wish.lesson == RaceLesson::CLIMBING ? EtapeSubType::NORMAL_MOUNTAIN
                                                         : EtapeSubType::NORMAL_FLAT;
    stage->Country = "FRANCE";
    const std::vector<WeatherPtr>& weathers =
        GameDataManager::Instance().WeatherConfigStaticDataList;
    if (!weathers.empty())
        stage->WeatherConfigReference = weathers.front();
    stage->ObjectivesStaticData = EtapeObjectivesStaticData(0, 140, 0, 500, 5, 1);
    // No rarity, so that rivals ride with their own skills.
    stage->BikePartsReward_RaritySeason1 = stage->BikePartsReward_RaritySeason2 =
        stage->BikePartsReward_RaritySeason3 = stage->BikePartsReward_RaritySeason4 =
            stage->BikePartsReward_RaritySeason5 = LeagueCategory::ANY;
    stage->SetEnvironmentTypeName(EnvironmentOf(wish, random));

    GeneratedStage generated{stage, WriteMap(wish, std::size_t(length))};
    SaveHelper::LoadStaticEtapeGatesAndMessages(stage, generated.MapText);
    return generated;
}

} // namespace Kwy
