#include "team/RiderLook.h"

#include "engine/SceneFile.h"
#include "player/PlayerStateData.h"

namespace Kwy {

RiderColors DressedIn(const JerseyPtr& jersey) {
    RiderColors colors;
    if (!jersey || jersey->JerseyColors.size() < 2)
        return colors;
    colors.jersey = colors.helmet = jersey->JerseyColors[0];
    colors.second = jersey->JerseyColors[1];
    colors.pattern = jersey->JerseyPatternId == 2   ? JerseyPattern::SLASH
                     : jersey->JerseyPatternId == 3 ? JerseyPattern::RIDGE
                                                    : JerseyPattern::BAND;
    return colors;
}

RiderColors ColorsOfOwnRider(const CyclistStaticData& rider) {
    constexpr const char* PAINTS[CYCLIST_TYPES] = {
        "chalk", "berry", "chalk", "cobalt", "ember", "violet", "teal", "leaf", "profile-yellow"};
    RiderColors colors = DressedIn(PlayerState().PlayerDefinedTeamJersey());
    colors.skin = rider.Skin;
    colors.bike = Theme::ColorNamed(PAINTS[std::size_t(rider.Type) % CYCLIST_TYPES]);
    return colors;
}

} // namespace Kwy
