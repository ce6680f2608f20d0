#include "MarketRow.h"
#include "clans/ClanGoalHistory.h"
#include "clans/ClanMembership.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "clans/market/MarketCollection.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "team/TeamGame.h"
#include "ui/AbstractModalController.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <tuple>

// Two friends and a bad network: whatever happens to their requests, nobody loses anything or gets
// it twice.

namespace Kwy {
namespace {

using LocalBackend::FaultKind;

constexpr int START_MONEY = 30000;
constexpr const char* PACK = "I_ShopPack_Reward_Bronze";

// What happens to all requests from a certain one on; without a kind the phone dies there.
struct Trouble {
    const char* name;
    std::optional<FaultKind> kind;
};
constexpr Trouble TROUBLES[] = {{"lost", FaultKind::REQUEST_LOST},
                                {"unanswered", FaultKind::ANSWER_LOST},
                                {"late", FaultKind::LATE},
                                {"refused", FaultKind::BUSY},
                                {"the last one", std::nullopt}};

class TwoFriends : public testing::TestWithParam<std::tuple<int, int>> {
protected:
    TwoFriends()
        : trouble(TROUBLES[std::get<0>(GetParam())]), request(std::get<1>(GetParam())),
          ben(anna.Backend()) {
        for (TeamGame* game : {&anna, &ben}) {
            const RunScope scope = game->Scope();
            PlayerState().SetXP(5000);
            game->Give({{Globals::SOFT_KEY, START_MONEY}});
            // The hub first shows all popups of the day.
            game->KillAndStart();
            for (int popups = 0; popups < 10; ++popups) {
                Live(*game, 2);
                Confirm();
            }
        }
    }

    static int Coins() { return int(PlayerInventory::Instance().SoftCurrencyAmount()); }
    // Each pack has one rider, and some packs are not opened yet.
    static int Riders() {
        const PlayerInventory& inventory = PlayerInventory::Instance();
        return int(inventory.BoughtCyclistsIds().size()) + inventory.GetAmountOfItems(PACK);
    }

    void Confirm() {
        for (AbstractModalController* popup :
             KWYScreenManager::Instance()->object->Parent()->FindAll<AbstractModalController>())
            if (popup->object->IsActive())
                popup->onConfirm();
    }

    // Lets some time pass in the game, in long frames.
    static void Live(TeamGame& game, double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.25)
            game.Frame(0.25);
    }

    void Open(TeamGame& game, ClanView view) {
        Confirm();
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::ClanScreen);
        game.Step(1);
        ClanSystem::LoadView(view);
        game.Step(2);
    }

    // If there was no answer, the button may be missing.
    static void TapIfThere(TeamGame& game, std::string_view id) {
        if (const Object* button = game.TheApp().ById(id); button && button->IsActive())
            game.Tap(id);
    }

    // The player tries, meets the trouble, and tries again until it is done.
    void Do(const char* what, TeamGame& game, const std::function<void()>& deed,
            const std::function<bool()>& isDone) {
        SCOPED_TRACE(what);
        const RunScope scope = game.Scope();
        time = time + TimeSpan::FromMinutes(1);
        game.SetDate(time);
        game.BreakNetwork(request, trouble.kind.value_or(FaultKind::REQUEST_LOST));
        deed();
        Live(game, trouble.kind ? 90 : 2);
        game.MendNetwork();
        if (!trouble.kind)
            game.KillAndStart();
        Live(game, 15);
        for (int tries = 0; !isDone() && tries < 5; ++tries) {
            Player::PayOwed();
            Live(game, 15);
            if (!isDone())
                deed();
            Live(game, 5);
        }
        EXPECT_TRUE(isDone());
        time = DeviceClock::UtcNow();
    }

    const Trouble trouble;
    const int request;
    TeamGame anna, ben;
    DateTime time = DateTime::From({2026, 6, 15, 13}, DateKind::UTC);
};
INSTANTIATE_TEST_SUITE_P(Request, TwoFriends,
                         testing::Combine(testing::Range(0, int(std::size(TROUBLES))),
                                          testing::Range(0, 6, 2)));

} // namespace

