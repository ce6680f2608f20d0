#include "HeadlessGame.h"
#include "backend/client/ResourcesInitializer.h"
#include "data/ItemDatabase.h"
#include "online/OrbituneManager.h"
#include "player/CampBenefits.h"
#include "player/ItemSums.h"
#include "player/PlayerInventory.h"
#include "race/setup/SetupParts.h"

#include <gtest/gtest.h>

namespace Kwy {
namespace {

void LoadItems(const char* items) {
    const auto pack = std::make_shared<Larkvane::Resources::ResourcesInitializer>(
        nullptr, nullptr, nullptr, "http", nullptr);
    pack->Items =
        Larkvane::Orbitune::Fields::ReadList<Larkvane::Orbitune::Entities::Item>(ParseJson(items));
    pack->IAPPackages.emplace();
    *OrbituneManager::ResourcesInitializer = pack;
    ItemDatabase::Instance().LoadItemDatabase({}, {});
}

TEST(ItemSums, AddEqualLabelsAndFindBikeParts) {
    HeadlessGame game;
    LoadItems(R"([{"label": "C_SOFT"}, {"label": "I_X"},
                  {"label": "I_WHEEL_1_1", "properties": {"t": 1, "r": 2, "q": 3}}])");
    ItemsCollection items{{"I_X", 1}};
    AddItemsToItemCollection(items, {{"C_SOFT", 0}, {"I_X", 2}, {"I_WHEEL_1_1", 4}});
    EXPECT_EQ(WriteJson(items.ToDictionary()), R"({"I_X":3,"I_WHEEL_1_1":4})");
    const auto parts = GetBikePartsFromItemCollection(items);
    ASSERT_EQ(parts.size(), 1u);
    EXPECT_EQ(parts[0].Item->Label(), "I_WHEEL_1_1");
    EXPECT_EQ(parts[0].Quantity, 4);
}

TEST(CampBenefits, CountForEachOneThatThePlayerOwns) {
    HeadlessGame game;
    LoadItems(R"([{"label": "benefit_s_fans_mul", "properties": {"benefitValue": "0.05"}},
        {"label": "benefit_s_speciality_climber_climbing", "properties": {"benefitValue": 2}},
        {"label": "benefit_s_speciality_rouler_flat", "properties": {"benefitValue": 3}},
        {"label": "benefit_s_staff_doctor_stamina_climber", "properties": {"benefitValue": 0.1}},
        {"label": "benefit_s_bike_flat"}])");
    EXPECT_EQ(GetFansMultiplierBuildingEffect(), 1);
    PlayerInventory::Instance().AddItems_ImmediateOnlyLocal(
        {{"benefit_s_fans_mul", 3},
         {"benefit_s_speciality_climber_climbing", 1},
         {"benefit_s_speciality_rouler_flat", 1},
         {"benefit_s_staff_doctor_stamina_climber", 1},
         {"benefit_s_bike_flat", 1}});
    EXPECT_FLOAT_EQ(GetBenefitEffectAsFloat("benefit_s_fans_mul"), 0.15f);
    EXPECT_EQ(GetBenefitEffectAsInt("benefit_s_fans_mul"), 1);
    EXPECT_EQ(GetBenefitEffectAsFloat("benefit_s_bike_flat"), 0); // the item has no "benefitValue"
    const auto effect = [](CyclistType speciality, bool forFlat) {
        return GetRiderSpecialityTechnologyEffect(speciality, SkillSetType::SPRINT, forFlat);
    };
    EXPECT_EQ(effect(CyclistType::CLIMBER, false), 2);
    EXPECT_EQ(effect(CyclistType::CLIMBER, true), 0);
    EXPECT_EQ(effect(CyclistType::ROULEUR, true), 3);
    EXPECT_EQ(effect(CyclistType::ROULEUR, false), 0);
    const auto& stamina = CurrentPlayerEffects().StaminaOfSpeciality;
    EXPECT_FLOAT_EQ(stamina[std::size_t(CyclistType::CLIMBER)], 0.1f);
}

} // namespace
} // namespace Kwy
