#include "Figure.h"

#include "base/Find.h"
#include "base/Random.h"
#include "base/Sorting.h"
#include "career/CareerStateData.h"
#include "career/CareerTeamController.h"
#include "career/StageResults.h"
#include "career/StageWishView.h"
#include "career/StageWishes.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "engine/Template.h"
#include "engine/Widgets.h"
#include "online/OrbituneManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "shop/packs/PackDraw.h"
#include "shop/packs/PackRules.h"
#include "team/BikeManager.h"
#include "team/SellingRules.h"
#include "team/TeamGame.h"
#include "team/TrainingManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <set>

// Is the advice good that the page gives when a player chooses his team for a stage? Players with
// random riders, bikes and coins follow it until it says nothing more. `./bench advice` prints what
// went wrong on which stage.
namespace Kwy {
namespace {

constexpr int PLAYERS = 60, STAGES_OF_EACH_TYPE = 2, MOST_STEPS = 60;
constexpr std::uint64_t TRIALS = 32; // for the mean place of a team
constexpr float FEW_PLACES = 5;      // which luck may cost
constexpr float MANY_PLACES = 15;    // which specialities may cost on a road, where they help

struct Faults {
    int inVain = 0, weaker = 0, circles = 0, trials = 0, roads = 0;
    int packs = 0, uselessPacks = 0;
};

class AdvisedPlayer {
public:
    AdvisedPlayer(std::uint64_t seed, Faults& faults)
        : random(seed), season(1 + int(seed % Globals::SEASONS_COUNT)), faults(faults) {
        for (int count = random.Between(3, 20); count > 0; --count)
            Hire();
        for (int count = random.Between(0, 2); count > 0; --count)
            FindBike(-1);
        game.Give({{Globals::SOFT_KEY, std::uint32_t(random.Between(1, 1500 * season * season))}});
        panel = Template::Named("StageTeam")
                    .Make(game.Find("screensContainer"))
                    .Find<CareerTeamController>();
    }

    void ChooseTeams() {
        std::map<EtapeType, std::vector<EtapeDataPtr>> stages;
        for (const auto& race : Career().CompetitionStateDataList[std::size_t(season) - 1]) {
            race->InitIfNeeded();
            for (const EtapeDataPtr& stage : race->EtapesDataList)
                stages[stage->StaticData->Type].push_back(stage);
        }
        for (const auto& [type, ofType] : stages)
            for (int i = 0; i < STAGES_OF_EACH_TYPE; ++i)
                ChooseTeam(*random.Choice(ofType));
    }

private:
    // The new rider may be trained, and may have a bike.
    void Hire() {
        const CyclistPtr rider = random.Choice(GameDataManager::Instance().CyclistsStaticDataList);
        const LeagueCategory league = rider->LeagueLevel;
        if (int(league) > season + 1 ||
            PlayerInventory::Instance().GetOwnedCyclist(rider->CyclistId))
            return;
        const int levels = TrainingManager::Instance().MaxLevelOfTrainingForLeague(league);
        const int level = random.Between(1, std::max(1, levels * season / Globals::SEASONS_COUNT));
        const int bikeLevel = random.Chance(0.75) ? random.Between(1, 2 * season) : 0;
        game.Do([&](auto done, auto failed) {
            OrbituneManager::Instance().GiveCyclist(rider->CyclistId, level, bikeLevel, done,
                                                    failed);
        });
    }

    void FindBike(int riderId) {
        const int best = std::min(season + 1, int(LeagueCategory::MASTER));
        game.Do([&](auto done, auto failed) {
            BikeManager::Instance().CreateNewBikeData(LeagueCategory(random.Between(1, best)),
                                                      CyclistType(random.Between(1, 8)), done,
                                                      failed, 1, riderId);
        });
    }

    void ChooseTeam(EtapeData& stage) {
        CompetitionStateData& race = *stage.CompetitionStateDataReference.lock();
        Career().SelectedSeason = season;
        Career().SelectedCompetition = race.StaticData->CompetitionId;
        Career().SelectedEtapeId = stage.StaticData->EtapeId;
        std::vector<int> riders = PlayerInventory::Instance().BoughtCyclistsIds();
        random.Shuffle(riders);
        riders.resize(TeamData::CYCLISTS);
        const TeamDataPtr& team = PlayerState().TeamDataList.front();
        team->Reset(riders);
        race.InitializeWithTeam(team, false);
        panel->Build();

        std::set<std::vector<int>> seen{State()};
        for (int steps = 0; steps < MOST_STEPS; ++steps) {
            const std::pair<int, int> worth = Worth(stage);
            if (!FollowAdvice(stage))
                break;
            if (Worth(stage) < worth)
                Count(faults.weaker, stage, "a weaker team");
            if (!seen.insert(State()).second) {
                Count(faults.circles, stage, "a team that he has had before");
                break;
            }
        }
        if (IsTimeTrial(stage.StaticData->Type))
            CompareWithBest(race, stage);
        else
            AdviseBest(race, stage);
        BuyPack(stage);
    }

