#include "base/Sorting.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <memory>

namespace Kwy {

using testing::ElementsAre;

TEST(Sorting, IsStableAndComputesEachKeyOnce) {
    std::vector<std::pair<float, char>> riders = {{3, 'a'}, {NAN, 'b'}, {1, 'c'},
                                                  {3, 'd'}, {NAN, 'e'}, {1, 'f'}};
    const auto letters = [&] {
        std::string text;
        for (const auto& [key, letter] : riders)
            text += letter;
        return text;
    };
    int keys = 0;
    const auto keyOf = [&](const std::pair<float, char>& rider) {
        ++keys;
        return rider.first;
    };
    SortBy(riders, keyOf);
    EXPECT_EQ(letters(), "becfad");
    EXPECT_EQ(keys, 6);
    SortBy(riders, keyOf, true);
    EXPECT_EQ(letters(), "adcfbe"); // the same order among equals
}

TEST(Sorting, TakesItemsThatOnlyMove) {
    std::vector<std::unique_ptr<std::string>> names;
    for (const char* name : {"b", "c", "a"})
        names.push_back(std::make_unique<std::string>(name));
    SortBy(names, [](const auto& name) { return *name; });
    EXPECT_THAT(names,
                ElementsAre(testing::Pointee(std::string("a")), testing::Pointee(std::string("b")),
                            testing::Pointee(std::string("c"))));
}

} // namespace Kwy
