#include "sponsors/SponsorsHandler.h"

#include "base/Clock.h"
#include "base/Log.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "localbackend/Backend.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "sponsors/SponsorRewardPopup.h"
#include "sponsors/SponsorsScreen.h"
#include "team/TeamGame.h"

namespace Kwy::Sponsors {
namespace {

// Each day begins with a start of the game after midnight.
struct SponsoredGame : TeamGame {
    SponsoredGame() {
        WaitUntil([] { return TheSponsors() != nullptr; });
        const SponsorConfigPtr sponsor = TheSponsors()->GetSponsorsConfigs().front();
        TheSponsors()->Sign(*sponsor);
        Step(20);
    }
    int Cash() const { return PlayerInventory::Instance().HardCurrencyAmount(); }
    int EarnedAfter(double days) {
        const int before = Cash();
        Wait(days * DAY);
        KillAndStart();
        Step(20);
        return Cash() - before;
    }
};

TEST(Sponsors, PayEachDayOnceAndMoreForComingBack) {
    SponsoredGame game;
    const SponsorConfig& sponsor = *TheSponsors()->GetSigned();
    const int aDay = int(sponsor.RewardQuantity_EverydayAlways);
    const std::vector<std::uint32_t> inARow = sponsor.RewardQuantity_DayLogin;
    EXPECT_EQ(game.EarnedAfter(0), 0) << "the day on which he signed";
    EXPECT_EQ(game.EarnedAfter(1), aDay + int(inARow[0]));
    EXPECT_EQ(game.EarnedAfter(0), 0) << "a second start on the same day";
    EXPECT_EQ(game.EarnedAfter(1), aDay + int(inARow[1]));
    EXPECT_EQ(game.EarnedAfter(2), 2 * aDay) << "away for a day, which ends the row";
    EXPECT_EQ(game.EarnedAfter(1), aDay + int(inARow[0]));
}

// The sponsor's cash arrives while he rides.
TEST(Sponsors, TellOfTheirCashAfterTheRace) {
    SponsoredGame game;
    const auto isTold = [] {
        const auto popup = KWYScreenManager::Instance()->SponsorRewardPopup();
        return popup && popup->IsStillOpen();
    };
    game.WaitUntil(isTold); // until he was told of the contract
    KWYScreenManager::Instance()->SponsorRewardPopup()->Close();
    game.Step(1);
    TheSponsors()->GrantSponsorReward(SponsoredAction::LOGIN);
    SetRaceIsRunning(true);
    game.Step(5);
    EXPECT_FALSE(isTold());
    SetRaceIsRunning(false);
    game.Step(5);
    EXPECT_TRUE(isTold());
}

TEST(Sponsors, PayAsMuchMoreAsTheirCardsSay) {
    SponsoredGame game;
    const auto sponsors = TheSponsors()->GetSponsorsConfigs();
    const std::vector<std::string> texts = RewardTexts(sponsors);
    const auto aDay = [](const SponsorConfig& sponsor) {
        return sponsor.MostRewards() / double(sponsor.TimeLenghtInDays);
    };
    for (std::size_t i = 1; i < sponsors.size(); ++i)
        EXPECT_GE(100 * aDay(*sponsors[i]) / aDay(*sponsors[0]) - 100, std::stoi(texts[i]))
            << sponsors[i]->IdLabel;
}

TEST(Sponsors, PayNothingForASetClock) {
    SponsoredGame game;
    game.EarnedAfter(2);
    EXPECT_EQ(game.EarnedAfter(-1), 0);

    // By the phone's own clock, which counts until the backend answers, his contract is over.
    const Log::Place strict = Log::SetPlace([](LogLevel, const std::string&) {});
    const DateTime end = PlayerProfile::Instance().GetSignedSponsorshipEndDate();
    game.SetPhoneAhead((end - DeviceClock::UtcNow()).TotalSeconds() + DAY);
    game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, "/utils/time"});
    EXPECT_EQ(game.EarnedAfter(0), 0);
    game.Backend()->ClearFaults();
    game.WaitUntil([] { return ServerTime::IsUpdated(); });
    EXPECT_TRUE(TheSponsors()->GetSigned());
    Log::SetPlace(strict);
}

// On 2 January only two days have passed, and a contract that has ended pays only its own days.
TEST(Sponsors, PayTheDaysOverTheYearsEnd) {
    for (const int days : {2, 30}) {
        SCOPED_TRACE(days);
        SponsoredGame game;
        const SponsorConfigPtr sponsor = TheSponsors()->GetSigned();
        const DateTime now = ServerTime::Now();
        game.EarnedAfter((DateTime::From({now.Fields().year, 12, 31, 12}) - now).TotalDays());
        PlayerProfile::Instance().CancelSponsor({});
        TheSponsors()->Sign(*sponsor);
        game.Step(20);
        EXPECT_EQ(game.EarnedAfter(days), std::min(days, sponsor->TimeLenghtInDays) *
                                              int(sponsor->RewardQuantity_EverydayAlways));
        EXPECT_EQ(game.EarnedAfter(0), 0);
    }
}

TEST(Sponsors, PayForEachSignature) {
    SponsoredGame game;
    const SponsorConfigPtr sponsor = TheSponsors()->GetSigned();
    const int before = game.Cash();
    PlayerProfile::Instance().CancelSponsor({});
    TheSponsors()->Sign(*sponsor);
    game.Step(20);
    EXPECT_EQ(game.Cash() - before, int(sponsor->RewardQuantity_Instant));
}

TEST(Sponsors, EndWithTheirContract) {
    SponsoredGame game;
    const int days = TheSponsors()->GetSigned()->TimeLenghtInDays,
              aDay = int(TheSponsors()->GetSigned()->RewardQuantity_EverydayAlways);
    EXPECT_EQ(TheSponsors()->GetAmountOfSponsorContractsThatCanBeSigned(), 0);
    EXPECT_EQ(game.EarnedAfter(days + 2), days * aDay);
    const auto popup = KWYScreenManager::Instance()->SponsorRewardPopup();
    ASSERT_TRUE(popup && popup->IsStillOpen());
    EXPECT_EQ(popup->object->ById("descriptionLabel")->Get<Text>()->text,
              "For the last days of your contract");
    EXPECT_EQ(game.EarnedAfter(1), 0);
    EXPECT_EQ(TheSponsors()->GetSigned(), nullptr);
    EXPECT_EQ(TheSponsors()->GetAmountOfSponsorContractsThatCanBeSigned(), 1);
}

} // namespace
} // namespace Kwy::Sponsors
