#pragma once

#include "multiplayer/OrbituneLeaguesManager.h"
#include "ui/AbstractModalController.h"

namespace Kwy {

// What leagues bring: a place in a new one, with the reward for whoever gets there first, a step
// down, or the reward of a season.
class LeagueRewardsModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "LeagueRewardsModal";

    using League = OrbituneLeaguesManager::League;
    struct Occasion {
        bool isBetterReward = false; // a new league, no season
        bool wasDemoted = false;
        bool hadNoLeague = false;
    };
    // Opens it; `clicked` runs when the player confirms.
    void Setup(Callback<> clicked, const std::shared_ptr<League>& league,
               const OrbituneLeagueReward& reward, Occasion occasion);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override; // the back key confirms: there is nothing to refuse

private:
    Ref<Text> titleLabel, descriptionLabel, softCurrencyLabel, hardCurrencyLabel;
    Ref<Object> laurels, softReward, hardReward, confetti;
    Ref<Image> badge;
};

} // namespace Kwy
