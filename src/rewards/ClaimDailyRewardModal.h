#pragma once

#include "engine/Geometry.h"
#include "ui/AbstractModalController.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

class Picture;
struct DailyRewardData;

// One of the seven days in a row.
class DailyRewardEntry : public Component {
public:
    void Setup(const DailyRewardData& row);
    void SetState(bool isActiveDay, bool isClaimed, bool activeTomorrow);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void RefreshExtraReward(bool activeTomorrow);

    Ref<Text> Title, RewardValue, extraRewardLabel;
    Ref<Image> Icon, Glow, extraRewardIcon;
    Ref<Object> plainGround, activeGround, Checkmark, extraRewardParent;
    Ref<Object> extraRewardIconBg; // behind dark parts, which would not show on the dark background
    Color activeGlow, plainGlow;
    int day = 0;
    bool isActiveDay = false, isClaimed = false;
};

// Today's present among the seven in a row, and three small ones: the player picks one of them for
// tomorrow.
class ClaimDailyRewardModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "ClaimDailyRewardModal";

    // Called by the hub. Does nothing while a lesson forbids it.
    static void DailyRewardClicked();

    void ShowDays(); // shows the current state
    void Open() override;
    void onConfirm() override;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void RefreshSlots();
    void SlotSelected(std::string slotId);
    Task Claim();
    void StopLoadingAndRestoreButton(bool canClaim);

    Ref<Text> Message, Inducement, buttonLabel, pickLabel;
    Ref<Object> loader, tutorialGlowing;
    std::vector<Ref<DailyRewardEntry>> dailyRewardEntries;
    std::vector<Ref<Object>> extraParents, selectedStates;
    std::vector<Ref<Text>> extraQuantities;
    std::vector<Ref<Image>> extraIcons;
    int dayShown = 0;   // 0: not known yet; a new one lays out everything again
    bool isDue = false; // whether today's present can be claimed
    bool isClaiming = false;
};

} // namespace Kwy
