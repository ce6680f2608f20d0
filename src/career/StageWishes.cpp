#include "career/StageWishes.h"

#include "base/Find.h"
#include "base/Numbers.h"
#include "base/Sorting.h"
#include "data/CareerTables.h"
#include "data/GameDataManager.h"
#include "player/PlayerInventory.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "shop/ui/ShopScreen.h"
#include "team/BikeManager.h"
#include "team/SellingRules.h"
#include "team/TeamData.h"
#include "team/TrainingManager.h"

#include <algorithm>
#include <set>
#include <tuple>

namespace Kwy {

using Riders = StageWishes::Riders;

constexpr std::size_t MIDDLE = 2; // the middle one of five riders

static int StrengthOf(const CyclistDataPtr& rider) {
    return rider ? rider->GetOverallValueAsInt() : 0;
}

static void StrongestFirst(Riders& riders) {
    SortBy(riders, StrengthOf, true);
}

static LeagueCategory RarityOf(const CyclistDataPtr& rider) {
    return rider->StaticData->LeagueLevel;
}

static bool Is(const CyclistDataPtr& rider, CyclistType speciality) {
    return rider && rider->StaticData && rider->StaticData->Type == speciality;
}

static bool HasRider(const Riders& riders, const CyclistDataPtr& rider) {
    return std::ranges::any_of(riders, [&rider](const CyclistDataPtr& one) {
        return one && one->CyclistId() == rider->CyclistId();
    });
}

// Takes the first rider with this speciality out of the list and gives him; none if there is none.
static CyclistDataPtr Take(Riders& riders, CyclistType speciality) {
    const auto found = std::ranges::find_if(
        riders, [speciality](const CyclistDataPtr& rider) { return Is(rider, speciality); });
    if (found == riders.end())
        return nullptr;
    const CyclistDataPtr taken = *found;
    riders.erase(found);
    return taken;
}

StageWishes::StageWishes(const EtapeStaticData& stage, int season)
    : Specialities(stage.RecommendedRiderSpecialities),
      Value(int(stage.GetRecommendedGearscore(season))), Type(stage.Type) {
    if (!RunningLesson::IsMandatoryTutorialInProgress())
        return;
    Specialities = {CyclistType::SPRINTER, CyclistType::BAROUDEUR, CyclistType::DOMESTIQUE,
                    CyclistType::CLIMBER, CyclistType::CLIMBER};
    Value = 1; // a new player has only weak riders, and should still be offered some
}

bool StageWishes::IsPowerTooLow(int value) const {
    return value < Value;
}

bool StageWishes::HasSpeciality(std::size_t slot, const CyclistDataPtr& rider) const {
    return slot < Specialities.size() && Is(rider, Specialities[slot]);
}

// Kept, since it is slow to work out and the search asks for the same riders again and again.
int StageWishes::ValueOf(const CyclistDataPtr& rider) const {
    if (!rider)
        return 0;
    const auto [value, isNew] = values.try_emplace(rider->CyclistId());
    if (isNew)
        value->second = StrengthOf(rider);
    return value->second;
}

int StageWishes::GetCompatibilityValue(Riders riders) const {
    if (IsTimeTrial(Type))
        return 2 * int(std::ranges::count_if(riders, [this](const CyclistDataPtr& rider) {
                   return !IsPowerTooLow(ValueOf(rider));
               }));
    StrongestFirst(riders);
    std::vector<CyclistType> wanted = Specialities;
    int points = 0;
    for (const CyclistDataPtr& rider : riders) {
        const auto match =
            std::ranges::find_if(wanted, [&](CyclistType one) { return Is(rider, one); });
        if (match != wanted.end()) {
            wanted.erase(match);
            ++points;
        }
        points += ValueOf(rider) >= Value ? 1 : 0;
    }
    return points;
}

Riders StageWishes::SortRecommended(Riders riders) const {
    StrongestFirst(riders);
    Riders sorted(riders.size());
    const CyclistDataPtr strongest = riders.empty() ? nullptr : riders.front();
    for (std::size_t slot = 0; slot < sorted.size() && slot < Specialities.size(); ++slot)
        sorted[slot] = Take(riders, Specialities[slot]);
    auto next = riders.begin();
    for (CyclistDataPtr& place : sorted)
        if (!place)
            place = *next++;
    if (Type == EtapeType::ETAPE_TEAM_TIME_TRIAL && sorted.size() > MIDDLE)
        std::swap(sorted[MIDDLE], *std::ranges::find(sorted, strongest));
    return sorted;
}

// Riders who are left when each place of the stage has got one of its speciality. The strong ones
// of the team are taken first, and the others of the team are left out: they ride already.
Riders StageWishes::WithoutNeeded(Riders riders, const Riders& team) const {
    for (const CyclistDataPtr& rider : team)
        if (ValueOf(rider) >= Value)
            riders.insert(riders.begin(), rider);
    for (const CyclistType speciality : Specialities)
        Take(riders, speciality);
    std::erase_if(riders, [&team](const CyclistDataPtr& rider) { return HasRider(team, rider); });
    return riders;
}

CyclistDataPtr StageWishes::AutofindBetterRider(std::size_t slot, const Riders& team,
                                                Riders others) const {
    const CyclistDataPtr current = slot < team.size() ? team[slot] : nullptr;
    const auto ifStronger = [&](const CyclistDataPtr& rider) {
        return !current || ValueOf(rider) > ValueOf(current) ? rider : nullptr;
    };
    if (IsTimeTrial(Type)) { // where specialities don't matter
        if (Type == EtapeType::ETAPE_TEAM_TIME_TRIAL && slot == MIDDLE) {
            others.insert(others.end(), team.begin(), team.end());
            SortBy(others, [this](const CyclistDataPtr& rider) { return ValueOf(rider); }, true);
        }
        return others.empty() ? nullptr : ifStronger(others.front());
    }
    const CyclistType wanted =
        slot < Specialities.size() ? Specialities[slot] : CyclistType::SPRINTER;
    const bool isRight = Is(current, wanted), isStrong = !IsPowerTooLow(ValueOf(current));
    if (others.empty() || (isRight && isStrong))
        return nullptr;
    Riders same;
    std::ranges::copy_if(others, std::back_inserter(same),
                         [wanted](const CyclistDataPtr& rider) { return Is(rider, wanted); });
    if (!same.empty() && ValueOf(same.front()) >= Value)
        return same.front();
    if (isStrong)
        return nullptr;
    const Riders reserve = WithoutNeeded(others, team);
    if (!reserve.empty() && ValueOf(reserve.front()) >= Value)
        return reserve.front();
    // With the speciality an equally strong rider helps, too, but never a weaker one.
    if (!same.empty() && ValueOf(same.front()) >= ValueOf(current) + (isRight ? 1 : 0))
        return same.front();
    return isRight || reserve.empty() ? nullptr : ifStronger(reserve.front());
}

bool IsAnyBikeFree() {
    return !std::ranges::all_of(BikeManager::Instance().BikesDataList(),
                                [](const BikeDataPtr& bike) { return IsBikeInAnyTeam(*bike); });
}

// Of each kind of bike only the best one counts. Kept, since it is slow to work out and each place
// asks for it.
int StageWishes::ValueOfFreeBike(const CyclistData& rider) const {
    if (!freeBikes) {
        freeBikes.emplace();
        for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList())
            if (!IsBikeInAnyTeam(*bike)) {
                float& best = (*freeBikes)[bike->StaticData->Speciality];
                best = std::max(best, bike->GetOverallValue(true));
            }
    }
    float value = 0;
    for (const auto& [speciality, best] : *freeBikes)
        value = std::max(value, best * GameDataManager::Instance().GetSpecialityPairingBonus(
                                           speciality, rider.CyclistId()));
    return int(Nearest(value));
}

