#pragma once

#include "base/Dates.h"
#include "data/RewardTables.h"
#include "player/StateRecord.h"

#include <initializer_list>
#include <vector>

namespace Kwy {

// How close the game is to asking the player for stars again, and whether he has answered before.
class RateAppConditions : public Player::StateRecord {
public:
    static RateAppConditions& Current(); // don't keep the reference: a login creates a new record

    struct Condition {
        RateAppConditionType type = RateAppConditionType::GAMEPLAY_WIN_SUM;
        DateTime LastTriggerTime = DateTime::From({2000, 1, 1});
        int CurrentConditionValue = 0;
    };
    bool AppRatedDontShowAnymore = false;
    int TappedLaterCount = 0;
    std::vector<Condition> ConditionsData;

    Condition& Of(RateAppConditionType type); // new ones begin at 0
    // Whether one of these is due now. It then begins again, and others stay quiet for a while.
    bool TakeDue(std::initializer_list<RateAppConditionType> types);

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;
};

} // namespace Kwy
