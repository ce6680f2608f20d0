#include "data/RiderTables.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "base/Texts.h"
#include "data/CyclistActions.h"
#include "data/LocalizationManager.h"
#include "data/SaveHelper.h"
#include "data/TableRow.h"

#include <algorithm>
#include <unordered_map>

namespace Kwy {

float SkillSets::Mean() const {
    float sum = 0;
    for (const CyclistSkillsSetStaticData* skill : const_cast<SkillSets*>(this)->All())
        sum += skill->FlatMainEffect + skill->MountainMainEffect;
    return sum / (2 * SKILL_SETS);
}

const std::string& JerseyStaticData::Name() const {
    if (name.find("JERSEY_NOTEAM") == std::string::npos)
        return name;
    if (localizedName.empty())
        localizedName = Localized(name);
    return localizedName;
}

void JerseyStaticData::SetName(std::string to) {
    name = std::move(to);
    localizedName.clear();
}

int JerseyStaticData::GetJerseyIdForMultiplayerPlayerWithName(std::string_view teamName) {
    constexpr int WITHOUT_NAME = 23, KINDS = 28, BEFORE_LETTERS = 64;
    const std::vector<char32_t> letters = Characters(FirstCharacters(teamName, 1));
    if (letters.empty())
        return WITHOUT_NAME;
    const int place = (int(letters.front()) - BEFORE_LETTERS) % KINDS;
    return (place + KINDS) % KINDS + 1; // digits stand before the letters
}

} // namespace Kwy

