#include "player/CampBenefits.h"

#include "base/Numbers.h"
#include "data/ItemDatabase.h"
#include "player/PlayerInventory.h"

namespace Kwy {

float GetBenefitEffectAsFloat(const std::string& itemName) {
    if (!ItemDatabase::Instance().IsItemExists(itemName))
        return 0;
    const int owned = PlayerInventory::Instance().GetAmountOfItems(itemName);
    if (owned == 0)
        return 0;
    const Value& benefit =
        ItemDatabase::Instance().GetItem(itemName)->orbituneItem->GetValueFromProperties(
            "benefitValue");
    return benefit.IsNone() ? 0 : ParseFloat(benefit.ToText()) * float(owned);
}

int GetBenefitEffectAsInt(const std::string& itemName) {
    return int(Up(GetBenefitEffectAsFloat(itemName)));
}

float GetFansMultiplierBuildingEffect() {
    return 1 + GetBenefitEffectAsFloat("benefit_s_fans_mul");
}

static const char* TechnologyOf(CyclistType speciality, SkillSetType skill, bool forFlat) {
    const bool isSprint = skill == SkillSetType::SPRINT;
    switch (speciality) {
    case CyclistType::SPRINTER:
        return isSprint ? "benefit_s_speciality_sprinter_sprinting" : nullptr;
    case CyclistType::BAROUDEUR:
        return !forFlat && (isSprint || skill == SkillSetType::TRAIN_ESCAPE)
                   ? "benefit_s_speciality_barouder_strength"
                   : nullptr;
    case CyclistType::ROULEUR:
        return forFlat ? "benefit_s_speciality_rouler_flat" : nullptr;
    case CyclistType::CLIMBER:
        return forFlat ? nullptr : "benefit_s_speciality_climber_climbing";
    case CyclistType::PUNCHER:
        return !forFlat && isSprint ? "benefit_s_speciality_puncher_energy" : nullptr;
    case CyclistType::TIME_TRIALIST:
        return isSprint ? "benefit_s_speciality_trialist_speed" : nullptr;
    case CyclistType::DOMESTIQUE:
        return skill == SkillSetType::PACELINE || skill == SkillSetType::TRAIN_ESCAPE ||
                       skill == SkillSetType::AWAIT_SUPPLIES
                   ? "benefit_s_speciality_domestique_support"
                   : nullptr;
    default:
        return nullptr;
    }
}

float GetRiderSpecialityTechnologyEffect(CyclistType speciality, SkillSetType skillType,
                                         bool forFlat) {
    const char* technology = TechnologyOf(speciality, skillType, forFlat);
    return technology ? GetBenefitEffectAsFloat(technology) : 0;
}

float GetRiderSpecialityTechnologyEffectOnStamina(CyclistType speciality) {
    constexpr const char* DOCTORS[] = {"sprinter", "barounder", "rouler",     "climber",
                                       "puncher",  "trialist",  "domestique", "leadout"};
    if (speciality < CyclistType::SPRINTER || speciality > CyclistType::THE_LEAD_OUT_MAN)
        return 0;
    return GetBenefitEffectAsFloat(std::string("benefit_s_staff_doctor_stamina_") +
                                   DOCTORS[int(speciality) - 1]);
}

} // namespace Kwy
