#include "menu/KWYScreenManager.h"
#include "menu/TeamPage.h"
#include "player/PlayerStateData.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/RequirementsDataRow.h"
#include "team/TeamData.h"
#include "team/TeamGame.h"
#include "team/UpgradeRequirements.h"

#include <gtest/gtest.h>

namespace Kwy {
namespace {

TEST(Requirements, KnowHowFarThePlayerHasCome) {
    TeamGame game;
    Player::PlayerStateData& player = PlayerState();
    const CyclistDataPtr rider = player.TeamDataList.front()->Cyclists.front();
    player.GrantXP(5000);
    ActionsLevelingManager::Instance().ActionLevelingDataList.front().Level = 3;

    using enum RequirementType;
    struct Case {
        RequirementType type;
        int with, without; // the present value with a rider, and without one
    };
    const Case cases[] = {{TRAINING_LEVEL, 1, 1},
                          {BIKE_LEVEL, 1000, 1000},
                          {ACTIONS_LEVEL, 1, 1},
                          {SINGLE_ACTION_LEVEL, 3, 3},
                          {BOOSTERS_LEVEL, 0, 0},
                          {PERSONAL_TRAINING_LEVEL, 1, 0},
                          {PERSONAL_BIKE_LEVEL, 1000, 0},
                          {GOLD_RIDER_LEVEL_AND_QUANTITY, 0, 0},
                          {PLAYER_XP_LEVEL, player.Level(), player.Level()}};
    for (const Case& c : cases) {
        SCOPED_TRACE(int(c.type));
        const UpgradeRequirementsData requirement{c.type, c.with, 5};
        EXPECT_EQ(requirement.GetCurrentValue(rider.get()), c.with);
        EXPECT_EQ(requirement.GetCurrentValue(), c.without);
        EXPECT_TRUE(requirement.IsRequirementMet(rider.get()));
        const UpgradeRequirementsListData more{{requirement, {c.type, c.with + 1, 5}}};
        EXPECT_EQ(more.FirstMissing(rider.get()), &more.RequirementsList.back());
    }
    EXPECT_TRUE(UpgradeRequirementsListData().AreAllRequirementsMet());
}

TEST(Requirements, LeadToThePageWhereTheyAreMet) {
    TeamGame game;
    using enum RequirementType;
    for (const auto& [missing, page] :
         {std::pair{ACTIONS_LEVEL, TeamPage::ACTIONS}, std::pair{BIKE_LEVEL, TeamPage::BIKE},
          std::pair{TRAINING_LEVEL, TeamPage::TRAINING}}) {
        HandleRequirementRowTap({missing, 5, 5});
        game.Step(1);
        EXPECT_EQ(*CURRENT_PAGE, page);
        KWYScreenManager::Instance()->ToMainHub();
        game.Step(1);
    }
}

TEST(BikeParts, TellWhichIsMissingAndWhenAllIsDone) {
    TeamGame game;
    const BikeManager& bikes = BikeManager::Instance();
    const BikeDataPtr bike = bikes.BikesDataList().front();
    EXPECT_FALSE(bike->AreAllUpgradesDone());
    const auto missing = bikes.CantAffordAnyNextUpgradeBecauseOfBikeParts(bike);
    ASSERT_TRUE(missing);
    game.Give({{*missing, 100}});
    EXPECT_FALSE(bikes.CantAffordAnyNextUpgradeBecauseOfBikeParts(bike));

    const float best = bike->GetBikeParamMax(SkillSetType::SPRINT);
    EXPECT_LT(bike->GetSkillTypeBenefit(SkillSetType::SPRINT), best);
    for (int part = 0; part < BIKE_PARTS; ++part)
        bike->UpgradeData.Levels[std::size_t(part)] =
            GetMaxUpgradeForPart(BikePartType(part), bike->StaticData->Rarity);
    EXPECT_TRUE(bike->AreAllUpgradesDone());
    EXPECT_FLOAT_EQ(bike->GetSkillTypeBenefit(SkillSetType::SPRINT), best);
    EXPECT_FALSE(bikes.CantAffordAnyNextUpgradeBecauseOfBikeParts(bike)) << "nothing is left";
}

} // namespace
} // namespace Kwy
