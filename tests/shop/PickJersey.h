#pragma once

#include "base/Find.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "shop/ui/JerseyShop.h"

#include <vector>

namespace Kwy {

// Taps the first jersey that costs something and is none of these, and returns its id. The shop
// then asks whether he means it.
inline int PickJersey(const std::vector<int>& others = {}) {
    for (const JerseyCardView* card : App::Current().FindAll<JerseyCardView>()) {
        const JerseyPtr& jersey = card->JerseyData();
        if (!jersey || jersey->Cost <= 0 || Contains(others, jersey->JerseyDataId))
            continue;
        card->object->ById("actionButton")->Get<Button>()->clicked.Raise();
        return jersey->JerseyDataId;
    }
    return 0;
}

} // namespace Kwy
