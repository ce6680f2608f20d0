#pragma once

#include "data/Kinds.h"
#include "engine/Geometry.h"

#include <array>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

// What a skill adds on flat roads and in the mountains.
struct CyclistSkillsSetStaticData {
    SkillSetType SkillType = SkillSetType::PACELINE;
    float FlatMainEffect = 0, MountainMainEffect = 0;
};

// The six skills that riders, bikes and bike parts have in common.
struct SkillSets {
    CyclistSkillsSetStaticData Skill_Paceline, Skill_Slipstream, Skill_Train_Escape, Skill_Sprint,
        Skill_Catch, Skill_Await_Supplies;

    std::array<CyclistSkillsSetStaticData*, SKILL_SETS> All() {
        return {&Skill_Paceline, &Skill_Slipstream, &Skill_Train_Escape,
                &Skill_Sprint,   &Skill_Catch,      &Skill_Await_Supplies};
    }
    float Mean() const; // of the twelve effects
};

// A jersey that teams can wear.
class JerseyStaticData {
public:
    int JerseyDataId = 0;
    std::vector<Color> JerseyColors;
    int JerseyPatternId = 0;
    int Cost = 0;

    // Names of jerseys without a team are text ids and read as their text.
    const std::string& Name() const;
    void SetName(std::string name);

    // The jersey of another player's team. Teams with the same initial look alike.
    static int GetJerseyIdForMultiplayerPlayerWithName(std::string_view teamName);

private:
    std::string name;
    mutable std::string localizedName;
};

struct TeamStaticData;

// A rider as the design has him, before any training.
struct CyclistStaticData : SkillSets {
    int CyclistId = 0;
    std::string Name;
    int Age = 0;
    float Weight = 1, Height = 0;
    std::string Nationality, Portrait;
    Color Skin = Color::Hex(0xF2C29B); // as in his portrait
    bool AvailableInShop = false;
    int EstimatedValueInSoftCurrency = 0, EstimatedValueInHardCurrency = 0;
    CyclistType Type = CyclistType::UNKNOWN;
    LeagueCategory LeagueLevel = LeagueCategory::ANY;
    std::weak_ptr<TeamStaticData> TeamStaticDataReference; // the last team that lists him

    float GetCyclistBaseOverallValue() const { return Mean(); }
};

using CyclistPtr = std::shared_ptr<CyclistStaticData>;
using JerseyPtr = std::shared_ptr<JerseyStaticData>;

struct TeamStaticData {
    int TeamId = 0;
    std::string Name, Nationality;
    std::vector<CyclistPtr> CyclistsStaticDataReferencesList; // in the order of the rider table
    JerseyPtr JerseyStaticDataReference;
};
using TeamPtr = std::shared_ptr<TeamStaticData>;

struct SellingRewardStaticData {
    LeagueCategory Rarity = LeagueCategory::ANY;
    float RewardAsCostPercentage = 0; // a share of the cost
};

// What the market offers at one of its levels.
struct MarketStaticData {
    int MarketLevel = 0;
    std::map<LeagueCategory, float> RarityProbabilities;
    float SpecialityProbability_RandomExceptMostRepresented = 0;
    float SpecialityProbability_LeastRepresented = 0;
    float SpecialityProbability_MostRepresented = 0;
};

// For one speciality of riders: what a bike of each speciality is worth under them.
using PairingBonus = std::map<CyclistType, float>;

// One level of a race action.
struct ActionLevelStaticData {
    int Level = 0;
    std::string RequirementBuildingOrTech;
    int PriceSoft = 0;
    float PriceSpeedUpMultiplier = 0;
    int UpgradeTimeInSeconds = 0;
    std::vector<int> EffectParamsValuesList;
    std::vector<std::string> EffectParamsLocIdList;
    std::vector<int> EffectParamsMetric;
};

struct ActionLevelingStaticData {
    CyclistActionType ActionType = CyclistActionType::GROUP_MATCH_PACE;
    std::vector<ActionLevelStaticData> LevelsList;
};

struct BoosterStaticData {
    BoosterType Type = BoosterType::NONE;
    bool Active = true;
    std::string TitleId, DescriptionId;
    int Pack1Quantity = 0, Pack1Price = 0, Pack1Bonus = 0;
    int Pack2Quantity = 0, Pack2Price = 0, Pack2Bonus = 0;
    int Pack3Quantity = 0, Pack3Price = 0, Pack3Bonus = 0;
    float GameEffectModifier = 0, GameEffectTime = 0;
};

} // namespace Kwy
