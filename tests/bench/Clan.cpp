#include "Figure.h"

#include "base/Formats.h"
#include "base/Random.h"
#include "clans/ClanGoalHistory.h"
#include "clans/ClanMembership.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "clans/events/ClanEventHistoryData.h"
#include "clans/market/MarketCollection.h"
#include "content/ShopWorth.h"
#include "data/BikeTables.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "player/Neighbours.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "team/TeamGame.h"

#include <fmt/format.h>

#include <cstdlib>
#include <set>

// `./bench clan [SEED]`: three steady players live half a year, each in a clan of his strength.
// They look in three times a day. Their duels and event races are won by chance.

namespace Kwy {
namespace {

constexpr int WEEKS = 24, VISITS = 3;
constexpr double WINS = 0.65;

struct Steady {
    int season, fans, power; // of all his riders together
    const char *league, *clan, *pack;
};
constexpr Steady PLAYERS[] = {{1, 230, 150, "Bronze-I", "Col Hunters", "BRONZE"},
                              {3, 1650, 2500, "Gold-I", "Watt Wizards", "GOLD"},
                              {5, 3100, 6000, "Gold-III", "Polka Dots", "PLATINUM"}};

class ClanMate {
public:
    ClanMate(const Steady& player, std::uint64_t seed) : player(player), random(seed) {
        const RunScope scope = game.Scope();
        PlayerProfile::Instance().SetLeagueInternalName(player.league);
        PlayerProfile::Instance().SetLeagueScore(player.fans, true);
        game.Step(10);
        // He begins with the parts of his season: those that others will ask for.
        ItemsCollection parts;
        for (const BikePartMarketData& offer : GameDataManager::Instance().BikePartsMarketDataList)
            if (const auto part = std::dynamic_pointer_cast<const BikePartItem>(
                    ItemDatabase::Instance().GetItem(offer.bikePart_orbituneLabel));
                part && int(part->Rarity) == player.season && part->Quality == 1)
                parts[part->Label()] = 100;
        game.Give(std::move(parts));
        std::optional<bool> joined;
        ClanContext::Current().PlayerInfoGetter->SetCurrentPlayerClanID(
            Md5(std::string("clan/") + player.clan),
            game.TheApp().Runner().Bind([&joined](bool success) { joined = success; }));
        game.WaitUntil([&joined] { return joined.has_value(); });
        if (!*joined)
            throw std::runtime_error("the clan does not take him");
    }

    void LiveWeek() {
        const RunScope scope = game.Scope();
        for (int visit = 0; visit < 7 * VISITS; ++visit)
            Visit();
    }

    double StagePay() {
        const RunScope scope = game.Scope();
        return CoinsOfStage(player.season);
    }

    int goals = 0, ownGoals = 0, clanGoals = 0, events = 0, tiers = 0, asked = 0, got = 0;
    std::int64_t fans = 0, coins = 0;
    std::string pack;

private:
    void Visit() {
        game.Wait(24 * 3600 / VISITS);
        for (int duel = 0; duel < 3; ++duel) // before he looks at his clan
            if (random.Chance(WINS))
                Win();
        bool answered = false;
        ClanMembership::LookUp(game.TheApp().Runner().Bind(
            [&answered](const ClanMembership::Clan&, bool) { answered = true; }));
        game.WaitUntil([&answered] { return answered; });
        Count();
        Race();
        Give();
        Ask();
        game.Step(3);
    }

    void Win() {
        for (const auto& row : GameDataManager::Instance().LeagueStaticDataList)
            if (row.LeagueInternalName == player.league) {
                Neighbours::AddFansToCurrentClanGoal(row.HeadToHeadMatchFansReward);
                fans += row.HeadToHeadMatchFansReward;
            }
    }

    void Race() {
        ClanEventData* event = ClanEventHistoryData::Current().GetCurrentClanEvent(true);
        if (!event || !event->StaticData() || event->JoinedClanAfterEventStarted)
            return;
        if (assigned.insert(event->EventID).second)
            event->AddPoints(player.power);
        const auto& stages = event->StaticData()->StagesEtapeId;
        for (int race = 0; race < 2; ++race) {
            const bool won = random.Chance(WINS);
            const auto& stage = *stages[std::size_t(wins) % stages.size()];
            event->AddPoints((won ? stage.RewardsForWinning : stage.RewardsForFailing).ClanPoints);
            wins = won ? wins + 1 : 0;
        }
        ClanEventHistoryData::Current().SaveAll(true);
    }

