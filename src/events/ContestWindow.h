#pragma once

#include "data/BikePartItemReward.h"
#include "data/EventTables.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

class BikePartRewardViewWithLevel;
class KWYScreenManager;

// The reward for the player's place in one ranking.
class ContestPrize : public Component {
public:
    struct Prize {
        JerseyType jersey{};
        CompetitionType rules{};
        int rank = 0;
        const PrizeReward* tier = nullptr;     // none if the place earns nothing
        const char* staffBenefit = "";         // names the camp's benefit that adds coins
        std::vector<BikePartItemReward> parts; // random parts that were drawn for him
        int Amount() const;
    };
    void Show(const Prize& prize);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Image> jerseyImage;
    Ref<Text> rankLabel, rewardLabel, bonusLabel;
    Ref<Object> coins, cash, bonus;
    std::vector<Ref<BikePartRewardViewWithLevel>> bikeParts;
};

// The window of a contest on the events screen. While the contest runs, it shows the rewards for
// places, and its button opens the contest's own screen. Once the rankings are final, it pays the
// player's rewards.
class ContestWindow : public Component {
protected:
    struct Contest {
        std::string name, picture; // without a picture the window keeps its own
        int races = 0, mostRaces = 0;
        std::array<PrizeReward, 3> tiers;
        ItemsCollection stepsDue; // for numbers of races, paid together with those for places
    };
    // The part that differs between contests. Without a record only Section() is called.
    virtual std::string_view Section() const = 0;
    virtual const char* Screen() const = 0;
    virtual void Prepare(KWYScreenManager&) {} // called before its screen opens
    virtual Contest Shown() const = 0;
    virtual void ReadFinalPlaces(Callback<> done, ErrorCallback failed) = 0;
    virtual bool WereAllRead() const = 0;
    virtual std::vector<ContestPrize::Prize> Prizes() const = 0;
    virtual void ClaimAndFinish(Callback<void(bool)> arrived) = 0;

    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void ShowContest();
    void ShowTime();
    void ReadPlaces();
    void ShowPrizes();
    void Go();
    void Claim();
    void Finish();

    Ref<Object> startView, claimView;
    Ref<Object> steps;
    Ref<Text> stepCoins, stepCash;
    Ref<Object> waiting; // shown while the places are read and the window would be empty
    Ref<Image> cover;
    std::string picture;
    Ref<Button> goButton, claimButton;
    Ref<Text> eventNameLabel, timeLeftLabel, participationsLabel, claimLabel;
    std::vector<Ref<Text>> rankLabels, softLabels, hardLabels, partsLabels; // one for each tier
    std::vector<Ref<Object>> softs, hards, partsRows;
    std::vector<Ref<ContestPrize>> prizes;
    float clockTimer = 0, readAgainIn = 0; // seconds
    bool isReading = false, isRead = false;
};

} // namespace Kwy
