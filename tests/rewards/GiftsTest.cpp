#include "backend/TestClient.h"
#include "base/Texts.h"
#include "localbackend/Backend.h"
#include "menu/HubFeatures.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "rewards/SpecialEventCyclistRewardInfoModal.h"
#include "team/TeamGame.h"
#include "team/TrainingManager.h"

namespace Kwy {
namespace {

constexpr int ON_DAY_7 = 72, ON_DAY_30 = 119, ON_DAY_100 = 159;

bool IsOwned(int rider) {
    return PlayerInventory::Instance().GetOwnedCyclist(rider) != nullptr;
}

// Opens the hub and closes all popups there, until this has happened.
void LookInUntil(TeamGame& game, const std::function<bool()>& hasHappened) {
    *Hub::IS_QUIET = false;
    game.TheApp().LoadScene("MainMenu");
    game.WaitUntil([&] {
        if (hasHappened())
            return true;
        for (AbstractModalController* popup : game.TheApp().FindAll<AbstractModalController>())
            if (popup->object->IsActive() && popup->HoldsBack())
                popup->Close();
        return false;
    });
}

bool IsShown() {
    return KWYScreenManager::Instance()->SpecialEventCyclistRewardInfoModal()->object->IsActive();
}

void Sleep(TeamGame& game, int days) {
    game.Wait(days * DAY);
    game.KillAndStart();
}

// Each rider comes once and trained, even if the game dies while he is on his way.
TEST(RiderGifts, ComeOnceAfterSomeDays) {
    TeamGame game;
    const auto expectRider = [&game](int rider, int level) {
        LookInUntil(game, IsShown);
        EXPECT_TRUE(IsOwned(rider));
        EXPECT_EQ(TrainingManager::Instance().GetCurrentBenefitsForCyclist(rider)->CardLevel,
                  level);
        game.Step(1);
        game.KillAndStart();
        const double end = game.TheApp().RealTime() + 20;
        LookInUntil(game, [&] { return IsShown() || game.TheApp().RealTime() > end; });
        EXPECT_FALSE(IsShown()) << "he comes again";
    };
    Sleep(game, 6);
    const double end = game.TheApp().RealTime() + 20;
    LookInUntil(game, [&] { return IsShown() || game.TheApp().RealTime() > end; });
    EXPECT_FALSE(IsOwned(ON_DAY_7)) << "a day too early";

    Sleep(game, 2);
    expectRider(ON_DAY_7, 5);

    Sleep(game, 30);
    LookInUntil(game, [] { // he is owed and has not arrived yet
        const auto& owed = PlayerState().Owed.entries;
        return std::any_of(owed.begin(), owed.end(), [](const Player::OwedReward& reward) {
            return reward.note["cyclist"].IntOr(0) == ON_DAY_30;
        });
    });
    game.Frame();
    game.KillAndStart();
    expectRider(ON_DAY_30, 10);

    Sleep(game, 70);
    LookInUntil(game, [] { return IsOwned(ON_DAY_100); }); // his training may not have arrived yet
    game.KillAndStart();
    expectRider(ON_DAY_100, 15);
}

// A message from another player never brings a rider, whatever it says.
TEST(RiderGifts, ComeFromTheBackendAlone) {
    TeamGame game;
    game.Wait(8 * DAY);
    game.KillAndStart();
    bool wasRead = false;
    game.Phone().http = std::make_shared<DirectHttp>([&](const LocalBackend::Request& request) {
        LocalBackend::Response answer = game.Backend()->Handle(request);
        wasRead |= request.method == "DELETE" && request.target.starts_with("/messages/");
        answer.body = ReplaceAll(answer.body, R"("sender":"")", R"("sender":"somebody")");
        return answer;
    });
    LookInUntil(game, [&] { return wasRead; });
    game.Step(10);
    EXPECT_FALSE(IsOwned(ON_DAY_7));
    const std::vector<std::string>& warnings = game.Warnings();
    EXPECT_TRUE(std::any_of(warnings.begin(), warnings.end(), [](const std::string& warning) {
        return warning.ends_with("a gift from somebody who may send none");
    }));
}

} // namespace
} // namespace Kwy