CyclistDataPtr StageWishes::FindRiderWithoutBike(std::size_t slot, const Riders& team,
                                                 const Riders& others) const {
    const CyclistDataPtr current = slot < team.size() ? team[slot] : nullptr;
    if (current && !current->BikeData())
        return current;
    if (!IsPowerTooLow(ValueOf(current)))
        return nullptr;
    StageWishes onBike = *this;
    std::set<CyclistType> asked; // only the strongest rider of each speciality is tried
    return FindWhere(others, [&](const CyclistDataPtr& rider) {
        if (rider->BikeData() || !asked.insert(rider->StaticData->Type).second)
            return false;
        onBike.values[rider->CyclistId()] = StrengthOf(rider) + ValueOfFreeBike(*rider);
        return onBike.AutofindBetterRider(slot, team, {rider}) == rider;
    });
}

bool CanLearnMore(const CyclistDataPtr& rider) {
    return TrainingManager::Instance().NextTraining(rider->CyclistId(), RarityOf(rider), false);
}

int StageWishes::ValueOnceTrained(const CyclistDataPtr& rider) const {
    const TrainingManager& trainings = TrainingManager::Instance();
    const LeagueCategory rarity = RarityOf(rider);
    CyclistData trained(rider->StaticData);
    trained.SetPredefinedTrainingData(
        trainings.GetBenefitsForCyclistCard(rarity, trainings.MaxLevelOfTrainingForLeague(rarity)));
    return trained.GetOverallValueAsInt() + (rider->BikeData() ? 0 : ValueOfFreeBike(*rider));
}

