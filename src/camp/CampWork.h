#pragma once

#include "camp/CampConfig.h"
#include "engine/Task.h"
#include "player/StateRecord.h"

#include <functional>
#include <string>
#include <vector>

namespace Kwy::CampBuilder {

// The levels whose work the player has ended, until he is owed what they bring. The backend gives a
// level, and the game what comes with it: a death in between must not lose the benefits of a
// technology for ever.
class CampWork : public Player::StateRecord {
public:
    static constexpr const char* SAVE_TAG = "CampWork";

    // Ends once it is safely stored.
    static Task Note(std::string label);
    // After each look at the camp: what has been reached is owed, each level once, and what is
    // neither reached nor under way is forgotten.
    static void Settle(const std::function<UpgradableEntityConfigPtr(const std::string&)>& find,
                       const std::function<bool(const UpgradableEntityConfig&)>& isReached,
                       const std::function<bool(const UpgradableEntityConfig&)>& isUnderWay);
    // What comes with a level, once, however often it is asked for.
    static void OweRewards(const UpgradableEntityConfig& level);

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;
    static CampWork& OfPlayer();

    std::vector<std::string> ended;
};

} // namespace Kwy::CampBuilder
