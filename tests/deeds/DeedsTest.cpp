#include "base/Find.h"
#include "deeds/Sweep.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace Kwy {

static const DeedRow& RowOf(std::string_view name) {
    return *FindWhere(AllDeedRows(),
                      [&](const DeedRow& row) { return std::string_view(row.name) == name; });
}

static std::string NameOf(std::string_view words) { // for a test
    std::string name(words);
    std::erase(name, '\'');
    std::ranges::replace_if(name, [](char letter) { return letter == ' ' || letter == '-'; }, '_');
    return name;
}

static void ExpectFair(DeedGame& hub, std::string_view name, const SweepOptions& options) {
    const SweepResult result = Sweep(hub, RowOf(name), options);
    EXPECT_GT(result.cuts, 0);
    EXPECT_EQ(result.unfair, 0);
}

// A few troubles around what he has paid money for, and deaths of the phone while an event pays.
// `./bench deeds` tries all troubles with all deeds.
struct Cuts {
    const char* deed;
    std::string_view trouble;
    int every = 0; // 0: only where the backend may just have changed something
};
const Cuts CUTS[] = {{"coins for money", "death", 14},
                     {"offer for money", "death", 14},
                     // If he does not see what he has paid for, he pays again.
                     {"coins for money", "long-tunnel", 7},
                     {"training", "long-tunnel", 5},
                     // Once his whole team was lost with that rider, and the first five riders
                     // rode.
                     {"sold rider who then joins the team", "tunnel", 3},
                     // If he is not told of his victory, he rides on for nothing.
                     {"race of the day", "tunnel", 8},
                     // The game restarts behind the store's sheet, or a video.
                     {"coins for money", "anew", 11},
                     {"pack of riders for money", "anew", 11},
                     {"stamina for a video", "anew", 11},
                     // The answer to an earlier look, already outdated, once won for good.
                     {"training", "look", 13},
                     {"boosters", "death"},
                     {"offer of a rider", "death"},
                     {"offer of a bike", "death"},
                     {"offer of bottles", "death"},
                     {"offer that is a present", "death"},
                     {"bike of the market", "death"},
                     {"race of a hunt", "death", 2},
                     {"race of a workshop", "death", 2},
                     {"race with a star", "death", 2},
                     {"race of a cup", "death", 2},
                     {"hunt's pack", "death", 2},
                     {"hunt's pack", "saving-death", 6},
                     {"workshop's parts", "death", 2},
                     {"star of an event", "death", 2},
                     {"cup's rewards", "death", 2}};

struct Deeds : testing::TestWithParam<Cuts> {};
INSTANTIATE_TEST_SUITE_P(Of, Deeds, testing::ValuesIn(CUTS), [](const auto& info) {
    return NameOf(info.param.deed) + "_" + NameOf(info.param.trouble);
});

TEST_P(Deeds, AreFair) {
    const auto& [name, trouble, every] = GetParam();
    DeedGame hub;
    ExpectFair(hub, name,
               {.trouble = trouble,
                .every = std::max(1, every),
                .onlyAfterChanges = every == 0,
                .sideBySide = 2});
}

// When the phone dies, a deed of team or camp is done completely or not at all. However often he
// taps, it happens once.
const char* const TEAM_DEEDS[] = {"training",
                                  "training by five levels",
                                  "training's end for cash",
                                  "training that is done",
                                  "bike's part",
                                  "bike's part for cash",
                                  "action",
                                  "action's end for cash",
                                  "slot for trainings",
                                  "sold rider",
                                  "sold bike",
                                  "changed bikes",
                                  "changed rider",
                                  "house",
                                  "house for cash",
                                  "technology that is done",
                                  "full house",
                                  "opened house",
                                  "sponsor",
                                  "sponsor who goes"};

struct TeamDeeds : testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(Of, TeamDeeds, testing::ValuesIn(TEAM_DEEDS),
                         [](const auto& info) { return NameOf(info.param); });

TEST_P(TeamDeeds, AreNeverHalfDone) {
    DeedGame hub;
    ExpectFair(hub, GetParam(), {.trouble = "death", .onlyAfterChanges = true, .sideBySide = 2});
}

TEST_P(TeamDeeds, HappenOnceForManyTaps) {
    const auto ownedAfter = [](int taps) {
        const DeedRow& deed = RowOf(GetParam());
        DeedGame game;
        deed.prepare(game);
        game.Settle();
        for (int tap = 0; tap < taps; ++tap) {
            deed.act(game);
            game.Frame();
        }
        game.Settle();
        return game.Owned();
    };
    EXPECT_EQ(ownedAfter(5), ownedAfter(1));
}

} // namespace Kwy
