#pragma once

#include "multiplayer/OrbituneLeaguesManager.h"
#include "ui/AbstractModalController.h"

namespace Kwy {

// What leagues bring: a place in a new one, with a reward the first time, a step down, or the
// reward of a season.
class LeagueRewardsModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "LeagueRewardsModal";

    using League = OrbituneLeaguesManager::League;
    struct Occasion {
        bool isBetterReward = false; // for a new league, not for a season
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
