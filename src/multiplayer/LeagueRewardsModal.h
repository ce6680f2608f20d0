#pragma once

#include "multiplayer/OrbituneLeaguesManager.h"
#include "ui/AbstractModalController.h"

namespace Kwy {

// The popup for a new league, with a reward the first time, for a step down, and for the reward of
// a season.
class LeagueRewardsModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "LeagueRewardsModal";

    using League = OrbituneLeaguesManager::League;
    struct Occasion {
        bool isBetterReward = false; // for a new league, not for a season
        bool wasDemoted = false;
        bool hadNoLeague = false;
    };
    // Fills and opens it; `clicked` runs when the player confirms.
    void Setup(Callback<> clicked, const std::shared_ptr<League>& league,
               const OrbituneLeagueReward& reward, Occasion occasion);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override; // the back key confirms, since nothing can be refused

private:
    Ref<Text> titleLabel, descriptionLabel, softCurrencyLabel, hardCurrencyLabel;
    Ref<Object> laurels, softReward, hardReward, confetti;
    Ref<Image> badge;
};

} // namespace Kwy
