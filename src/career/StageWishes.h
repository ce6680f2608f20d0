#pragma once

#include "team/CyclistData.h"

#include <map>
#include <optional>
#include <vector>

namespace Kwy {

struct EtapeStaticData;

// What a career stage wants of the five riders: a speciality on each place, and the same value of
// all.
struct StageWishes {
    using Riders = std::vector<CyclistDataPtr>;

    StageWishes(const EtapeStaticData& stage, int season);

    std::vector<CyclistType> Specialities;
    int Value = 0;
    EtapeType Type{};

    bool IsPowerTooLow(int value) const; // false in the first lessons
    bool HasSpeciality(std::size_t slot, const CyclistDataPtr& rider) const;

    // From 0 to 10. Each rider brings a point for a speciality that is still wanted, and one for
    // his value. In a time trial the value counts for both.
    int GetCompatibilityValue(Riders riders) const;
    // The same riders in the best order: each on a place that wants his speciality, the strongest
    // first. In a team time trial the strongest is in the middle, since all get the time of the
    // middle one.
    Riders SortRecommended(Riders riders) const;
    // A rider who would serve better on that place; none if nobody does. `others` are those who
    // don't ride in the team, the strongest first. In a time trial only strength counts, and for
    // the middle of a team time trial a rider may come from another place of the team.
    CyclistDataPtr AutofindBetterRider(std::size_t slot, const Riders& team, Riders others) const;
    // A rider who would be better on that place if he had a bike: the one who is there now, or a
    // spare rider with the best free bike.
    CyclistDataPtr FindRiderWithoutBike(std::size_t slot, const Riders& team,
                                        const Riders& others) const;
    // For each place whose rider is too weak, if no better one is found: what helps most. That is a
    // new pack, the training of a certain rider, or nothing. The rider's class decides, since
    // training doubles his value.
    struct Help {
        bool IsPack = false;
        CyclistDataPtr ToTrain;
    };
    std::vector<Help> FindHelp(const Riders& team, const Riders& others) const;
    // Whether a spare rider would be better than one of the team.
    bool HasBetterRiders(const Riders& team) const;
    // Whether somebody else of the team is stronger than the one in the middle, whose time counts.
    bool IsMiddleTooWeak(const Riders& team) const;

private:
    int ValueOf(const CyclistDataPtr& rider) const;
    int ValueOnceTrained(const CyclistDataPtr& rider) const; // with a free bike if he has none
    int ValueOfFreeBike(const CyclistData& rider) const; // what the best free bike would add to him
    Riders WithoutNeeded(Riders riders, const Riders& team) const;

    // A cache: the values of riders by their ids, and of the best free bikes. To try a rider with a
    // bike or with training, that value is put here.
    mutable std::map<int, int> values;
    mutable std::optional<std::map<CyclistType, float>> freeBikes;
};

// Whether the riders fit as well as the stage recommends. If not, the player is warned at the
// start.
bool SuitStage(const StageWishes::Riders& riders, const EtapeStaticData& stage, int season);

// Whether one of the player's bikes can be given to a rider. Bikes of spare riders count, too.
bool IsAnyBikeFree();

bool CanLearnMore(const CyclistDataPtr& rider); // by training

// All riders of the player who are not in this team, the strongest first.
StageWishes::Riders RidersOutside(const StageWishes::Riders& team);

} // namespace Kwy
