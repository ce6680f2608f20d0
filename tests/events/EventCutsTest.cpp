#include "StartedGame.h"
#include "backend/TestClient.h"
#include "events/BikePartsEventData.h"
#include "events/CompetitionEventData.h"
#include "events/CyclistEventData.h"
#include "events/FinishedEventRace.h"
#include "events/PackEventData.h"
#include "multiplayer/Unsent.h"
#include "player/ItemSums.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"

#include <algorithm>
#include <map>

namespace Kwy {
namespace {

using State = MultiplayerStateData;

// So much that his places in a cup don't hang on the teams that it draws.
constexpr EventOutcome WON_CLEARLY{
    .won = true, .bestPlace = 1, .sprintPoints = 300, .mountainPoints = 300};
constexpr std::string_view CUP = State::COMPETITION_EVENT_SECOND_SLOT; // it runs on the first day
constexpr int RACES = 4, NEVER = 1'000'000;

// A player whose game dies once, in the frame of the writing with this number: the backend has it,
// the disk has only what was written before.
class DyingGame : public StartedGame {
public:
    explicit DyingGame(int cut) : cut(cut) {
        GameDataManager::Instance().PlayerStateData().SetXP(400);
        Step(3);
        HasWritten();
    }

    void Play(double seconds) {
        for (double left = seconds; left > 0; left -= FRAME) {
            Frame(FRAME);
            if (!HasWritten() || writings++ != cut)
                continue;
            KillAndStart();
            Step(1);
            HasWritten();
        }
    }
    int Writings() const { return writings; }

private:
    static constexpr double FRAME = 1.0 / 32;

    // Onto the disk, or with the backend.
    bool HasWritten() {
        std::map<std::string, std::string> now;
        for (const std::string& key : Phone().saves->Keys(""))
            now[key] = *Phone().saves->Read(key);
        int changes = 0;
        for (const std::string& request : static_cast<DirectHttp&>(*Phone().http).sent)
            changes += !request.starts_with("GET");
        const bool isNew = now != saves || changes != sent;
        saves = std::move(now);
        sent = changes;
        return isNew;
    }

    const int cut;
    int writings = 0, sent = 0;
    std::map<std::string, std::string> saves;
};

using Goods = std::map<std::string, int>;

// What he owns, by kind: which rider or part it is, a draw decides.
Goods Owned() {
    Goods wealth;
    const ItemsCollection& items = *PlayerInventory::Instance().GetInventory();
    for (const auto& [label, amount] : items)
        if (label.starts_with("C_") || label.starts_with("Booster"))
            wealth[label] += int(amount);
    for (const BikePartItemReward& part : GetBikePartsFromItemCollection(items))
        wealth["parts"] += part.Quantity;
    wealth["riders"] = int(PlayerInventory::Instance().GetOwnedCyclists().size());
    wealth["XP"] = GameDataManager::Instance().PlayerStateData().XP();
    return wealth;
}

template <typename Record>
std::shared_ptr<Record> Find(std::string_view section) {
    return MultiplayerState().Record<Record>(section);
}

// A kind of event as its player knows it.
struct Kind {
    std::string_view section;
    int days;                       // until it is over and pays
    int (*ridden)();                // races that have counted
    bool (*claim)(DyingGame& game); // false: there is nothing more
};

const Kind KINDS[] = {
    {State::PACK_EVENT, 7, [] { return Find<PackEventData>(State::PACK_EVENT)->NumberOfTries; },
     [](DyingGame&) {
         const auto hunt = Find<PackEventData>(State::PACK_EVENT);
         if (!hunt || hunt->CurrentScore == 0)
             return false;
         hunt->ClaimPackEventsRewardsAndFinish({});
         return true;
     }},
    {State::BIKE_PARTS_EVENT, 7,
     [] { return Find<BikePartsEventData>(State::BIKE_PARTS_EVENT)->NumberOfTries; },
     [](DyingGame&) {
         const auto workshop = Find<BikePartsEventData>(State::BIKE_PARTS_EVENT);
         if (!workshop || workshop->CurrentScore == 0)
             return false;
         workshop->ClaimEventRewardsAndFinish({});
         return true;
     }},
    {State::CYCLIST_EVENT, 14,
     [] {
         const auto star = Find<CyclistEventData>(State::CYCLIST_EVENT);
         const auto* last = star->GetLastPassedStage();
         return last ? last->Number : 0;
     },
     [](DyingGame&) {
         const auto star = Find<CyclistEventData>(State::CYCLIST_EVENT);
         if (!star || !star->IsThereAnythingToClaim())
             return false;
         star->Claim({});
         return true;
     }},
    {CUP, 14,
     [] {
         const auto cup = Find<CompetitionEventData>(CUP);
         cup->IsStarted = true; // whoever rides it has opened its screen
         return cup->StageVictoriesForDailyGoal;
     },
     [](DyingGame& game) {
         const auto cup = Find<CompetitionEventData>(CUP);
         if (!cup || cup->StageVictoriesForDailyGoal == 0)
             return false;
         cup->FetchCurrentLeaderboardsAndRanks({});
         game.Play(3);
         if (cup->WereAllRead())
             cup->ClaimRewardsAndFinish({});
         return true;
     }},
};

struct EventCuts : testing::TestWithParam<Kind> {
    // What four victories bring, and how often the game has written on the way.
    static std::pair<Goods, int> Play(const Kind& kind, int cut) {
        DyingGame game(cut);
        Goods before = Owned();
        const DateTime over = ServerTime::UtcNow() + TimeSpan::FromDays(kind.days);
        while (true) {
            if (!MultiplayerState().FindRecord(kind.section))
                MultiplayerState().Refresh(kind.section);
            if (kind.ridden() == RACES)
                break;
            FinishEventRace(kind.section, WON_CLEARLY);
            game.Play(0.5);
        }
        Unsent::Send();
        game.Play(3);
        game.SetDate(over);
        while (kind.claim(game))
            game.Play(10);
        game.Play(10);
        Goods gain = Owned();
        for (auto& [what, amount] : gain)
            amount -= before[what];
        if (kind.section == State::PACK_EVENT)
            gain.erase(Globals::SOFT_KEY); // not every pack has coins in it
        return {gain, game.Writings()};
    }
};
INSTANTIATE_TEST_SUITE_P(Kinds, EventCuts, testing::ValuesIn(KINDS),
                         [](const auto& info) { return std::string(info.param.section); });

// From the first race to the reward, whenever the game dies.
TEST_P(EventCuts, ChangeNothing) {
    const auto [whole, writings] = Play(GetParam(), NEVER);
    EXPECT_TRUE(
        std::any_of(whole.begin(), whole.end(), [](const auto& one) { return one.second > 0; }));
    for (int cut = 0; cut < writings; ++cut)
        EXPECT_EQ(Play(GetParam(), cut).first, whole) << "dies at writing " << cut + 1;
}

} // namespace
} // namespace Kwy
