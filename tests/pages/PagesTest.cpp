#include "pages/Pages.h"

#include "base/Find.h"

#include <gtest/gtest.h>

namespace Kwy {

template <typename T>
static const T& Named(const std::vector<T>& all, std::string_view name) {
    return *FindBy(all, &T::name, name);
}

// If he does not see what he has, he pays for it again. `./bench pages` looks at all pages.
TEST(Pages, SayWhatHasHappenedSinceTheLastLook) {
    struct Pair {
        const char *page, *happening;
    };
    const Pair pairs[] = {
        {"rider's bike", "new parts"}, {"team", "trained riders"}, {"team for sale", "levels"}};
    DeedGame game;
    ComeFar(game);
    for (const auto& [page, happening] : pairs)
        EXPECT_EQ(SaysWrongly(game, Named(AllPages(), page), Named(AllHappenings(), happening)), "")
            << page << " after " << happening;
}

} // namespace Kwy
