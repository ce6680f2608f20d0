#include "StartedGame.h"
#include "backend/TestClient.h"
#include "backend/model/Profile.h"
#include "base/Formats.h"
#include "clans/ClanMembership.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "online/AccountFlowManager.h"
#include "player/PlayerProfile.h"
#include "ui/GenericPopups.h"

namespace Kwy {
namespace {

constexpr const char* USER = "00 17.4c.21";

// A player whose phone supports Sign in with Apple.
struct AppleGame : StartedGame {
    explicit AppleGame(std::shared_ptr<LocalBackend::Backend> with = {})
        : StartedGame(On(std::move(with))) {
        Phone().facts->appleUser = USER;
        Phone().facts->appleToken = Backend()->Sign(std::string("custom/") + USER);
    }
    static Options On(std::shared_ptr<LocalBackend::Backend> backend) {
        Options options;
        options.backend = std::move(backend);
        return options;
    }
    static std::string Account() {
        return PlayerProfile::Instance().GetProfile()->AccountId.value_or("");
    }
    void SignIn() {
        Step(1);
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::SettingsScreen);
        Step(1);
        Tap("AppleButtonLogin");
    }
    void WaitUntilLinked() {
        WaitUntil([] { return PlayerProfile::Instance().WasAppleLinked(); });
        Step(1);
        EXPECT_TRUE(Find("AppleButtonLogout").IsActive());
    }
    std::string Mail() {
        return Account::AccountFlowManager::Instance()
            .LoadLocalAccountCredentials()
            ->EmailAddress.value_or("");
    }
};

TEST(AppleSignIn, IsOfferedOnlyWhereThePhoneHasIt) {
    StartedGame game;
    game.Step(1);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SettingsScreen);
    game.Step(1);
    EXPECT_FALSE(game.Find("appleRow").IsActive());
    EXPECT_TRUE(game.Find("riders").IsActive());
}

TEST(AppleSignIn, KeepsTheTeamAndNamesItsAccount) {
    AppleGame game;
    const std::string account = game.Account();
    game.SignIn();
    game.WaitUntilLinked();
    EXPECT_EQ(game.Mail(), "apple_account_00174c21@accounts.invalid");
    game.KillAndStart();
    EXPECT_EQ(game.Account(), account);
}

// He has done so in his phone's settings, while the game was in the background.
TEST(AppleSignIn, IsOfferedAgainAfterItWasRevoked) {
    AppleGame game;
    game.SignIn();
    game.WaitUntilLinked();
    game.Phone().facts->appleUser = "somebody else";
    game.Back();
    game.Step(1);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SettingsScreen);
    game.Step(1);
    EXPECT_TRUE(game.Find("AppleButtonLogin").IsActive());
    EXPECT_FALSE(game.Find("AppleButtonLogout").IsActive());
}

// The new address has reached the backend, but the answer never reached the phone.
TEST(AppleSignIn, StillLeadsToTheTeamWhereTheOldLoginIsRefused) {
    AppleGame game;
    const std::string account = game.Account(), mail = game.Mail();
    game.Phone().http = std::make_shared<DirectHttp>([&](const LocalBackend::Request& request) {
        const LocalBackend::Response answer = game.Backend()->Handle(request);
        return request.method == "PUT" && request.target.starts_with("/accounts")
                   ? LocalBackend::Response{500}
                   : answer;
    });
    game.Expect("Failed to name the account");
    game.SignIn();
    game.WaitUntilLinked();
    EXPECT_EQ(game.Mail(), mail);
    game.Expect("UndefinedObjectException");
    game.Expect("his identity may still lead to the account");
    game.KillAndStart();
    EXPECT_EQ(game.Account(), account);
}

TEST(AppleSignIn, OffersTheTeamThatThePlayerHasElsewhere) {
    std::shared_ptr<LocalBackend::Backend> backend;
    std::string first;
    {
        AppleGame other;
        backend = other.Backend();
        first = other.Account();
        other.SignIn();
        other.WaitUntilLinked();
    }
    AppleGame game(backend);
    const std::string own = game.Account();
    ASSERT_NE(own, first);
    const auto ask = [&] {
        game.SignIn();
        game.WaitUntil([&] { return game.TheApp().Find<GenericConfirmationPopup>(); });
        game.Step(1);
    };
    ask();
    game.Tap("buttonClose"); // chooses this team
    game.KillAndStart();
    EXPECT_EQ(game.Account(), own);
    ask();
    // Nothing of this team's duel and clan may be left once he has the other team.
    OrbituneHeadToHeadManager& duels = OrbituneHeadToHeadManager::Current();
    duels.PlayRivalFinished(HeadToHeadRivalData::FromInvented(1), true);
    ClanContext::Current().PlayerInfoGetter->SetCurrentPlayerClanID(Md5("clan/Col Hunters"), {});
    game.WaitUntil([] { return ClanSystem::IsInClan(); });
    ClanMembership::LookUp();
    game.WaitUntil([] { return ClanMembership::LastSeen().info != nullptr; });
    game.Tap("confirmButton"); // chooses the other team
    game.PlayStartUntil(
        [&] { return game.TheApp().ActiveScene() == "MainMenu" && game.Account() == first; });
    EXPECT_TRUE(duels.HeadToHeadRivals.empty());
    EXPECT_FALSE(ClanMembership::LastSeen().info);
    EXPECT_FALSE(ClanMembership::IsMember());
    game.KillAndStart();
    EXPECT_EQ(game.Account(), first);
}

TEST(AppleSignIn, ChangesNothingWhenTheServerFails) {
    AppleGame game;
    const std::string account = game.Account();
    game.Backend()->AddFault({LocalBackend::FaultKind::HTML_PAGE, 20, "/accounts/oauth"});
    game.SignIn();
    game.WaitUntil([&] { return game.TheApp().Find<GenericInformationPopup>(); }, 400);
    EXPECT_FALSE(PlayerProfile::Instance().WasAppleLinked());
    game.KillAndStart();
    EXPECT_EQ(game.Account(), account);
}

} // namespace
} // namespace Kwy
