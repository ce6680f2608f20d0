#include "app/gallery/ClanDoubles.h"

#include "base/Clock.h"
#include "base/Log.h"
#include "base/Random.h"
#include "base/RandomStrings.h"
#include "base/Texts.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "engine/App.h"
#include "engine/Painter.h"

#include <algorithm>
#include <functional>
#include <map>

namespace Kwy {

namespace {

constexpr int CLANS = 1000, MESSAGES = 500, MATES = 20;

// Answers after the time that a backend would take.
void Later(std::function<void()> answer) {
    Component& runner = App::Current().Runner();
    runner.AfterReal(1, runner.Bind(std::move(answer)));
}

std::string RandomText(Random& random, std::size_t least) {
    return Trim(RandomStrings::RandomText(random, least, true));
}

std::string RandomName(Random& random) {
    return UpperCase(Trim(RandomStrings::RandomName(random)));
}

// Invented clans: each is created when it is first asked for, and then kept.
class ClanInfoGetterMock : public IClanInfoGetter {
public:
    void GetClanInfo(const std::string& clanId, Callback<void(ClanInfoPtr)> received) override {
        ClanInfoPtr& clan = clans[clanId];
        if (!clan)
            clan = Make(clanId);
        Later([clan, received] { received(clan); });
    }

private:
    ClanInfoPtr Make(const std::string& clanId) {
        ClanInfo clan{{RandomName(random), random.Between(0, 4), RandomText(random, 80),
                       random.Between(0, 99), "pl"},
                      clanId};
        clan.NextChestInfo = ClanNextChestInfo{
            DeviceClock::LocalNow() + TimeSpan::FromMinutes(60 * random.Between(1, 199)),
            random.Between(0, 999)};
        clan.Members.emplace();
        while (int(clan.Members->size()) < random.Between(1, 49))
            clan.Members->push_back({RandomText(random, 10), RandomName(random),
                                     int(clan.Members->size()), random.Between(0, 499), clanId});
        std::ranges::stable_sort(*clan.Members, std::greater(), &ClanMemberInfo::TrophyCount);
        return std::make_shared<ClanInfo>(std::move(clan));
    }

    Random random{3};
    std::map<std::string, ClanInfoPtr> clans;
};

// A player who can join and leave any clan, and found his own.
class PlayerInfoSetterMock : public ICurrentPlayerInfoGetterAndSetter {
public:
    int GetCurrentPlayerTrophyCount() const override { return 100; }
    int GetCurrentPlayerCurrency() const override { return ClanConstants::CLAN_CREATION_PRICE; }
    void SetCurrentPlayerClanID(const std::string& clanId, Callback<void(bool)> done) override {
        *ClanSystem::myClansID = clanId;
        Later([done] { done(true); });
    }
    void CurrentPlayerLeavesClan(Callback<void(bool)> done) override {
        ClanSystem::myClansID->clear();
        Later([done] { done(true); });
    }
    void KickPlayer(const std::string&, Callback<void(bool)> done) override {
        Later([done] { done(true); });
    }
};

// Two clans exist already; another one with the same name and badge is refused.
class ClanCreateServiceMock : public IClanCreateService {
public:
    void TryToCreateAClan(const ClanBasicInfo& clan, Callback<void(std::string)> done) override {
        const bool isThere = std::ranges::any_of(clans, [&clan](const ClanBasicInfo& other) {
            return other.ClanName == clan.ClanName && other.LogoID == clan.LogoID;
        });
        Component& runner = App::Current().Runner();
        runner.AfterReal(5, runner.Bind([isThere, done, id = RandomText(random, 10)] {
            if (isThere)
                Log::Info("Then clan couldn't be created because another clan with the same name "
                          "already exists!!");
            done(isThere ? "" : id);
        }));
    }

private:
    Random random{4};
    const ClanBasicInfo clans[2] = {{"Larkvane", 1, "Best Clan", 0, "pl"},
                                    {"Duplicated", 2, "Test of Clan", 0, "pl"}};
};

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
    // A chat with up to two hours between two messages, created backwards in time. One of ten
    // messages has no sender.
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
        std::ranges::reverse(messages);
    }

    void SetNewMessage(const std::string& text, Callback<void(bool)> done,
                       bool forIAPMade) override {
        messages.push_back({"0", "You", text, DeviceClock::UtcNow(), true, forIAPMade});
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
    context.ClanInfoGetter = std::make_shared<ClanInfoGetterMock>();
    context.PlayerInfoGetter = std::make_shared<PlayerInfoSetterMock>();
    context.CreateService = std::make_shared<ClanCreateServiceMock>();
    context.ListService = std::make_shared<ClanListServiceProviderMock>();
    context.LogoGetter = std::make_shared<LogoMock>();
    context.ChatService = std::make_shared<ClanChatServiceProviderMock>();
}

} // namespace Kwy
