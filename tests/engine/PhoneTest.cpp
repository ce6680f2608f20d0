#include "HeadlessGame.h"
#include "base/Formats.h"
#include "engine/Widgets.h"
#include "engine/phone/LocalDevice.h"
#include "engine/phone/LocalFolders.h"
#include "engine/phone/LocalServices.h"
#include "engine/phone/LocalStores.h"
#include "engine/phone/PhoneSheet.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sys/wait.h>
#include <unistd.h>

namespace Kwy {
namespace {

// Each test has a machine of its own: everything that the game keeps is in a new folder.
class PhoneTest : public testing::Test {
protected:
    PhoneTest() {
        folder = std::filesystem::temp_directory_path() / ("kwy-phone-" + std::to_string(getpid()));
        std::filesystem::remove_all(folder);
        setenv("XDG_DATA_HOME", (folder / "data").c_str(), 1);
        setenv("XDG_CACHE_HOME", (folder / "cache").c_str(), 1);
    }
    ~PhoneTest() override {
        unsetenv("XDG_DATA_HOME");
        unsetenv("XDG_CACHE_HOME");
        std::filesystem::remove_all(folder);
    }

    Phone Start() {
        Phone phone;
        AddLocalStores(phone);
        return phone;
    }
    std::filesystem::path folder;
    HeadlessGame game;
};

TEST_F(PhoneTest, LetsOneGamePlayAtATime) {
    const auto startAnother = [] {
        const pid_t process = fork();
        if (process == 0)
            try {
                KeepDataFolderForThisGame();
                _exit(0); // as if killed
            } catch (const Error&) {
                _exit(2);
            }
        int status = 0;
        waitpid(process, &status, 0);
        return WEXITSTATUS(status);
    };
    EXPECT_EQ(startAnother(), 0);
    EXPECT_EQ(startAnother(), 0);
    KeepDataFolderForThisGame();
    EXPECT_EQ(startAnother(), 2);
}

TEST_F(PhoneTest, RemembersFromStartToStart) {
    {
        Phone phone = Start();
        phone.preferences->SetNumber("volume", 3);
        phone.preferences->SetText("name", "Solvane");
        phone.credentials->Write("password", "s3cret");
        phone.saves->Write("profile/12:../career", "{}\n{}");
        EXPECT_TRUE(phone.cache->Write("table.json", "[]"));
    }
    Phone phone = Start();
    EXPECT_EQ(phone.preferences->Number("volume"), 3);
    EXPECT_EQ(phone.preferences->Text("name"), "Solvane");
    EXPECT_EQ(phone.preferences->Number("name", 7), 7);
    EXPECT_EQ(phone.credentials->Read("password"), "s3cret");
    EXPECT_EQ(phone.saves->Read("profile/12:../career"), "{}\n{}");
    EXPECT_EQ(phone.cache->Read("table.json"), "[]");
    const auto rights = std::filesystem::status(DataFolder() + "/credentials.json").permissions();
    EXPECT_EQ(rights & std::filesystem::perms(0777), std::filesystem::perms(0600));
}

// Each write waits twice for the disk, and the start of the game saves half a dozen times.
TEST_F(PhoneTest, WritesOnlyWhatHasChanged) {
    Phone phone = Start();
    const auto write = [&phone](const char* password) {
        phone.preferences->SetNumber("volume", 3);
        phone.preferences->Save();
        EXPECT_TRUE(phone.credentials->Write("password", password));
    };
    const std::string preferences = DataFolder() + "/preferences.json",
                      credentials = DataFolder() + "/credentials.json";
    write("s3cret");
    std::filesystem::remove(preferences);
    std::filesystem::remove(credentials);
    write("s3cret");
    EXPECT_FALSE(std::filesystem::exists(preferences));
    EXPECT_FALSE(std::filesystem::exists(credentials));
    write("another");
    EXPECT_TRUE(std::filesystem::exists(credentials));
}

TEST_F(PhoneTest, KeepsAllWhenTheGameGoesToTheBackground) {
    const auto phone = std::make_shared<Phone>(game.Phone());
    AddLocalStores(*phone);
    App app({.phone = phone});
    phone->preferences->SetNumber("volume", 3);
    phone->saves->Write("career", "{}");
    app.Pause(true);
    EXPECT_NE(ReadFile(DataFolder() + "/preferences.json").find("volume"), std::string::npos);
    EXPECT_EQ(phone->saves->FateOf(phone->saves->Frame() - 1), SaveStore::Fate::KEPT);
}

TEST_F(PhoneTest, KeepsCredentialsThroughOneDamagedFile) {
    Start().credentials->Write("password", "s3cret");
    for (const char* name : {"/credentials.json", "/credentials-2.json"}) {
        const std::string path = DataFolder() + name, whole = ReadFile(path);
        std::vector<std::string> damages{whole.substr(0, 20), ""};
        for (std::size_t place = 0; place < whole.size(); ++place)
            (damages.emplace_back(whole))[place] ^= 4;
        const auto log = Log::SetPlace([](LogLevel, const std::string&) {});
        for (const std::string& damaged : damages) {
            WriteFile(path, damaged);
            ASSERT_EQ(Start().credentials->Read("password"), "s3cret") << path << ": " << damaged;
        }
        Log::SetPlace(log);
        std::filesystem::remove(path);
        EXPECT_EQ(Start().credentials->Read("password"), "s3cret"); // and both are there again
    }
}

TEST_F(PhoneTest, TidiesUpAfterAKilledGame) {
    const std::string left = DataFolder() + "/preferences.json.17-0.new";
    WriteFile(left, "{");
    WriteFile(left + "est.new", "{"); // another process writes it
    std::filesystem::last_write_time(left, std::filesystem::last_write_time(left) -
                                               std::chrono::hours(1));
    Start();
    EXPECT_FALSE(std::filesystem::exists(left));
    EXPECT_TRUE(std::filesystem::exists(left + "est.new"));
}

TEST_F(PhoneTest, RefusesNamesThatLeaveTheCache) {
    Phone phone = Start();
    for (const char* name : {"../x", "..", ".", "", "a/b", "a\nb"}) {
        game.Expect("refused the name");
        EXPECT_FALSE(phone.cache->Write(name, "x")) << name;
        game.Expect("refused the name");
        EXPECT_FALSE(phone.cache->Has(name)) << name;
    }
    EXPECT_TRUE(phone.cache->Names().empty());
}

TEST_F(PhoneTest, BeginsAnewAfterABrokenFileAndKeepsIt) {
    std::ofstream(DataFolder() + "/preferences.json") << "{\"volume\": ";
    game.Expect("is broken and begins anew");
    EXPECT_EQ(Start().preferences->Number("volume", 5), 5);
    EXPECT_TRUE(std::filesystem::exists(DataFolder() + "/preferences.json.broken"));
}

TEST_F(PhoneTest, AsksWithASheetAboveEverything) {
    game.Build(R"(<Button id="below" at="stretch"/>)");
    int answer = -1;
    PhoneSheet::Ask("Buy?", "Really?", {"Yes", "No"},
                    game.TheApp().Runner().Bind([&answer](int button) { answer = button; }));
    game.Frame();
    const std::vector<Button*> buttons = game.TheApp().FindAll<Button>();
    ASSERT_EQ(buttons.size(), 3u);
    const auto corners = buttons[2]->object->Corners();
    game.TapAt((corners[0] + corners[2]) / 2);
    EXPECT_EQ(answer, -1); // never inside the tap
    game.Frame();
    EXPECT_EQ(answer, 1);
    EXPECT_EQ(game.TheApp().FindAll<Button>().size(), 1u);
}

TEST(Device, ReadsLanguageAndRegionOfLocales) {
    const struct {
        const char *locale, *language, *region;
    } cases[] = {{"de_DE.UTF-8", "German", "DE"},
                 {"nb_NO", "Norwegian", "NO"},
                 {"C.UTF-8", "English", ""},
                 {"pt_BR@latin", "Portuguese", "BR"},
                 {"", "English", ""},
                 {"xx_YY", "English", "YY"}};
    for (const auto& c : cases) {
        EXPECT_EQ(LanguageOfLocale(c.locale), c.language) << c.locale;
        EXPECT_EQ(RegionOfLocale(c.locale), c.region) << c.locale;
    }
}

} // namespace
} // namespace Kwy
