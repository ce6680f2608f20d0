#pragma once

#include "camp/CampConfig.h"
#include "engine/Task.h"
#include "player/StateRecord.h"

#include <functional>
#include <string>
#include <vector>

namespace Kwy::CampBuilder {

// Levels whose upgrade the player has ended, until their rewards are owed to him. The backend gives
// the level and the game its rewards, so the game must remember them even if it dies in between.
class CampWork : public Player::StateRecord {
public:
    static constexpr const char* SAVE_TAG = "CampWork";

    // Ends once the disk has saved the record, or has refused it.
    static Task Note(std::string label);
    // Called after each read of the camp. For levels that are reached, it owes the rewards once.
    // Levels that are neither reached nor being built are removed.
    static void Settle(const std::function<UpgradableEntityConfigPtr(const std::string&)>& find,
                       const std::function<bool(const UpgradableEntityConfig&)>& isReached,
                       const std::function<bool(const UpgradableEntityConfig&)>& isUnderWay);
    // Owes the rewards of a level. They are paid once, even if it is called several times.
    static void OweRewards(const UpgradableEntityConfig& level);

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;
    static CampWork& OfPlayer();

    std::vector<std::string> ended;
};

} // namespace Kwy::CampBuilder
