#include "content/ShippedGame.h"
#include "race/setup/SetupParts.h"
#include "team/ActionsLevelingManager.h"

#include <gtest/gtest.h>

namespace Kwy {

// All that a card promises for its price must have an effect in the race.
TEST(PlayerRaceEffects, HaveAllThatTheCardsPromise) {
    ShippedGame game("2026-06-15 12:00:00Z");
    game.Load();
    ActionsLevelingManager& cards = ActionsLevelingManager::Instance();
    cards.LoadActionsLevelingStaticData();
    ASSERT_FALSE(cards.ActionLevelingDataList.empty());
    for (ActionLevelingData& card : cards.ActionLevelingDataList) {
        std::vector<ActionLevelStaticData>& levels = card.StaticData.LevelsList;
        const std::vector<ActionLevelStaticData> whole = levels;
        const std::vector<std::string>& names = whole.front().EffectParamsLocIdList;
        for (std::size_t effect = 0; effect < names.size(); ++effect) {
            if (names[effect].size() < 2)
                continue; // is not shown
            SCOPED_TRACE(std::to_string(int(card.StaticData.ActionType)) + ", " + names[effect]);
            for (std::size_t i = 0; i < levels.size(); ++i) { // all that it gives is this one
                levels[i].EffectParamsValuesList.assign(names.size(), 0);
                levels[i].EffectParamsValuesList[effect] = whole[i].EffectParamsValuesList[effect];
            }
            card.Level = 1;
            const PlayerRaceEffects atFirst = CurrentPlayerEffects();
            card.Level = int(levels.size());
            EXPECT_FALSE(CurrentPlayerEffects() == atFirst);
        }
        levels = whole;
    }
}

} // namespace Kwy