    // The coins in such a pack, on average.
    static std::int64_t CoinsIn(const std::string& packName) {
        double coins = 0;
        if (const auto pack = ItemDatabase::Instance().FindShopPack(packName))
            for (const auto& [amount, chance] : pack->SoftCurrencyRewards)
                coins += amount * chance / 100.0;
        return std::int64_t(coins);
    }

    // Counts what has ended since the last visit.
    void Count() {
        for (const ClanGoalData& goal : ClanGoalHistory::Current().History) {
            if (goal.CurrentSprintEndTime > ServerTime::Now() || goal.JoinedClanAfterGoalDefined ||
                !counted.insert(DateText(goal.CurrentSprintEndTime)).second)
                continue;
            ++goals;
            ownGoals += goal.IsPersonalGoalReached();
            clanGoals += goal.IsGoalReached();
            coins += goal.IsGoalReached() ? CoinsIn(goal.PackRewardName) : 0;
            pack = goal.PackRewardName;
        }
        for (const ClanEventData& event : ClanEventHistoryData::Current().History) {
            const ClanEventStaticData* data = event.StaticData();
            if (!data || data->EndTime > ServerTime::Now() || event.JoinedClanAfterEventStarted ||
                !counted.insert("event " + event.EventID).second)
                continue;
            ++events;
            tiers += event.GetReachedPackIndex();
            coins += CoinsIn(event.GetReachedPackName());
        }
    }

    // One part a visit.
    void Give() {
        for (const auto& member : ClanMembership::LastSeen().members) {
            if (member.Id == *ClanSystem::myID)
                continue;
            const auto theirs = ClanMembersBikePartRequests::Load(
                (*member.Properties)[Globals::CLANS_MARKET_BIKE_PART_REQUEST]);
            if (theirs.requests.empty() || theirs.requests.front().EndTime() < ServerTime::Now())
                continue;
            coins += theirs.requests.front().CostOfOne();
            return;
        }
    }

    void Ask() {
        const auto own = OwnRequests().requests;
        if (!own.empty() && own.front().EndTime() > ServerTime::Now())
            return;
        if (!own.empty()) {
            const BikePartRequest& ended = own.front();
            const int came =
                std::min(ended.ammountOfElementsRequested,
                         CountDonations(AllDonations(ClanMembership::LastSeen().members), ended));
            got += came;
        }
        const auto& offers = GameDataManager::Instance().BikePartsMarketDataList;
        ClanMembersBikePartRequests requests;
        requests.requests.push_back(
            BikePartRequest::Make(*ClanSystem::myID, "bench", *ClanSystem::myClansID,
                                  offers[random.Index(offers.size())], ServerTime::Now()));
        asked += own.empty() ? 0 : own.front().ammountOfElementsRequested;
        SaveOwnRequests(std::move(requests));
    }

    const Steady player;
    Random random;
    TeamGame game;
    std::set<std::string> counted, assigned;
    int wins = 0;
};

} // namespace

LONG_FIGURE("clan", "figures out of range") {
    const bool isWanted = FigureWord() == "clan";
    const std::uint64_t seed = std::strtoull(std::string(FigureArgument()).c_str(), nullptr, 10);
    FigureSheet sheet(isWanted);
    int goals = 0, reached = 0;
    if (isWanted)
        fmt::print("season week   fans goals packs  tier asked   got  coins a day\n");
    for (const Steady& player : PLAYERS) {
        ClanMate mate(player, seed ? seed : 1);
        for (int week = 1; week <= WEEKS; ++week) {
            mate.LiveWeek();
            if (isWanted)
                fmt::print("{:>6} {:>4} {:>6} {:>5} {:>5} {:>5.1f} {:>5} {:>5} {:>12}\n",
                           player.season, week, mate.fans, mate.goals, mate.clanGoals,
                           double(mate.tiers) / std::max(1, mate.events), mate.asked, mate.got,
                           mate.coins / (7 * week));
        }
        goals += mate.goals;
        reached += mate.ownGoals;
        sheet.Hold("the clan's, when his own is",
                   double(mate.clanGoals) / std::max(1, mate.ownGoals), 0.9, 1);
        sheet.Hold("tier of the event", double(mate.tiers) / std::max(1, mate.events), 2, 4);
        sheet.Hold("parts received, of those asked for", double(mate.got) / std::max(1, mate.asked),
                   0.75, 1);
        sheet.Hold("coins a day, of what a stage pays",
                   double(mate.coins) / (7 * WEEKS) / mate.StagePay(), 0, 1);
        if (isWanted)
            fmt::print("    pack {}, wanted {}\n", mate.pack, player.pack);
    }
    sheet.Hold("his own goal reached, in all seasons", double(reached) / std::max(1, goals), 0.7,
               0.95);
    return sheet.outOfRange;
}

} // namespace Kwy
