#include "engine/Phone.h"
#include "tutorial/TutorialController.h"

#include <fmt/format.h>

// Reports where players stop, by the names of steps in the first lessons.
namespace Kwy {

namespace {

struct NamedStep {
    bool outgame;
    int part, step;
    const char* name;
};

constexpr NamedStep STEPS[] = {
    {true, 1, -1, "result_screen_r1"},
    {true, 1, 0, "result_continue_r1"},
    {true, 1, 2, "congrats_screen_tap1"},
    {true, 1, 3, "congrats_screen_tap2"},
    {true, 1, 4, "stage_screen_continue"},
    {true, 2, -1, "result_screen_r2"},
    {true, 2, 0, "result_continue_r2"},
    {true, 2, 3, "open_race"},
    {true, 2, 4, "my_career"},
    {true, 2, 5, "desert_tour"},
    {true, 2, 6, "stage_screen2_continue"},
    {true, 2, 7, "goto_recommended_popup"},
    {true, 2, 8, "recommended_popup_text1"},
    {true, 2, 9, "recommended_popup_text2"},
    {true, 2, 10, "recommended_popup_text3"},
    {true, 2, 18, "lets_ride"},
    {true, 3, -1, "result_screen_r3"},
    {true, 3, 0, "result_continue_r3"},
    {true, 3, 2, "camp_stadium_tap"},
    {true, 3, 3, "camp_training_tap"},
    {true, 3, 4, "upgrade_text1"},
    {true, 3, 5, "upgrade_text2"},
    {true, 3, 6, "rider_tap_to_train"},
    {true, 3, 7, "general_training_tap"},
    {true, 3, 8, "general_training_launch"},
    {true, 3, 9, "general_training_speed"},
    {true, 3, 10, "general_training_back"},
    {true, 3, 11, "unlock_hangar_text1"},
    {true, 3, 12, "camp_hangar_tap"},
    {true, 3, 13, "camp_upgradebike_tap"},
    {true, 3, 14, "upgradebike_text1"},
    {true, 3, 15, "bike_tap_to_train"},
    {true, 3, 16, "bikeparts_select"},
    {true, 3, 17, "upgradebike_launch"},
    {true, 3, 18, "upgradebike_speed"},
    {true, 3, 19, "upgradebike_text2"},
    {true, 3, 20, "upgradebike_back"},
    {true, 3, 21, "camp_strategy_tap"},
    {true, 3, 22, "camp_strategylvlup_tap"},
    {true, 3, 23, "camp_strategylvlup_launch"},
    {true, 3, 24, "camp_strategylvlup_tap2"},
    {true, 3, 25, "camp_strategylvlup_claim"},
    {true, 3, 26, "camp_actions_tap"},
    {true, 3, 27, "sprint_select"},
    {true, 3, 28, "sprint_pay"},
    {true, 3, 29, "sprint_speed"},
    {true, 3, 30, "sprint_collect"},
    {true, 3, 31, "camp_daily"},
    {true, 3, 32, "daily_go"},
    {true, 3, 33, "boost_text1"},
    {true, 3, 34, "boost_text2"},
    {true, 3, 35, "boost_free_tap"},
    {true, 3, 36, "camp_team_tap"},
    {true, 3, 37, "boost_slot_tap"},
    {true, 3, 38, "boost_drag"},
    {true, 3, 39, "boost_text3"},
    {true, 3, 40, "next_race5"},
    {true, 3, 41, "same_tour_tap"},
    {true, 4, 2, "check_daily_tap"},
    {true, 4, 3, "claim_daily_tap"},
    {true, 4, 4, "Bike_part_close"},
    {false, 1, 5, "escape_display_r1"},
    {false, 1, 6, "escape_tap_r1"},
    {false, 1, 9, "sprint_tap_r1"},
    {false, 2, 3, "mountain_text1"},
    {false, 2, 4, "mountain_text2"},
    {false, 2, 5, "mountain_text3"},
    {false, 2, 8, "catch_escape_tap_r2"},
    {false, 2, 11, "escape_tap_r2"},
    {false, 2, 14, "await_tap_r2"},
    {false, 2, 16, "sprint_tap_r2"},
    {false, 3, 2, "sprint_text1"},
    {false, 3, 3, "sprint_text2"},
    {false, 3, 4, "sprint_text3"},
    {false, 3, 5, "sprint_drag"},
    {false, 3, 7, "sprint_text4"},
    {false, 3, 8, "await_tap_r3"},
    {false, 3, 11, "escape_tap_r3"},
    {false, 3, 14, "supplies_tap_r3"},
    {false, 3, 16, "supply_text1"},
    {false, 3, 17, "camera_focus"},
    {false, 3, 18, "focus_text1"},
    {false, 3, 19, "camera_reset"},
    {false, 3, 23, "autoplay_on"},
    {false, 3, 24, "fast_forward_tap"},
};

} // namespace

void TutorialController::SendTutorialAnalytics(bool outgameTutorial, int part, int step) {
    for (const NamedStep& known : STEPS)
        if (known.outgame == outgameTutorial && known.part == part && known.step == step)
            Phone::Current().analytics->Design(
                fmt::format("FTUE:{}T{}:{}", outgameTutorial ? "O" : "I", part, known.name));
}

} // namespace Kwy
