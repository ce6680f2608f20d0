#include "app/startup/DaysAhead.h"

#include "OwnFolder.h"
#include "base/Formats.h"
#include "engine/phone/LocalFolders.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace Kwy {

// His own game stays as it is; the copy goes on from one `--days` to the next.
TEST(DaysAhead, BeginWithACopyOfHisGame) {
    const OwnFolder folder;
    const auto today = [] {
        for (const char* variable : {"XDG_DATA_HOME", "XDG_CACHE_HOME"})
            setenv(variable, std::filesystem::current_path().c_str(), true);
        return DataFolder() + "/team";
    };
    const auto ahead = [&] {
        today();
        DaysAhead::UseOwnProgress();
        return DataFolder() + "/team";
    };
    WriteFile(today(), "six riders");
    EXPECT_EQ(ReadFile(ahead()), "six riders");
    WriteFile(ahead(), "seven riders");
    EXPECT_EQ(ReadFile(ahead()), "seven riders");
    EXPECT_EQ(ReadFile(today()), "six riders");
    for (const char* variable : {"XDG_DATA_HOME", "XDG_CACHE_HOME"})
        unsetenv(variable);
}

} // namespace Kwy
