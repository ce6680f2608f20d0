#include "base/Formats.h"
#include "localbackend/TestBackend.h"

#include <gtest/gtest.h>

namespace Kwy::LocalBackend {

namespace {

struct File {
    Value resource;
    std::string bytes;
};

// Asks for a file as the game does: the record first, then the bytes under its path.
File Fetch(TestBackend& backend, const std::string& label) {
    const Value resource = backend.Ask("GET /resources/{a}/" + label + "?version=168")[0];
    const std::string path = resource["path"].Text(), host = "http://127.0.0.1:80";
    EXPECT_TRUE(path.starts_with(host)) << path;
    return {resource, backend.Send("GET " + path.substr(host.size())).body};
}

} // namespace

TEST(LocalResources, DescribeTheirFilesAndChangeOnlyWithThem) {
    TestBackend backend;
    for (const char* label : {"table", "GAME_INITIALIZATION", "kwy2016_static_weekly_events",
                              "kwy2016_start_files", "FilesVersionNumber"}) {
        SCOPED_TRACE(label);
        const File file = Fetch(backend, label);
        EXPECT_EQ(file.resource["properties"]["file_size"], Value(file.bytes.size()));
        EXPECT_EQ(file.resource["properties"]["_checksum"], Value(Md5(file.bytes)));
        backend.Restart();
        EXPECT_EQ(WriteJson(Fetch(backend, label).resource), WriteJson(file.resource));
    }
    const ZipReader pack(Fetch(backend, "GAME_INITIALIZATION").bytes);
    EXPECT_EQ(ParseJson(pack.Read("currencies.json"))[1]["resource_type"], Value("Currency"));
    EXPECT_EQ(backend.Send("GET /files/../files.json").status, 404);
    EXPECT_EQ(backend.Send("GET /files/backend/profiles.json").status, 404);
}

TEST(LocalResources, TablesHoldEventsAroundToday) {
    TestBackend backend;
    const auto rows = [&] { return Fetch(backend, "kwy2016_static_weekly_events").bytes; };
    const std::string marker = Fetch(backend, "FilesVersionNumber").bytes;
    EXPECT_EQ(
        rows(),
        R"([{"id":"3","begin":"02/23/2026 00:00:00","end":"03/02/2026 00:00:00","name":"hilly"},)"
        R"({"id":"4","begin":"03/02/2026 00:00:00","end":"03/09/2026 00:00:00","name":"flat",)"
        R"("logo":"http://127.0.0.1:80/a.png"},)"
        R"({"id":"5","begin":"03/09/2026 00:00:00","end":"03/16/2026 00:00:00","name":"hilly"}])");
    backend.now = backend.now + TimeSpan::FromDays(7);
    EXPECT_TRUE(rows().starts_with(R"([{"id":"4","begin":"03/02/2026)"));
    EXPECT_NE(Fetch(backend, "FilesVersionNumber").bytes, marker);
    EXPECT_EQ(Fetch(backend, "kwy2016_static_weekly_events").resource["update_time"],
              Value("2026-03-09T00:00:00.0000000+00:00"));
}

} // namespace Kwy::LocalBackend