TEST_P(TwoFriends, HaveInTheEndWhatTheyShould) {
    SCOPED_TRACE(std::string(trouble.name) + " from request " + std::to_string(request));
    const auto isMember = [] { return ClanSystem::IsInClan(); };
    std::string clan;
    int hers = 0, his = 0, riders = 0;
    {
        const RunScope scope = anna.Scope();
        hers = Coins();
        riders = Riders();
    }
    Do(
        "found", anna,
        [&] {
            Open(anna, ClanView::Create);
            anna.Find<InputField>("clanNameInput").text = "Two Friends";
            anna.Find<InputField>("clanDescriptionInput").text = "For two";
            anna.Tap("clanCreationButton");
        },
        [&] {
            ClanMembership::LookUp();
            Live(anna, 5);
            return isMember();
        });
    {
        const RunScope scope = anna.Scope();
        clan = *ClanSystem::myClansID;
        // If the game dies before it hears that the clan exists, the clan was free.
        EXPECT_TRUE(Coins() == hers || Coins() == hers - ClanConstants::CLAN_CREATION_PRICE)
            << hers - Coins();
        hers = Coins();
    }
    Do(
        "join", ben,
        [&] { ClanContext::Current().PlayerInfoGetter->SetCurrentPlayerClanID(clan, {}); },
        [&] {
            ClanMembership::LookUp();
            Live(ben, 5);
            return isMember();
        });

    BikePartRequest asked;
    {
        const RunScope scope = ben.Scope();
        his = Coins();
    }
    Do(
        "ask", ben,
        [&] {
            const auto ask = [this] {
                const auto tile = ben.Find("partsRoom").FindAll<Button>()[1]->object->Corners();
                ben.TapAt((tile[0] + tile[2]) / 2);
                ben.Step(0.5);
                TapIfThere(ben, "askButton");
            };
            Open(ben, ClanView::Market);
            ask();
            if (trouble.kind) { // and once more, after a minute without an answer
                Live(ben, 90);
                Confirm();
                ben.Step(1);
                ask();
            }
        },
        [] { return !OwnRequests().requests.empty(); });
    {
        const RunScope scope = ben.Scope();
        ASSERT_EQ(OwnRequests().requests.size(), 1u);
        asked = OwnRequests().requests.front();
        EXPECT_EQ(Coins(), his - asked.costInSoftCurrency);
        Live(ben, 120); // until his record has arrived
        time = DeviceClock::UtcNow();
    }

    anna.Give({{asked.bikePartName, 1}});
    const std::string hisName = NameOf(ben);
    Do(
        "give", anna,
        [&] {
            Open(anna, ClanView::Market);
            GiveTo(anna, hisName);
        },
        [] { return !OwnDonations().donations.empty(); });
    {
        const RunScope scope = anna.Scope();
        EXPECT_EQ(OwnDonations().donations.size(), 1u);
        EXPECT_EQ(PlayerInventory::Instance().GetAmountOfItems(asked.bikePartName), 0);
        EXPECT_EQ(Coins(), hers + asked.CostOfOne());
        Live(anna, 10);
    }

    const std::string id = [&] {
        const RunScope scope = ben.Scope();
        return *ClanSystem::myID;
    }();
    Do(
        "remove", anna, [&] { ClanContext::Current().PlayerInfoGetter->KickPlayer(id, {}); },
        [&] {
            ClanMembership::LookUp();
            Live(anna, 5);
            const MemberProfiles& members = ClanMembership::LastSeen().members;
            return !members.empty() && std::none_of(members.begin(), members.end(),
                                                    [&id](const auto& m) { return m.Id == id; });
        });
    // He opens the chat, or writes something without opening it.
    Do(
        "hear of it", ben,
        [&] {
            if (std::get<0>(GetParam()) % 2 == 0)
                return Open(ben, ClanView::Chat);
            ClanContext::Current().ChatService->SetNewMessage("What?", {});
        },
        [] { return !ClanMembership::IsMember(); });
    {
        const RunScope scope = ben.Scope();
        Player::PayOwed();
        Live(ben, 10);
        // He has never seen what she gave him, but he has it.
        EXPECT_EQ(PlayerInventory::Instance().GetAmountOfItems(asked.bikePartName), 1);
        EXPECT_EQ(Coins(), his - asked.CostOfOne());
    }

    // She claims the pack of a goal that was reached.
    Do(
        "claim", anna,
        [&] {
            ClanGoalHistory& goals = ClanGoalHistory::Current();
            if (goals.History.empty() || goals.History.front().RewardClaimed)
                return;
            goals.History.front().JoinedClanAfterGoalDefined = false;
            goals.AddFansToCurrentClanGoal(1'000'000);
            goals.Store(true);
            Open(anna, ClanView::Progress);
            TapIfThere(anna, "claimRoom");
        },
        [&] { return Riders() > riders; });
    const RunScope scope = anna.Scope();
    Live(anna, 20);
    EXPECT_EQ(Riders(), riders + 1);
}

} // namespace Kwy
