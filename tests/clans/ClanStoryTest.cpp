#include "MarketRow.h"
#include "clans/ClanMembership.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "clans/market/MarketCollection.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "team/TeamGame.h"
#include "ui/GenericPopups.h"

#include <gtest/gtest.h>

#include <algorithm>

// Two players on one backend meet in a clan: one founds it, the other finds it.

namespace Kwy {
namespace {

constexpr int COINS = 20000;

int Coins() {
    return int(PlayerInventory::Instance().SoftCurrencyAmount());
}

class ClanStory : public testing::Test {
protected:
    ClanStory() : ben(anna.Backend()) {
        for (TeamGame* game : {&anna, &ben}) {
            const RunScope scope = game->Scope();
            PlayerState().SetXP(5000);
        }
        anna.Give({{Globals::SOFT_KEY, COINS}});
        ben.Give({{Globals::SOFT_KEY, COINS}});
    }

    // The players take turns of a minute, and each has a clock of his own.
    void Turn(TeamGame& game) {
        time = time + TimeSpan::FromMinutes(1);
        game.SetDate(time);
    }

    // Calls an operation, plays until it answers, and returns whether it was done.
    bool Do(TeamGame& game, const std::function<void(Callback<void(bool)>)>& deed) {
        const RunScope scope = game.Scope();
        Turn(game);
        std::optional<bool> success;
        deed(game.TheApp().Runner().Bind([&success](bool done) { success = done; }));
        game.WaitUntil([&success] { return success.has_value(); });
        return *success;
    }

    std::string Found(const std::string& name) {
        const RunScope scope = anna.Scope();
        std::optional<std::string> clan;
        ClanContext::Current().CreateService->TryToCreateAClan(
            {name, 3, "For two", 0, "fr"},
            anna.TheApp().Runner().Bind([&clan](std::string id) { clan = id; }));
        anna.WaitUntil([&clan] { return clan.has_value(); });
        return *clan;
    }

    bool Join(TeamGame& game, const std::string& clan) {
        return Do(game, [&clan](Callback<void(bool)> done) {
            ClanContext::Current().PlayerInfoGetter->SetCurrentPlayerClanID(clan, std::move(done));
        });
    }

    void LookUp(TeamGame& game) {
        Do(game, [&game](Callback<void(bool)> done) {
            ClanMembership::LookUp(game.TheApp().Runner().Bind(
                [done](const ClanMembership::Clan&, bool isAnswered) { done(isAnswered); }));
        });
    }

    void Open(TeamGame& game, ClanView view) {
        const RunScope scope = game.Scope();
        Turn(game);
        ClanSystem::LoadView(view);
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::ClanScreen);
        game.Step(2);
    }

    std::vector<std::string> Chat(TeamGame& game) {
        const RunScope scope = game.Scope();
        Turn(game);
        std::optional<std::vector<std::string>> lines;
        ClanContext::Current().ChatService->GetData(
            true, game.TheApp().Runner().Bind(
                      [&lines](std::optional<IClanChatService::Messages> messages) {
                          lines.emplace();
                          for (const ClanChatMessageData& message : *messages)
                              lines->push_back(message.Message);
                      }));
        game.WaitUntil([&lines] { return lines.has_value(); });
        return *lines;
    }