namespace Kwy::SaveHelper {

namespace {

// "a1f", "a1m" ... "a6m": what each skill adds on flat roads and in the mountains.
void ReadSkills(const TableRow& row, SkillSets& skills) {
    constexpr const char* COLUMNS[SKILL_SETS][2] = {{"a1f", "a1m"}, {"a2f", "a2m"}, {"a3f", "a3m"},
                                                    {"a4f", "a4m"}, {"a5f", "a5m"}, {"a6f", "a6m"}};
    int kind = 0;
    for (CyclistSkillsSetStaticData* skill : skills.All()) {
        skill->SkillType = SkillSetType(kind);
        row(COLUMNS[kind][0], skill->FlatMainEffect);
        row(COLUMNS[kind][1], skill->MountainMainEffect);
        ++kind;
    }
}

} // namespace

std::vector<SimpleDataStaticData> LoadSimpleDataList() {
    return ReadTable(
        "kwy2018_static_simple_data_config",
        [](const TableRow& row) {
            SimpleDataStaticData data;
            row("id", data.Key);
            row("string", data.ValueString, "");
            row("float", data.ValueFloat, 0);
            row("int", data.ValueInt, 0);
            return data;
        },
        Missing::IS_EMPTY);
}

std::vector<JerseyPtr> LoadStaticJerseysData() {
    return ReadTable("kwy2016_static_jerseys", [](const TableRow& row) {
        auto jersey = std::make_shared<JerseyStaticData>();
        row("id", jersey->JerseyDataId);
        for (const char* color : {"color1", "color2", "color3"})
            row(color, jersey->JerseyColors.emplace_back());
        row("pattern_id", jersey->JerseyPatternId);
        row("cost", jersey->Cost);
        jersey->SetName(row.Get<std::string>("name"));
        return jersey;
    });
}

std::vector<CyclistPtr> LoadStaticCyclistsData() {
    return ReadTable("kwy2016_static_cyclists", [](const TableRow& row) {
        auto rider = std::make_shared<CyclistStaticData>();
        row("cyclist_id", rider->CyclistId);
        row("name", rider->Name);
        row("age", rider->Age);
        row("weight", rider->Weight);
        rider->Height = float(row.Get<int>("height"));
        row("nationality", rider->Nationality);
        row("portrait", rider->Portrait);
        row("skin", rider->Skin, rider->Skin);
        row("shop_visible", rider->AvailableInShop);
        row("value", rider->EstimatedValueInSoftCurrency, 1000000);
        row("value_hc", rider->EstimatedValueInHardCurrency, 10000);
        row("speciality", rider->Type);
        row("league", rider->LeagueLevel);
        ReadSkills(row, *rider);
        return rider;
    });
}

std::vector<CyclistPtr> LoadStaticBasicCyclistsData() {
    return ReadTable("kwy2020_static_basic_cyclists", [](const TableRow& row) {
        auto rider = std::make_shared<CyclistStaticData>();
        row("league", rider->LeagueLevel);
        row("speciality", rider->Type);
        ReadSkills(row, *rider);
        return rider;
    });
}

std::vector<BikePtr> LoadStaticBikesData() {
    return ReadTable("kwy2020_static_bikes_definition", [](const TableRow& row) {
        auto bike = std::make_shared<BikeStaticData>();
        row("label", bike->Label);
        row("id", bike->Id);
        row("rarity", bike->Rarity);
        row("speciality", bike->Speciality);
        row("name_id", bike->BikeNameLocId, "");
        row("cost_sc", bike->Cost_SoftCurrency, 0);
        row("cost_hc", bike->Cost_HardCurrency, 0);
        row("shop_visible", bike->AvailableInShop, false);
        row("image", bike->ImageName, "");
        row("image_b", bike->ImageBundle, "");
        row("icon", bike->IconName, "");
        row("icon_b", bike->IconBundle, "");
        row("weight", bike->Weight);
        ReadSkills(row, *bike);
        return bike;
    });
}

std::vector<BikeUpgradeStaticData> LoadStaticBikeUpgradesData() {
    const auto readType = [](const TableRow& row) {
        constexpr const char* NAMES[] = {"PEDAL", "WHEEL", "HANDLEBAR", "FRAME", "SHIFTER"};
        const std::string text = row.Get<std::string>("type");
        for (int i = 0; i < BIKE_PARTS; ++i)
            if (text == NAMES[i] || text == std::to_string(i))
                return BikePartType(i);
        row.Fail("type", "\"" + text + "\" is no part of a bike");
    };
    const std::vector<BikeUpgradeStaticData> read =
        ReadTable("kwy2020_static_bike_upgrades_definition", [&readType](const TableRow& row) {
            BikeUpgradeStaticData upgrade;
            upgrade.Type = readType(row);
            row("rarity", upgrade.Rarity);
            row("level", upgrade.Level);
            row("time", upgrade.TimeInSeconds);
            row("p_part", upgrade.Price_BikePart, "");
            row("p_part_amount", upgrade.Price_BikePartAmount, 0);
            row("p_soft", upgrade.Price_SoftCurrency, 0);
            row("p_speed_up_hard", upgrade.SpeedUpPrice_HardCurrency, 1);
            ReadSkills(row, upgrade);
            return upgrade;
        });
    std::vector<BikeUpgradeStaticData> upgrades;
    for (const BikeUpgradeStaticData& upgrade : read) {
        upgrades.push_back(upgrade);
        if (upgrade.Level != 2)
            continue;
        // Parts begin at level 1, which costs and adds nothing, so the table has no rows for it.
        BikeUpgradeStaticData first = upgrade;
        first.Level = 1;
        first.Price_SoftCurrency = 0;
        first.SpeedUpPrice_HardCurrency = 1;
        for (CyclistSkillsSetStaticData* skill : first.All())
            skill->FlatMainEffect = skill->MountainMainEffect = 0;
        upgrades.push_back(std::move(first));
    }
    return upgrades;
}

std::vector<TeamPtr> LoadStaticTeamsData(const std::vector<CyclistPtr>& cyclistsStaticDataList,
                                         const std::vector<JerseyPtr>& jerseyStaticDataList) {
    // By id, so that no team walks all riders; places keep the order of the rider table.
    std::unordered_multimap<int, std::size_t> placesById;
    for (std::size_t i = 0; i < cyclistsStaticDataList.size(); ++i)
        placesById.emplace(cyclistsStaticDataList[i]->CyclistId, i);
    return ReadTable("kwy2016_static_teams", [&](const TableRow& row) {
        auto team = std::make_shared<TeamStaticData>();
        row("id", team->TeamId);
        team->Name =
            ReplaceAll(ReplaceAll(row.Get<std::string>("name"), " junior", ""), " senior", "");
        row("nationality", team->Nationality);
        std::vector<std::size_t> places;
        for (const char* column : {"rider1", "rider2", "rider3", "rider4", "rider5"}) {
            const auto [begin, end] = placesById.equal_range(row.Get<int>(column));
            for (auto found = begin; found != end; ++found)
                places.push_back(found->second);
        }
        std::ranges::sort(places);
        places.erase(std::unique(places.begin(), places.end()), places.end());
        for (const std::size_t place : places) {
            team->CyclistsStaticDataReferencesList.push_back(cyclistsStaticDataList[place]);
            cyclistsStaticDataList[place]->TeamStaticDataReference = team;
        }
        team->JerseyStaticDataReference = FindBy(
            jerseyStaticDataList, &JerseyStaticData::JerseyDataId, row.Get<int>("jersey_id"));
        return team;
    });
}

std::vector<SellingRewardStaticData> LoadSellingConfig(bool forBike) {
    return ReadTable(forBike ? "kwy2020_static_bike_selling" : "kwy2020_static_rider_selling",
                     [](const TableRow& row) {
                         SellingRewardStaticData reward;
                         row("rarity", reward.Rarity, LeagueCategory::ANY);
                         reward.RewardAsCostPercentage = row.GetOr<float>("soft", 0) * 0.01f;
                         return reward;
                     });
}

std::vector<PairingBonus> LoadSpecialityPairingBonus() {
    PairingBonus even;
    for (int bike = 0; bike < CYCLIST_TYPES; ++bike)
        even[CyclistType(bike)] = 1;
    std::vector<PairingBonus> bonuses(CYCLIST_TYPES, even);
    ReadTable("kwy2020_static_rider_bike_speciality_pairing_bonus", [&](const TableRow& row) {
        const int rider = row.Get<int>("rider_spec");
        if (rider < 1 || rider > CYCLIST_TYPES)
            row.Fail("rider_spec", std::to_string(rider) + " is no speciality");
        for (int bike = 0; bike < CYCLIST_TYPES; ++bike)
            row("spec_" + std::to_string(bike), bonuses[std::size_t(rider) - 1][CyclistType(bike)],
                1);
        return 0;
    });
    return bonuses;
}

std::vector<MarketStaticData> LoadMarketData(MarketType marketType) {
    const bool riders = marketType == MarketType::RIDER;
    return ReadTable(riders ? "kwy2020_static_rider_market" : "kwy2020_static_bike_market",
                     [](const TableRow& row) {
                         MarketStaticData market;
                         row("lvl", market.MarketLevel);
                         for (int rarity = 0; rarity < LEAGUE_CATEGORIES; ++rarity)
                             if (const std::string column = "r" + std::to_string(rarity);
                                 row.Has(column))
                                 row(column, market.RarityProbabilities[LeagueCategory(rarity)]);
                         row("s1", market.SpecialityProbability_RandomExceptMostRepresented);
                         row("s2", market.SpecialityProbability_LeastRepresented);
                         row("s3", market.SpecialityProbability_MostRepresented);
                         return market;
                     });
}

std::vector<BikePartMarketData> LoadAmountOfMarketBikepartsPerRequest() {
    return ReadTable("kwy2017_static_bike_exchange_config", [](const TableRow& row) {
        BikePartMarketData part;
        row("label", part.bikePart_orbituneLabel);
        row("elements_in_request", part.ammountOfElementsInRequest);
        row("cost_of_request", part.costOfRequest);
        return part;
    });
}

std::vector<ActionLevelingStaticData> LoadActionLevelingStaticData() {
    std::vector<ActionLevelingStaticData> actions;
    ReadTable(
        "kwy2018_static_actions_leveling",
        [&actions](const TableRow& row) {
            const CyclistActionType type =
                CyclistActionHelpers::GetActionTypeFromId(row.Get<int>("id"));
            if (actions.empty() || actions.back().ActionType != type)
                actions.push_back({type, {}});
            ActionLevelStaticData& level = actions.back().LevelsList.emplace_back();
            row("level", level.Level);
            row("build_or_tech", level.RequirementBuildingOrTech, "");
            row("price_soft", level.PriceSoft);
            row("speed_up_price_hard", level.PriceSpeedUpMultiplier);
            row("time", level.UpgradeTimeInSeconds);
            for (int i = 1; i <= 5; ++i) {
                const std::string number = std::to_string(i);
                row("param" + number, level.EffectParamsValuesList.emplace_back());
                row("loc_param" + number, level.EffectParamsLocIdList.emplace_back());
                row("param" + number + "_m", level.EffectParamsMetric.emplace_back());
            }
            return 0;
        },
        Missing::IS_EMPTY);
    return actions;
}

std::vector<BoosterStaticData> LoadBoostersStaticData() {
    std::vector<BoosterStaticData> boosters = ReadTable(
        "kwy2018_static_boosters_data",
        [](const TableRow& row) {
            BoosterStaticData booster;
            row("id", booster.Type);
            row("active", booster.Active, true);
            row("title", booster.TitleId);
            row("desc", booster.DescriptionId);
            row("pack_1", booster.Pack1Quantity);
            row("pack_1_price", booster.Pack1Price);
            row("pack_1_free", booster.Pack1Bonus);
            row("pack_2", booster.Pack2Quantity);
            row("pack_2_price", booster.Pack2Price);
            row("pack_2_free", booster.Pack2Bonus);
            row("pack_3", booster.Pack3Quantity);
            row("pack_3_price", booster.Pack3Price);
            row("pack_3_free", booster.Pack3Bonus);
            row("game_mod", booster.GameEffectModifier);
            row("game_time", booster.GameEffectTime);
            return booster;
        },
        Missing::IS_EMPTY);
    std::stable_partition(boosters.begin(), boosters.end(),
                          [](const BoosterStaticData& booster) { return booster.Active; });
    return boosters;
}

} // namespace Kwy::SaveHelper
