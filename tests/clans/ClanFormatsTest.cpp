#include "HeadlessGame.h"
#include "base/Clock.h"
#include "base/Random.h"
#include "base/RandomStrings.h"
#include "clans/ClanWidgets.h"
#include "data/LocalizationManager.h"

namespace Kwy {
namespace {

TEST(ClanFormats, TellTheTimeLeftInItsLargestUnit) {
    HeadlessGame game;
    Localization::LocalizationManager::Instance().LoadLocalLanguages();
    const struct {
        double minutes;
        const char* text;
    } cases[] = {
        {59.5, "59 min"}, {90, "1 h"}, {23 * 60 + 59.5, "23 h"}, {36 * 60, "1 d"}, {-5, "-5 min"}};
    for (const auto& one : cases)
        EXPECT_EQ(FormatUtils::GetRemainingTime(DeviceClock::LocalNow() +
                                                TimeSpan::FromSeconds(one.minutes * 60)),
                  one.text);
}

bool IsVowel(char letter) {
    return RandomStrings::VOCALS.find(letter) != std::string_view::npos;
}

TEST(ClanFormats, TagsCanBePronounced) {
    Random random(7);
    for (int i = 0; i < 200; ++i) {
        const std::string tag = RandomStrings::RandomText(random, 12, false);
        EXPECT_GE(tag.size(), 12u);
        EXPECT_LE(tag.size(), 20u);
        for (std::size_t at = 1; at < tag.size(); ++at)
            EXPECT_FALSE(IsVowel(tag[at - 1]) && IsVowel(tag[at])) << tag;
    }
}

} // namespace
} // namespace Kwy
