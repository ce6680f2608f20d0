#include "data/CyclistActions.h"

#include <gtest/gtest.h>

namespace Kwy {

TEST(CyclistActions, HasAMainActionForCardsAndAnotherForBubbles) {
    const int cards[] = {0,  0,  3,  3,  4,  3,  8,  8,  8,  8,  11, 11,
                         11, 13, 18, 13, 13, 13, 18, 18, 20, 20, 22};
    const int bubbles[] = {3,  3,  3,  3,  4,  3,  6,  8,  8,  8, 11, 11,
                           11, 13, 18, 18, 18, 18, 18, 18, 20, 3, 22};
    for (int i = 0; i < CYCLIST_ACTIONS; ++i) {
        SCOPED_TRACE(i);
        EXPECT_EQ(int(GetMainActionType(CyclistActionType(i))), cards[i]);
        EXPECT_EQ(int(GetMainActionTypeOfRider(CyclistActionType(i))), bubbles[i]);
    }
}

TEST(CyclistActions, KnowsNoActionBeyondTheLast) {
    const CyclistActionType none = CyclistActionType(CYCLIST_ACTIONS);
    EXPECT_FALSE(ActionSets::INFINITE.Has(none));
    EXPECT_FALSE(ActionSets::INFINITE.Has(CyclistActionType(-1)));
    EXPECT_EQ(GetMainActionType(none), CyclistActionType::GROUP_MATCH_PACE);
    EXPECT_EQ(GetActionNameLongerId(none, true), "");
    EXPECT_EQ(CyclistActionHelpers::GetShortDebugName(none), "ERROR");
}

TEST(CyclistActions, KeepsUpgradesUnderTheirNumbers) {
    using namespace CyclistActionHelpers;
    for (int id = 1; id <= 8; ++id)
        EXPECT_EQ(GeIdFromActionType(GetActionTypeFromId(id)), id);
    EXPECT_EQ(GetActionTypeFromId(1), CyclistActionType::OFFENSIVE_ESCAPE_FROM_PELOTON);
    for (int unknown : {-1, 0, 9})
        EXPECT_EQ(GetActionTypeFromId(unknown), CyclistActionType::GROUP_MATCH_PACE);
}

} // namespace Kwy
