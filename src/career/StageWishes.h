#pragma once

#include "team/CyclistData.h"

#include <map>
#include <optional>
#include <vector>

namespace Kwy {

struct EtapeStaticData;

// What a stage of the career wants of the five who ride it: a speciality on each place, and the
// same value of everybody.
struct StageWishes {
    using Riders = std::vector<CyclistDataPtr>;

    StageWishes(const EtapeStaticData& stage, int season);

    std::vector<CyclistType> Specialities;
    int Value = 0;
    EtapeType Type{};

    bool IsPowerTooLow(int value) const; // in the first lessons nobody is too weak
    bool HasSpeciality(std::size_t slot, const CyclistDataPtr& rider) const;

    // From 0 to 10: each rider brings a point for a speciality that is still wanted, and one for
    // his value, which in a time trial counts for both.
    int GetCompatibilityValue(Riders riders) const;
    // The same riders, each on the place that wants him, the strongest first. In a team time trial
    // all get the time of the one in the middle, so the strongest is there.
    Riders SortRecommended(Riders riders) const;
    // A rider who would serve better on that place; none if nobody does. `others` are those who
    // don't ride in the team, the strongest first. A time trial wants just strength, and the middle
    // of a team time trial may be taken from another place.
    CyclistDataPtr AutofindBetterRider(std::size_t slot, const Riders& team, Riders others) const;
    // A rider who would be better on that place if he had a bike: the one who rides there, or
    // somebody at home with the best free bike.
    CyclistDataPtr FindRiderWithoutBike(std::size_t slot, const Riders& team,
                                        const Riders& others) const;
    // What helps most on each place whose rider is too weak, where nobody is found: a new pack,
    // somebody's training, or nothing. A rider's class decides, since training doubles him.
    struct Help {
        bool IsPack = false;
        CyclistDataPtr ToTrain;
    };
    std::vector<Help> FindHelp(const Riders& team, const Riders& others) const;
    // Whether anybody who stays at home would serve better than one of them.
    bool HasBetterRiders(const Riders& team) const;
    // Whether the time of a team time trial is not that of their strongest.
    bool IsMiddleTooWeak(const Riders& team) const;

private:
    int ValueOf(const CyclistDataPtr& rider) const;
    int ValueOnceTrained(const CyclistDataPtr& rider) const; // on a free bike if he has none
    int ValueOfFreeBike(const CyclistData& rider) const;     // what the best one would add to him
    Riders WithoutNeeded(Riders riders, const Riders& team) const;

    // Values already worked out: of riders by their ids, and of the best free bikes. A rider who is
    // tried as if he had a bike, or were trained, has that value here.
    mutable std::map<int, int> values;
    mutable std::optional<std::map<CyclistType, float>> freeBikes;
};

// Whether they fit as well as the stage recommends; if not, the player is warned at the start.
bool SuitStage(const StageWishes::Riders& riders, const EtapeStaticData& stage, int season);

// Whether one of the player's bikes can be given to a rider: those of riders at home can, too.
bool IsAnyBikeFree();

bool CanLearnMore(const CyclistDataPtr& rider); // by training

// All riders of the player who are not in this team, the strongest first.
StageWishes::Riders RidersOutside(const StageWishes::Riders& team);

} // namespace Kwy