    TeamGame anna, ben;
    DateTime time = DateTime::From({2026, 6, 15, 13}, DateKind::UTC);
};

TEST_F(ClanStory, OfTwoFriends) {
    const std::string clan = Found("Two Friends");
    ASSERT_FALSE(clan.empty());
    LookUp(anna); // as if the game had died before the screen had saved it
    ASSERT_TRUE(Join(ben, clan));

    // The chat is read again after a minute.
    for (const char* line : {"Hello Anna", "Are you there?"}) {
        EXPECT_TRUE(Do(ben, [line](Callback<void(bool)> done) {
            ClanContext::Current().ChatService->SetNewMessage(line, std::move(done));
        }));
        const std::vector<std::string> lines = Chat(anna);
        EXPECT_NE(std::ranges::find(lines, line), lines.end());
    }

    // Ben asks for parts, and Anna gives one.
    int before = 0;
    std::string part, price;
    ClanMembersBikePartRequests honest;
    {
        const RunScope scope = ben.Scope();
        before = Coins();
        Open(ben, ClanView::Market);
        const auto tile = ben.Find("partsRoom").FindAll<Button>()[1]->object->Corners();
        ben.TapAt((tile[0] + tile[2]) / 2); // a part that beginners don't ask for
        ben.Step(0.5);
        ben.Tap("askButton");
        ben.WaitUntil([] { return !OwnRequests().requests.empty(); });
        const BikePartRequest request = OwnRequests().requests.front();
        part = request.bikePartName;
        EXPECT_EQ(Coins(), before - request.costInSoftCurrency);
        ben.Step(5);
    }
    // Whatever his record says, nobody can offer more than a part is worth, or ask in another's
    // name.
    {
        const RunScope scope = ben.Scope();
        honest = OwnRequests();
        price = std::to_string(honest.requests.front().CostOfOne());
        ClanMembersBikePartRequests forged = honest;
        forged.requests.front().costInSoftCurrency = 2'000'000'000;
        forged.requests.front().askerID = forged.requests.front().askerName = "another";
        SaveOwnRequests(std::move(forged));
        ben.Step(5);
    }
    anna.Give({{part, 1}});
    const std::string his = NameOf(ben);
    {
        const RunScope scope = anna.Scope();
        const int hers = Coins();
        Open(anna, ClanView::Market);
        anna.WaitUntil([this, &his] { // her clan mates' records are read over several frames
            return ButtonToGive(anna, his) != nullptr;
        });
        anna.Step(1);
        EXPECT_EQ(ButtonToGive(anna, his)->Parent()->ById("price")->Get<Text>()->text, price);
        GiveTo(anna, his);
        anna.WaitUntil([] { return !OwnDonations().donations.empty(); });
        EXPECT_GT(Coins(), hers);
        anna.Step(5);
    }

    // The owner removes him, and his game has ended before he saw the gift. He gets the part all
    // the same, and his coins for the others.
    {
        const RunScope scope = ben.Scope();
        SaveOwnRequests(honest);
        ben.Step(5);
        const std::string id = *ClanSystem::myID;
        EXPECT_TRUE(Do(anna, [&id](Callback<void(bool)> done) {
            ClanContext::Current().PlayerInfoGetter->KickPlayer(id, std::move(done));
        }));
        ben.KillAndStart();
        LookUp(ben);
        ben.Step(10);
        EXPECT_FALSE(ClanSystem::IsInClan());
        EXPECT_TRUE(KWYScreenManager::Instance()->InfoModal()->IsActive()) << "he hears of it";
        EXPECT_EQ(PlayerInventory::Instance().GetAmountOfItems(part), 1);
        EXPECT_LT(Coins(), before);
        EXPECT_GT(Coins(), before - 90);
    }

    // He comes back, becomes the owner, and leaves as the last one.
    ASSERT_TRUE(Join(ben, clan));
    const auto leave = [](Callback<void(bool)> done) {
        ClanContext::Current().PlayerInfoGetter->CurrentPlayerLeavesClan(std::move(done));
    };
    EXPECT_TRUE(Do(anna, leave));
    LookUp(ben);
    {
        const RunScope scope = ben.Scope();
        EXPECT_TRUE(ClanSystem::IsInClan());
    }
    // He gets his coins back for the parts that he did not get.
    const RunScope scope = ben.Scope();
    const int coins = Coins();
    SaveOwnRequests({{{ServerTime::Now(), *ClanSystem::myID, "", part, 6, 90}}});
    EXPECT_TRUE(Do(ben, leave));
    ben.Step(5);
    EXPECT_EQ(Coins(), coins + 90);
}

} // namespace
} // namespace Kwy
