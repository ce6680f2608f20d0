#include "player/OwedRewards.h"

#include "player/PlayerPhone.h"

#include <gtest/gtest.h>

namespace Kwy {

// A race's record says that its reward was claimed, and is long enough to need a request of its
// own. The phone dies when the backend has taken the first one, before its disk has kept anything.
TEST(OwedRewards, AreKnownBeforeAnythingSaysThatTheyWereClaimed) {
    LocalBackend::TestBackend backend;
    bool diesAfterPush = false, isDead = false;
    const auto wire = [&](const LocalBackend::Request& request) {
        if (isDead)
            return LocalBackend::Response();
        LocalBackend::Response answer = (*backend).Handle(request);
        isDead = diesAfterPush && request.method == "PUT";
        return answer;
    };
    PlayerPhone phone(wire, backend.NewPlayer(), [&] { return backend.now; });
    phone.Start();
    int coins = 0;
    {
        const auto scope = phone.Scope();
        coins = PlayerInventory::Instance().SoftCurrencyAmount();
        for (const char* race : {"Race_1", "Race_2"})
            phone.Profile().SetProperty(race, std::string(15'000, 'x'));
        phone.Profile().UpdateProfile(PlayerProfile::Push::NOW);
        Player::Owe({"Race", {{"C_SOFT", 26}}});
    }
    diesAfterPush = true;
    while (!isDead)
        phone.Client().Frame(0.01);
    phone.Die();
    diesAfterPush = isDead = false;
    phone.Start();
    phone.Frames(5);
    const auto scope = phone.Scope();
    EXPECT_FALSE(phone.Profile().GetPropertyAsString("Race_1").value_or("").empty());
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins + 26);
}

} // namespace Kwy