    // Who rides where, and who has which bike.
    static std::vector<int> State() {
        std::vector<int> state = PlayerState().TeamDataList.front()->GetCyclistIdsArray();
        for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList())
            state.push_back(bike->PairedCyclistId);
        return state;
    }

    // How well the team fits the stage: in a time trial its strength, in a team time trial that of
    // the rider whose time counts. Between equals the team's strength decides.
    std::pair<int, int> Worth(const EtapeData& stage) const {
        const StageWishes::Riders riders = panel->GetCurrentCyclists();
        int strength = 0;
        for (const CyclistDataPtr& rider : riders)
            strength += rider->GetOverallValueAsInt();
        const EtapeType type = stage.StaticData->Type;
        return {type == EtapeType::ETAPE_TEAM_TIME_TRIAL ? riders[2]->GetOverallValueAsInt()
                : IsTimeTrial(type)                      ? strength
                                                         : panel->GetCompatibilityValue(),
                strength};
    }

    // Follows one piece of the page's advice; false once there is none left.
    bool FollowAdvice(const EtapeData& stage) {
        if (FindBest(stage))
            return true;
        for (const StageWishView* wish : panel->object->FindAll<StageWishView>(false))
            for (const int id : PlayerInventory::Instance().BoughtCyclistsIds())
                if (HelpOf(*wish) ==
                    Localized("ID_RIDER_NEEDS_BIKE", {FindCyclistStaticData(id)->Name})) {
                    GiveBike(id);
                    panel->Build(); // the player comes back to the page
                    const auto& team = panel->GetCurrentCyclists();
                    if (std::ranges::none_of(
                            team, [id](const auto& rider) { return rider->CyclistId() == id; }) &&
                        !FindBest(stage))
                        Count(faults.inVain, stage, "a bike for somebody whom nobody wants");
                    return true;
                }
        return false;
    }

    bool FindBest(const EtapeData& stage) {
        for (const StageWishView* wish : panel->object->FindAll<StageWishView>(false)) {
            Button& button = *wish->autofindButton;
            if (!button.object->IsActive() || !button.interactable)
                continue;
            const std::vector<int> before = State();
            button.clicked.Raise();
            if (State() == before)
                Count(faults.inVain, stage, "nobody is found");
            return State() != before;
        }
        return false;
    }

    static std::string HelpOf(const StageWishView& wish) {
        const Object& button = *wish.object->ById("helpButton");
        return button.IsActive() ? button.ById("helpLabel")->Get<Text>()->text : "";
    }

    void GiveBike(int riderId) {
        BikeDataPtr best;
        for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList())
            if (!IsBikeInAnyTeam(*bike) &&
                (!best || bike->GetOverallValueFor(riderId) > best->GetOverallValueFor(riderId)))
                best = bike;
        if (!best)
            return FindBike(riderId);
        game.Do([&](auto done, auto failed) {
            BikeManager::Instance().ChangeBike(riderId, best->GeneratedBikeId, done, failed);
        });
    }

    // If the page says that a new pack helps most, buys the best one that he can pay. Then the page
    // must say something else. He keeps his coins, so that the lack of them is not the reason.
    void BuyPack(const EtapeData& stage) {
        const std::vector<std::string> before = WhatItSays();
        const auto pack = Contains(before, Localized("ID_PACK_HELPS_MOST")) ? BestPack() : nullptr;
        if (!pack)
            return;
        ++faults.packs;
        const CyclistPtr rider = GenerateCyclistRewardedSlow(*pack, true, false).front();
        game.Do([&](auto done, auto failed) {
            OrbituneManager::Instance().GiveCyclist(rider->CyclistId, 1, 0, done, failed);
        });
        panel->Build();
        if (WhatItSays() == before)
            Count(faults.uselessPacks, stage, fmt::format("{} helps nobody", pack->NameLocId));
    }

