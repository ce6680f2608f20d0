#include "camp/UpgradePopup.h"
#include "clans/ClanMembership.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "menu/ScreenEntry.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "team/TeamGame.h"
#include "ui/GenericPopups.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>

// A player who cannot found or join a clan reads why, and keeps what he has typed.
namespace Kwy {
namespace {

class JoiningAClan : public testing::Test {
protected:
    JoiningAClan() { PlayerState().SetXP(5000); }

    void Open(ClanView view) {
        ClanSystem::LoadView(view);
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::ClanScreen);
        game.Step(2);
    }

    void ExpectMessage(const char* localizationId) {
        game.Step(0.5);
        const auto message = KWYScreenManager::Instance()->DisappearingMessageModal();
        ASSERT_TRUE(message->IsActive());
        EXPECT_EQ(message->object->ById("Message")->Get<Text>()->text, Localized(localizationId));
        game.Step(4);
    }

    TeamGame game;
};

// Answers with one clan, which has so many members and asks for so many fans.
class OneClan : public IClanInfoGetter {
public:
    OneClan(int members, int fans) : members(members), fans(fans) {}
    void GetClanInfo(const std::string& id, Callback<void(ClanInfoPtr)> received) override {
        received(std::make_shared<ClanInfo>(
            ClanInfo{{"Full House", 0, "", fans, "fr"}, id, ClanMembers(std::size_t(members))}));
    }

private:
    const int members, fans;
};

} // namespace

TEST_F(JoiningAClan, NeedsANameADescriptionAndCoinsForANewOne) {
    struct Case {
        const char *name, *description;
        const char* message;
    };
    const Case cases[] = {
        {" ", "For all", "ID_CLANS_CREATION_NO_NAME_WARNING"},
        {"Gravel", "", "ID_CLANS_CREATION_NO_DESCRIPTION_WARNING"},
        {"Gravel", "For all", "ID_CLANS_CREATION_FAIL_NOT_ENOUGH_CURRENCY"},
    };
    ASSERT_LT(PlayerInventory::Instance().SoftCurrencyAmount(), ClanConstants::CLAN_CREATION_PRICE);
    Open(ClanView::Create);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.message);
        game.Find<InputField>("clanNameInput").text = c.name;
        game.Find<InputField>("clanDescriptionInput").text = c.description;
        game.Tap("clanCreationButton");
        ExpectMessage(c.message);
        EXPECT_EQ(game.Find<InputField>("clanNameInput").text, c.name);
        EXPECT_EQ(game.Find<InputField>("clanDescriptionInput").text, c.description);
    }
}

// While he pays for it, the game may look it up and learn that he belongs to it. It may also end.
TEST(FoundingAClan, WelcomesHimHoweverLateHisPaymentIs) {
    for (const bool ends : {false, true}) {
        SCOPED_TRACE(ends);
        TeamGame founder;
        PlayerState().SetXP(5000);
        founder.Give({{Globals::SOFT_KEY, ClanConstants::CLAN_CREATION_PRICE}});
        ClanSystem::LoadView(ClanView::Create);
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::ClanScreen);
        founder.Step(2);
        founder.Find<InputField>("clanNameInput").text = "Gravel";
        founder.Find<InputField>("clanDescriptionInput").text = "For all";
        founder.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/inventory/modify", 5});
        founder.Tap("clanCreationButton");
        founder.Step(2);
        ClanMembership::LookUp();
        founder.Step(2);
        const DateTime joined = PlayerProfile::Instance().GetClanJoinDate();
        if (ends)
            founder.KillAndStart();
        founder.Step(8);
        ClanSystem::LoadView(ClanView::Chat);
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::ClanScreen);
        founder.Step(3);
        int welcomes = 0;
        for (const Text* text : founder.TheApp().FindAll<Text>())
            welcomes +=
                text->IsActive() && text->text == Localized("ID_CLANS_CHAT_WELCOME_MESSAGE");
        EXPECT_EQ(welcomes, 1);
        EXPECT_EQ(PlayerProfile::Instance().GetClanJoinDate(), joined);
    }
}

TEST_F(JoiningAClan, NeedsTheClubhouse) {
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    game.Step(2);
    menu->topUI->ClubButtonTapped();
    game.Step(2);
    EXPECT_TRUE(menu->IsCurrent(KWYScreenManager::MainScreen));
    EXPECT_TRUE(game.TheApp().Find<CampBuilder::UpgradePopupMaster>()); // builds the clubhouse
    CampBuilder::CloseUpgradePopup();
    PlayerProfile::Instance().SetProperty("Lock_club_lounge", 1);
    menu->topUI->ClubButtonTapped();
    game.Step(2);
    EXPECT_TRUE(menu->IsCurrent(KWYScreenManager::ClanScreen));
}

TEST_F(JoiningAClan, IsHiddenIfTheBackendHasNoClans) {
    const auto hasTile = [this] {
        return std::ranges::any_of(game.TheApp().FindAll<ScreenEntry>(), [](ScreenEntry* entry) {
            return entry->screen == KWYScreenManager::ClanScreen && entry->object->IsActive();
        });
    };
    EXPECT_TRUE(hasTile());
    GameDataManager::Instance().ClubsEnabled = false; // as after a late answer of the backend
    game.Step(3);
    EXPECT_FALSE(hasTile());
    PlayerProfile::Instance().SetPlayerIsInClan(true);
    EXPECT_FALSE(KWYScreenManager::Instance()->HasScreen(KWYScreenManager::ClanScreen));
    EXPECT_FALSE(ClanMembership::IsMember());
    Open(ClanView::List);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::MainScreen));
}

TEST_F(JoiningAClan, TellsWhyItIsRefused) {
    struct Case {
        int members, fans;
        const char* message;
    };
    const Case cases[] = {
        {20, 0, "ID_CLANS_DETAIL_JOIN_FAIL_MAX_MEMBERS_ALLOWED"},
        {3, 100'000, "ID_CLANS_DETAIL_JOIN_FAIL_NOT_ENOUGH_TROPHIES"},
    };
    Open(ClanView::List);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.message);
        ClanContext::Current().ClanInfoGetter = std::make_shared<OneClan>(c.members, c.fans);
        ClanSystem::LoadClanView(ClanView::Detail, true, c.message);
        game.Step(1);
        game.Tap("JoinButton");
        ExpectMessage(c.message);
        EXPECT_FALSE(ClanSystem::IsInClan());
    }
}

} // namespace Kwy
