#include "team/BikeData.h"

#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "player/CampBenefits.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "team/SpeedUpFactors.h"

#include <algorithm>

namespace Kwy {

constexpr float LIGHTEST_WEIGHT_FACTOR = 0.1f;

const BikeUpgradeStaticData* GetUpgradeDataOfSpecificLevel(BikePartType part, int level,
                                                           LeagueCategory rarity) {
    for (const BikeUpgradeStaticData& row : GameDataManager::Instance().BikeUpgradesStaticDataList)
        if (row.Type == part && row.Level == level && row.Rarity == rarity)
            return &row;
    return nullptr;
}

int GetMaxUpgradeForPart(BikePartType part, LeagueCategory rarity) {
    int highest = 1;
    for (const BikeUpgradeStaticData& row : GameDataManager::Instance().BikeUpgradesStaticDataList)
        if (row.Type == part && row.Rarity == rarity)
            highest = std::max(highest, row.Level);
    return highest;
}

ItemsCollection GetUpgradePriceItemsCollection(const BikeUpgradeStaticData& upgrade) {
    ItemsCollection price;
    if (upgrade.Price_SoftCurrency > 0)
        price[Globals::SOFT_KEY] = std::uint32_t(upgrade.Price_SoftCurrency);
    if (!upgrade.Price_BikePart.empty() && upgrade.Price_BikePartAmount > 0)
        price[upgrade.Price_BikePart] = std::uint32_t(upgrade.Price_BikePartAmount);
    return price;
}

float EffectOf(const SkillSets& row, SkillSetType skillType, bool flat) {
    const CyclistSkillsSetStaticData* skills[] = {
        &row.Skill_Paceline, &row.Skill_Slipstream, &row.Skill_Train_Escape,
        &row.Skill_Sprint,   &row.Skill_Catch,      &row.Skill_Await_Supplies};
    if (int(skillType) < 0 || int(skillType) >= SKILL_SETS)
        return 0;
    const CyclistSkillsSetStaticData& skill = *skills[int(skillType)];
    return flat ? skill.FlatMainEffect : skill.MountainMainEffect;
}

static float StaffFactor(BikePartType part) {
    switch (part) {
    case BikePartType::WHEEL:
        return 1 + GetBenefitEffectAsFloat("benefit_s_staff_mecanic_wheels");
    case BikePartType::HANDLEBAR:
        return 1 + GetBenefitEffectAsFloat("benefit_s_staff_mecanic_handlebars");
    case BikePartType::FRAME:
        return 1 + GetBenefitEffectAsFloat("benefit_s_staff_mecanic_frames");
    case BikePartType::SHIFTER:
        return 1 + GetBenefitEffectAsFloat("benefit_s_staff_mecanic_derailleures");
    default: // pedals have no mechanic in the camp
        return 1;
    }
}

float GetSkillTypeBenefit(const BikeUpgradeStaticData& upgrade, SkillSetType skillType, bool flat) {
    return EffectOf(upgrade, skillType, flat) * StaffFactor(upgrade.Type);
}

int BikeUpgradeData::RemainingTimeInSeconds() const {
    if (!IsCurrentlyBeingUpgraded)
        return 0;
    return int(std::max(0.0, (DateOfGrantingUpgrade - ServerTime::Now()).TotalSeconds()));
}

BikeData::BikeData(int generatedId, BikePtr staticData, int pairedCyclistId,
                   BikeUpgradeData upgradeData)
    : StaticData(std::move(staticData)), GeneratedBikeId(generatedId),
      PairedCyclistId(pairedCyclistId), UpgradeData(upgradeData),
      SkillWithTraining_Paceline(StaticData->Skill_Paceline, *this),
      SkillWithTraining_Slipstream(StaticData->Skill_Slipstream, *this),
      SkillWithTraining_Train_Escape(StaticData->Skill_Train_Escape, *this),
      SkillWithTraining_Sprint(StaticData->Skill_Sprint, *this),
      SkillWithTraining_Catch(StaticData->Skill_Catch, *this),
      SkillWithTraining_Await_Supplies(StaticData->Skill_Await_Supplies, *this) {}

const BikeUpgradeStaticData* BikeData::CurrentUpgradeStaticData() const {
    if (!UpgradeData.IsCurrentlyBeingUpgraded)
        return nullptr;
    const BikePartType part = UpgradeData.PartToBeGranted;
    return GetUpgradeDataOfSpecificLevel(part, GetCurrentUpgradeLevelOfPart(part) + 1,
                                         StaticData->Rarity);
}

int BikeData::SpeedUpPrice() const {
    const int secondsLeft = UpgradeData.RemainingTimeInSeconds();
    if (secondsLeft == 0)
        return 0;
    const BikeUpgradeStaticData* upgrade = CurrentUpgradeStaticData();
    const float price = upgrade ? upgrade->SpeedUpPrice_HardCurrency : 1;
    return int(Nearest(price * float(SpeedUpFactors::Current->Multiplier(float(secondsLeft)))));
}

BikeData::PartRows BikeData::CurrentParts() const {
    PartRows rows;
    for (int part = 0; part < BIKE_PARTS; ++part)
        rows[std::size_t(part)] = GetUpgradeDataOfSpecificLevel(
            BikePartType(part), GetCurrentUpgradeLevelOfPart(BikePartType(part)),
            StaticData->Rarity);
    return rows;
}

// What the camp adds to a bike's skills, looked up once for all skills.
struct CampOnBikes {
    float flat = GetBenefitEffectAsFloat("benefit_s_bike_flat"),
          mountain = GetBenefitEffectAsFloat("benefit_s_bike_mountain"),
          aerodynamics = GetBenefitEffectAsFloat("benefit_s_bike_aerodynamics"),
          finish = GetBenefitEffectAsFloat("benefit_s_bike_finish");
    float staff[BIKE_PARTS];
    CampOnBikes() {
        for (int part = 0; part < BIKE_PARTS; ++part)
            staff[part] = StaffFactor(BikePartType(part));
    }
};

template <typename PartRows>
static float SkillOf(const SkillSets& bike, const PartRows& parts, const CampOnBikes& camp,
                     SkillSetType skillType, bool flat) {
    float partBonus = 0;
    for (const BikeUpgradeStaticData* row : parts)
        if (row)
            partBonus += EffectOf(*row, skillType, flat) * camp.staff[int(row->Type)];
    float campBonus = (flat ? camp.flat : camp.mountain) + camp.aerodynamics;
    if (skillType == SkillSetType::SPRINT)
        campBonus += camp.finish;
    return EffectOf(bike, skillType, flat) + partBonus + campBonus;
}

float BikeData::SkillWithParts(const PartRows& parts, SkillSetType skillType, bool flat) const {
    if (int(skillType) < 0 || int(skillType) >= SKILL_SETS)
        return 0;
    return SkillOf(*StaticData, parts, {}, skillType, flat);
}

float BikeData::GetSkillTypeBenefit(SkillSetType skillType, bool flat) const {
    return SkillWithParts(CurrentParts(), skillType, flat);
}

float BikeData::GetSkillTypeBenefit(SkillSetType skillType) const {
    return (GetSkillTypeBenefit(skillType, true) + GetSkillTypeBenefit(skillType, false)) * 0.5f;
}

float BikeData::GetBikeParamMax(SkillSetType skillType) const {
    const auto mean = [skillType](const auto& effect) {
        return (effect(skillType, true) + effect(skillType, false)) * 0.5f;
    };
    float best = mean([this](auto skill, bool flat) { return EffectOf(*StaticData, skill, flat); });
    for (int i = 0; i < BIKE_PARTS; ++i) {
        const BikePartType part = BikePartType(i);
        const int highest = GetMaxUpgradeForPart(part, StaticData->Rarity);
        if (const auto* row = GetUpgradeDataOfSpecificLevel(part, highest, StaticData->Rarity))
            best += mean([row](auto skill, bool flat) {
                return Kwy::GetSkillTypeBenefit(*row, skill, flat);
            });
    }
    return best;
}

bool BikeData::AreAllUpgradesOfPartDone(BikePartType part) const {
    return GetCurrentUpgradeLevelOfPart(part) >= GetMaxUpgradeForPart(part, StaticData->Rarity);
}

bool BikeData::AreAllUpgradesDone() const {
    for (int part = 0; part < BIKE_PARTS; ++part)
        if (!AreAllUpgradesOfPartDone(BikePartType(part)))
            return false;
    return true;
}

float BikeData::PairingBonus() const {
    if (PairedCyclistId < 0)
        return 1;
    if (pairingBonusCyclistId != PairedCyclistId) {
        pairingBonusCache = GameDataManager::Instance().GetSpecialityPairingBonus(
            StaticData->Speciality, PairedCyclistId);
        pairingBonusCyclistId = PairedCyclistId;
    }
    return pairingBonusCache;
}

float BikeData::GetOverallValue(bool force100PercentPairingBonus) const {
    const PartRows parts = CurrentParts();
    const CampOnBikes camp;
    float sum = 0;
    for (int skill = 0; skill < SKILL_SETS; ++skill)
        for (const bool flat : {true, false})
            sum += SkillOf(*StaticData, parts, camp, SkillSetType(skill), flat);
    const float average = sum / (2 * SKILL_SETS);
    const float weight =
        StaticData->Weight - GetBenefitEffectAsFloat("benefit_s_staff_mecanic_cranksets");
    const float weightFactor = std::max(LIGHTEST_WEIGHT_FACTOR, (weight + 65) / 100);
    return average / weightFactor * (force100PercentPairingBonus ? 1 : PairingBonus());
}

int BikeData::GetOverallValueAsInt(bool force100PercentPairingBonus) const {
    return int(Nearest(GetOverallValue(force100PercentPairingBonus)));
}

int BikeData::GetOverallValueFor(int cyclistId) const {
    return int(Nearest(
        GetOverallValue(true) *
        GameDataManager::Instance().GetSpecialityPairingBonus(StaticData->Speciality, cyclistId)));
}

float BikeData::GetAverageFlatValue() const {
    float sum = 0;
    for (int skill = 0; skill < SKILL_SETS; ++skill)
        sum += GetSkillTypeBenefit(SkillSetType(skill), true);
    return sum / SKILL_SETS;
}

float BikeData::GetAverageMountainValue() const {
    float sum = 0;
    for (int skill = 0; skill < SKILL_SETS; ++skill)
        sum += GetSkillTypeBenefit(SkillSetType(skill), false);
    return sum / SKILL_SETS;
}

} // namespace Kwy
