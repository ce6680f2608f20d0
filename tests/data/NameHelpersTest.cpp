#include "data/NameHelpers.h"
#include "StartedGame.h"
#include "data/LocalizationManager.h"

namespace Kwy {

TEST(NameHelpers, WritePlacesAsEachLanguageDoes) {
    StartedGame game;
    struct Case {
        Language language;
        int place;
        const char* text;
    };
    const Case cases[] = {{Language::ENGLISH, 1, "1st"},     {Language::ENGLISH, 12, "12th"},
                          {Language::ENGLISH, 22, "22nd"},   {Language::ENGLISH, 111, "111th"},
                          {Language::ENGLISH, 121, "121st"}, {Language::GERMAN, 2, "2."},
                          {Language::FRENCH, 1, "1er"},      {Language::FRENCH, 3, "3e"}};
    for (const Case& c : cases) {
        LocalizationManager::Instance().ChangeLanguage(c.language, true);
        EXPECT_EQ(Helpers::GetRankText(c.place), c.text);
    }
}

TEST(NameHelpers, WriteTimesAndDistancesAsEachLanguageDoes) {
    StartedGame game;
    struct Case {
        Language language;
        const char *left, *ago, *now, *distance, *titled;
    };
    const Case cases[] = {
        {Language::ENGLISH, "2D 1:05:03", "5 min ago", "just now", "5.3 mi", "a: b"},
        {Language::GERMAN, "2T 1:05:03", "vor 5 Min.", "gerade eben", "8,5 km", "a: b"},
        {Language::FRENCH, "2J 1:05:03", "il y a 5 min", "à l’instant", "8,5 km", "a\u00a0: b"},
    };
    for (const Case& c : cases) {
        LocalizationManager::Instance().ChangeLanguage(c.language, true);
        EXPECT_EQ(Helpers::GetTimeLeftString(2 * 86400 + 3903), c.left);
        EXPECT_EQ(Helpers::GetTimeLeftString(86399), "23:59:59");
        EXPECT_EQ(Helpers::GetTimeAgoString(TimeSpan::FromMinutes(5.5)), c.ago);
        EXPECT_EQ(Helpers::GetTimeAgoString(TimeSpan::FromSeconds(5)), c.now);
        EXPECT_EQ(Helpers::GetDistanceText(8.5f), c.distance);
        EXPECT_EQ(Helpers::WithValue("a", "b"), c.titled);
    }
}

} // namespace Kwy
