#include "base/Errors.h"

#include "base/Log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <vector>

namespace Kwy {

class TableError : public FormatError {
public:
    using FormatError::FormatError;
    SHARED_ERROR(TableError)
};

ErrorPtr Caught(const auto& action) {
    try {
        action();
    } catch (...) {
        return CaughtError();
    }
    return nullptr;
}

TEST(Errors, KeepTheirClassWhenHandedOn) {
    const ErrorPtr inner = Caught([] { throw FormatError("\"x\" is no number"); });
    const ErrorPtr error = Caught([&] { throw TableError("row 3", inner); });
    EXPECT_TRUE(IsA<TableError>(error));
    EXPECT_TRUE(IsA<FormatError>(error)); // and that of its base
    EXPECT_FALSE(IsA<OverflowError>(error));
    EXPECT_EQ(error->FullText(), "row 3: \"x\" is no number");
    EXPECT_FALSE(IsA<Error>(nullptr));
    EXPECT_EQ(Caught([] { throw std::runtime_error("other"); })->Message(), "other");
    EXPECT_TRUE(Caught([] { throw 3; }));
}

TEST(Errors, AssertStopsDebugBuilds) {
    EXPECT_DEATH(ASSERT(1 > 2, "the sum is wrong"),
                 "ErrorsTest.cpp:.*the sum is wrong \\(1 > 2\\)");
}

TEST(Log, GoesWhereItIsTold) {
    std::vector<std::string> lines;
    Log::Place before = Log::SetPlace([&](LogLevel level, const std::string& text) {
        lines.push_back(std::to_string(int(level)) + text);
        if (lines.size() == 1)
            Log::Info("from inside"); // a place may log itself
    });
    Log::Warning("Class::Method - what happened");
    Log::SetPlace(before);
    EXPECT_THAT(lines, testing::ElementsAre("1Class::Method - what happened", "0from inside"));
}

} // namespace Kwy