std::vector<StageWishes::Help> StageWishes::FindHelp(const Riders& team,
                                                     const Riders& others) const {
    StageWishes later = *this; // with riders as if they were fully trained
    // Riders of one class and speciality have about the same value, so only the first is tried.
    std::map<std::tuple<std::size_t, LeagueCategory, CyclistType>, bool> answers;
    const auto servesLater = [&](const CyclistDataPtr& rider, std::size_t slot) {
        const auto [answer, isNew] =
            answers.try_emplace({slot, RarityOf(rider), rider->StaticData->Type});
        if (isNew) {
            later.values[rider->CyclistId()] = ValueOnceTrained(rider);
            answer->second = later.AutofindBetterRider(slot, team, {rider}) == rider;
        }
        return answer->second;
    };
    const auto servesAnywhere = [&](const CyclistPtr& newcomer) {
        const auto rider = std::make_shared<CyclistData>(newcomer);
        for (std::size_t slot = 0; slot < team.size(); ++slot)
            if (servesLater(rider, slot))
                return true;
        return false;
    };

    std::vector<Help> help(TeamData::CYCLISTS);
    for (std::size_t slot = 0; slot < team.size(); ++slot) {
        CyclistDataPtr best = team[slot];
        if (!best || !IsPowerTooLow(ValueOf(best)) || AutofindBetterRider(slot, team, others))
            continue;
        for (const CyclistDataPtr& rider : others)
            if (RarityOf(rider) > RarityOf(best) && CanLearnMore(rider) && servesLater(rider, slot))
                best = rider;
        help[slot].IsPack = ShopScreen::CanPayForBetterRiders(RarityOf(best), servesAnywhere);
        if (!help[slot].IsPack && CanLearnMore(best))
            help[slot].ToTrain = best;
    }
    return help;
}

bool StageWishes::HasBetterRiders(const Riders& team) const {
    const Riders sorted = SortRecommended(team), others = RidersOutside(team);
    for (std::size_t slot = 0; slot < sorted.size(); ++slot)
        if (AutofindBetterRider(slot, sorted, others))
            return true;
    return false;
}

bool StageWishes::IsMiddleTooWeak(const Riders& team) const {
    return Type == EtapeType::ETAPE_TEAM_TIME_TRIAL && AutofindBetterRider(MIDDLE, team, {});
}

bool SuitStage(const Riders& riders, const EtapeStaticData& stage, int season) {
    constexpr float BRINGS_A_STAR = 0.95f; // of what a team time trial wants from the middle rider
    const StageWishes wanted(stage, season);
    if (stage.Type == EtapeType::ETAPE_TEAM_TIME_TRIAL && riders.size() > MIDDLE)
        return float(StrengthOf(riders[MIDDLE])) >= BRINGS_A_STAR * float(wanted.Value);
    return float(wanted.GetCompatibilityValue(riders)) >=
           stage.RecommendedCompatibilityBoostThreshold1 *
               Globals::MAX_CAREER_RECOMMENDED_COMPATIBILITY;
}

Riders RidersOutside(const Riders& team) {
    Riders riders;
    for (const auto& item : PlayerInventory::Instance().GetOwnedCyclists())
        if (const CyclistPtr data = FindCyclistStaticData(item->CyclistId))
            riders.push_back(std::make_shared<CyclistData>(data));
    std::erase_if(riders, [&team](const CyclistDataPtr& rider) { return HasRider(team, rider); });
    StrongestFirst(riders);
    return riders;
}

} // namespace Kwy
