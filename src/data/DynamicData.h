#pragma once

namespace Kwy {

// What a start builds for the player who has logged in, in this order. Each feature takes its own
// place, in its own source; an empty place does nothing:
//
//     DYNAMIC_DATA(LEAGUES) { LeaguesManager::Instance().Reset(); }
enum class DynamicData {
    CAREER_RECORD, // begins anew, still empty
    PLAYER_STATE,
    CYCLIST_STATISTICS,
    LEAGUES,
    CLAN_SYSTEM,
    BIKES,
    MULTIPLAYER_STATE,
    TUTORIAL_STATE,
    CLUB_PURCHASES,
    CLAN_GOALS,
    CLAN_EVENTS,
    CAREER, // the record of CAREER_RECORD is filled
    DAILY_TASKS,
    RATE_APP,
    DAILY_REWARD_AMOUNTS,
    DAILY_REWARD,
    PLAYER_BEHAVIOUR,
    PROMOTION_HISTORY,
    PURCHASE_HISTORY,
    PRE_PURCHASE_HISTORY,
    FREE_JERSEYS,
    // From here on the player counts as loaded.
    SAVES, // that were asked for on the way
    CLUB_SETTINGS,
    CAMP,
    EVENT_REWARDS,
    COUNT
};

// The second one for a place ends the program before it begins.
bool TakeDynamicDataPlace(DynamicData place, void (*load)());

#define DYNAMIC_DATA(PLACE)                                                                        \
    static void LoadDynamicDataOf##PLACE();                                                        \
    static const bool dynamicDataOf##PLACE =                                                       \
        ::Kwy::TakeDynamicDataPlace(::Kwy::DynamicData::PLACE, LoadDynamicDataOf##PLACE);          \
    static void LoadDynamicDataOf##PLACE()

} // namespace Kwy