    std::vector<std::string> WhatItSays() const {
        std::vector<std::string> says;
        for (const StageWishView* wish : panel->object->FindAll<StageWishView>(false))
            says.push_back(wish->autofindButton->interactable ? "" : HelpOf(*wish));
        return says;
    }

    static std::shared_ptr<const ShopPackItem> BestPack() {
        std::shared_ptr<const ShopPackItem> best;
        for (const auto& pack : ItemDatabase::Instance().GetShopPacksList())
            if (pack->VisibleInShop && !pack->IsBikePack && pack->Prices() &&
                ConditionsMet(*pack, false) && !RidersToWin(*pack).empty() &&
                PlayerInventory::Instance().HasEnoughResourcesForPrice(pack->Prices()->front()) &&
                (!best || pack->RarityId > best->RarityId))
                best = pack;
        return best;
    }

    static std::vector<int> StrongestFive() {
        std::vector<int> riders = PlayerInventory::Instance().BoughtCyclistsIds();
        SortBy(
            riders, [](int id) { return CyclistData(FindCyclistStaticData(id)).GetOverallValue(); },
            true);
        riders.resize(TeamData::CYCLISTS);
        return riders;
    }

    // On a road stage, a team of his strongest five may give up some strength for specialities.
    void AdviseBest(CompetitionStateData& race, EtapeData& stage) {
        PlayerState().TeamDataList.front()->Reset(StrongestFive());
        panel->Build();
        const float before = MeanPlace(race, stage);
        for (int steps = 0; steps < MOST_STEPS && FindBest(stage); ++steps) {
        }
        const float place = MeanPlace(race, stage);
        if (place > before + MANY_PLACES)
            Count(faults.roads, stage, fmt::format("place {:.0f} after {:.0f}", place, before));
    }

    void CompareWithBest(CompetitionStateData& race, EtapeData& stage) {
        const float place = MeanPlace(race, stage);
        std::vector<int> riders = StrongestFive();
        std::swap(riders[0], riders[2]); // his time counts for all in a team time trial
        race.TakeRidersOf(*TeamData::OfPlayer(riders));
        const float best = MeanPlace(race, stage);
        if (place > best + FEW_PLACES)
            Count(faults.trials, stage, fmt::format("place {:.0f} instead of {:.0f}", place, best));
    }

    static float MeanPlace(CompetitionStateData& race, EtapeData& stage) {
        float sum = 0;
        for (std::uint64_t seed = 1; seed <= TRIALS; ++seed) {
            stage.Reset();
            Random draw(seed);
            sum +=
                float(DrawStageResults(
                          race, stage, stage.StaticData->Type == EtapeType::ETAPE_TEAM_TIME_TRIAL,
                          GameDataManager::Instance().EtapeGateTypeStaticDataDictionary, draw)
                          .BestPlace);
        }
        return sum / float(TRIALS);
    }

    void Count(int& fault, const EtapeData& stage, const std::string& what) const {
        ++fault;
        if (FigureWord() != "advice")
            return;
        std::string team;
        for (const CyclistDataPtr& rider : panel->GetCurrentCyclists())
            team += fmt::format(" {}", rider->GetOverallValueAsInt());
        fmt::print("season {}, stage {}: {}, {}\n", season, stage.StaticData->EtapeId, what, team);
        std::fflush(stdout);
    }

    TeamGame game;
    Random random;
    const int season;
    Faults& faults;
    Ref<CareerTeamController> panel;
};

} // namespace

FIGURE("advice", "figures out of range") {
    Faults faults;
    const int players = FigureWord().empty() ? PLAYERS / 10 : PLAYERS;
    for (int seed = 1; seed <= players; ++seed)
        AdvisedPlayer(std::uint64_t(seed), faults).ChooseTeams();
    FigureSheet sheet(FigureWord() == "advice");
    sheet.Hold("advice that changes nothing", faults.inVain, 0, 0);
    sheet.Hold("advice that makes the team weaker", faults.weaker, 0, 0);
    sheet.Hold("advice in a circle", faults.circles, 0, 0);
    if (players == PLAYERS) // a tenth of them buys too few
        sheet.Hold("packs that help nobody, %",
                   100.0 * faults.uselessPacks / std::max(1, faults.packs), 0, 20);
    sheet.Hold("time trials lost to the best team of the same riders", faults.trials, 0, 0);
    sheet.Hold("road stages that advice loses by more than 15 places", faults.roads, 0, 0);
    return sheet.outOfRange;
}

} // namespace Kwy
