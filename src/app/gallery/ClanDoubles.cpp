#include "app/gallery/ClanDoubles.h"

#include "base/Clock.h"
#include "base/Random.h"
#include "base/Texts.h"
#include "clans/ClanServices.h"
#include "engine/App.h"
#include "engine/Painter.h"

#include <algorithm>

namespace Kwy {

namespace {

constexpr int CLANS = 1000, MESSAGES = 500, MATES = 20;
constexpr const char *VOWELS = "aeiou", *CONSONANTS = "bcdfghjklmnpqrstvwxyz";

// As long as a backend would take.
void Later(std::function<void()> answer) {
    Component& runner = App::Current().Runner();
    runner.AfterReal(1, runner.Bind(std::move(answer)));
}

// Nonsense that can be pronounced, at least this long.
std::string RandomText(Random& random, std::size_t least) {
    const auto one = [&random](std::string_view of) { return of[random.Index(of.size())]; };
    std::string text;
    while (text.size() < least) {
        if (random.Chance(0.5))
            text += one(CONSONANTS);
        for (int pairs = random.Between(1, 3); pairs > 0; --pairs) {
            text += one(VOWELS);
            text += one(CONSONANTS);
        }
        text += ' ';
    }
    return Trim(text);
}

std::string RandomName(Random& random) {
    return UpperCase(RandomText(random, std::size_t(random.Between(4, 16))));
}

class ClanListServiceProviderMock : public IClanListService {
public:
    ClanListServiceProviderMock() {
        for (int number = 0; number < CLANS; ++number)
            clans.push_back({std::to_string(number), number, RandomName(random),
                             RandomText(random, 40), random.Between(1, 19),
                             100 * random.Between(0, 50), number});
    }

    void GetData(const ClanBriefFilter& filter,
                 Callback<void(std::optional<std::vector<ClanBriefData>>)> received) override {
        std::vector<ClanBriefData> found = clans;
        for (const ClanFilter& one : filter)
            if (one.parameter == FilterParameter::Name)
                std::erase_if(found, [name = UpperCase(one.value)](const ClanBriefData& clan) {
                    return clan.ClanName.find(name) == std::string::npos;
                });
        Later([found, received] { received(found); });
    }

private:
    Random random{1};
    std::vector<ClanBriefData> clans;
};

class LogoMock : public IClanLogoGetter {
public:
    void LoadLogos(Callback<void(bool)> done) override { done(true); }
    int GetLogoCount() const override { return int(std::size(LOGOS)); }
    PicturePtr GetLogo(int number) const override {
        return Picture::Named(LOGOS[std::size_t(number) % std::size(LOGOS)]);
    }

private:
    static constexpr const char* LOGOS[] = {"icons/rarity-1-bronze", "icons/rarity-2-silver",
                                            "icons/rarity-3-gold", "icons/rarity-4-platinum",
                                            "icons/rarity-5-diamond"};
};

class ClanChatServiceProviderMock : public IClanChatService {
public:
    // Some two hours between two lines, back in time; one of ten is nobody's.
    ClanChatServiceProviderMock() {
        std::vector<std::string> mates;
        for (int mate = 0; mate < MATES; ++mate)
            mates.push_back(RandomName(random));
        DateTime when = DeviceClock::UtcNow();
        for (int number = 0; number < MESSAGES; ++number) {
            when = when - TimeSpan::FromMinutes(random.Between(0, 119));
            const bool isNobodys = random.Chance(0.1);
            const std::size_t mate = random.Index(mates.size());
            messages.push_back({std::to_string(mate), isNobodys ? "" : mates[mate],
                                RandomText(random, std::size_t(random.Between(6, 114))), when,
                                !isNobodys && mate == 0});
        }
        std::reverse(messages.begin(), messages.end());
    }

    void SetNewMessage(const std::string& text, Callback<void(bool)> done, bool) override {
        messages.push_back({"0", "You", text, DeviceClock::UtcNow(), true});
        Later([done] { done(true); });
    }
    void GetData(bool, Callback<void(std::optional<Messages>)> received) override {
        Later([newest =
                   Messages(messages.end() - ClanConstants::CLAN_MESSAGE_COUNT_PER_SERVICE_REQUEST,
                            messages.end()),
               received] { received(newest); });
    }
    void Reset() override {}

private:
    Random random{2};
    Messages messages; // the oldest first
};

} // namespace

void UseClanDoubles() {
    ClanContext& context = ClanContext::Current();
    context.ListService = std::make_shared<ClanListServiceProviderMock>();
    context.LogoGetter = std::make_shared<LogoMock>();
    context.ChatService = std::make_shared<ClanChatServiceProviderMock>();
}

} // namespace Kwy
