#include "clans/ClubPurchases.h"

#include "backend/model/Message.h"
#include "backend/model/Profile.h"
#include "clans/ClanSystem.h"
#include "player/PlayerProfile.h"
#include "runtime/ServiceLocator.h"
#include "team/TeamGame.h"

#include <gtest/gtest.h>

namespace Kwy {

TEST(ClubPurchases, BringAGiftToEachClanMateOnce) {
    TeamGame buyer, mate(buyer.Backend());
    std::vector<Larkvane::Orbitune::Entities::Profile> members;
    for (TeamGame* game : {&buyer, &mate}) {
        const RunScope scope = game->Scope();
        members.push_back(*PlayerProfile::Instance().GetProfile());
        *ClanSystem::myID = members.back().Id.value_or("");
    }
    const auto look = [](TeamGame& game) -> IClubIAPRewardInfoService& {
        IClubIAPRewardInfoService& gifts = *ServiceLocator::Instance().ClubIAPInfo;
        EXPECT_TRUE(
            game.Do([&](const Callback<>& done, const ErrorCallback&) { gifts.Refresh(done); }));
        return gifts;
    };
    {
        const RunScope scope = buyer.Scope();
        ServiceLocator::Instance().ClubIAPInfo->SendInfoToClubmates(members, 7);
        buyer.Step(5);
        EXPECT_FALSE(look(buyer).AnyInfoPending());
    }
    const RunScope scope = mate.Scope();
    mate.Wait(3600);
    IClubIAPRewardInfoService& gifts = look(mate);
    ASSERT_TRUE(gifts.AnyInfoPending());
    const ClanIAPData gift = *gifts.GetNext();
    EXPECT_EQ(gift.ClanIAPPromotionId, 7);
    EXPECT_EQ(gift.SenderPlayerId, members[0].Id);
    EXPECT_TRUE(mate.Do(
        [&](const Callback<>& done, const ErrorCallback&) { gifts.ConfirmClaim(gift, done); }));
    EXPECT_FALSE(look(mate).AnyInfoPending());
}

TEST(ClubPurchases, AreOfferedAsOftenAsTheirRowSays) {
    TeamGame game;
    const RunScope scope = game.Scope();
    IClubIAPRewardInfoService& gifts = *ServiceLocator::Instance().ClubIAPInfo;
    ClanIAPPromotionStaticData row;
    EXPECT_FALSE(gifts.ShouldClubIAPPromotionBeShown(row));
    row.AppearOnEntry = true;
    EXPECT_TRUE(gifts.ShouldClubIAPPromotionBeShown(row));
    row.AppearCountPerSession = 2;
    row.AppearOnceEachXMinutes = 30;
    EXPECT_FALSE(gifts.ShouldClubIAPPromotionBeShown(row));
    game.Wait(31 * 60);
    game.Step(1);
    EXPECT_TRUE(gifts.ShouldClubIAPPromotionBeShown(row));
}

} // namespace Kwy
