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
                          {Language::FRENCH, 3, "3e"}};
    for (const Case& c : cases) {
        LocalizationManager::Instance().ChangeLanguage(c.language, true);
        EXPECT_EQ(Helpers::GetRankText(c.place), c.text);
    }
}

} // namespace Kwy
