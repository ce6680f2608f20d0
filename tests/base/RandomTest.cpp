#include "base/Random.h"

#include "base/Ids.h"
#include "base/PerRun.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>
#include <numeric>
#include <set>

namespace Kwy {

// These numbers decide races and scenery: they must be the same on every machine and for ever.
TEST(Random, GivesTheSameNumbersForTheSameSeed) {
    Random random(42);
    EXPECT_EQ(random.Bits(), 0xBDD732262FEB6E95);
    EXPECT_EQ(random.Between(1, 6), 1);
    EXPECT_FLOAT_EQ(random.Between(0.0f, 1.0f), 0.27860113f);
    EXPECT_DOUBLE_EQ(random.Share(), 0.34419071652363753);
    std::vector<int> order(8);
    std::iota(order.begin(), order.end(), 0);
    random.Shuffle(order);
    EXPECT_THAT(order, testing::ElementsAre(2, 7, 3, 5, 4, 1, 6, 0));

    Random goingOn(random.State());
    EXPECT_EQ(goingOn.Bits(), random.Bits());
}

TEST(Random, ReachesBothEndsAndNothingBeyond) {
    Random random(1);
    std::set<int> wholes;
    std::set<std::size_t> indices;
    for (int i = 0; i < 1000; ++i) {
        wholes.insert(random.Between(-1, 2));
        indices.insert(random.Index(3));
        const float real = random.Between(-2.0f, 0.5f);
        EXPECT_TRUE(real >= -2 && real <= 0.5f) << real;
    }
    EXPECT_THAT(wholes, testing::ElementsAre(-1, 0, 1, 2));
    EXPECT_THAT(indices, testing::ElementsAre(0, 1, 2));
    EXPECT_EQ(random.Between(7, 7), 7);
    constexpr int LEAST = std::numeric_limits<int>::min(), MOST = std::numeric_limits<int>::max();
    EXPECT_NE(random.Between(LEAST, MOST), random.Between(LEAST, MOST));
    EXPECT_NE(Random().Bits(), Random().Bits());
}

TEST(Ids, AreNeverTheSameTwice) {
    EXPECT_NE(NewId(), NewId());
    EXPECT_THAT(NewId(), testing::MatchesRegex("[0-9a-f]{32}"));
    const std::string ticks = IdempotencyUniqueIdGenerator::UtcNowTicks();
    EXPECT_GT(std::stoll(IdempotencyUniqueIdGenerator::UtcNowTicks()), std::stoll(ticks));

    const auto seeded = [] {
        Kwy::Run run; // tests have a Run() of their own
        const RunScope scope(run);
        SeedRun(7);
        return NewId() + NewId() + std::to_string(Random().Bits());
    };
    EXPECT_EQ(seeded(), seeded());
}

struct Counted {
    int value = 1;
    static inline std::vector<int> ended;
    ~Counted() { ended.push_back(value); }
};

TEST(PerRun, BeginsAfreshWithEachRun) {
    static PerRun<Counted> first;
    static PerRun<Counted> second(Counted{5});
    Counted::ended.clear();
    {
        Kwy::Run run;
        const RunScope scope(run);
        first->value = 2;
        {
            Kwy::Run inner;
            const RunScope innerScope(inner);
            EXPECT_EQ(first->value, 1);
            first->value = 3;
        }
        EXPECT_EQ(first->value, 2);
        second->value += 1;
        Counted::ended.erase(Counted::ended.begin() + 1, Counted::ended.end());
    }
    EXPECT_THAT(Counted::ended, testing::ElementsAre(3, 6, 2)); // the last made is destroyed first
}

} // namespace Kwy
