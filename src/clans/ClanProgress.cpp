#include "base/Numbers.h"
#include "clans/ClanGoalHistory.h"
#include "clans/ClanMemberList.h"
#include "clans/ClanMembership.h"
#include "clans/ClanPacks.h"
#include "clans/ClanSystem.h"
#include "clans/ClanWidgets.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerProfile.h"
#include "runtime/ServerTime.h"

#include <fmt/format.h>

#include <algorithm>

// The clan's goal, its progress, and the pack for it.
namespace Kwy {

namespace {

class ClanProgress : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE(contributionContainer, cannontContributeContainer, nextGoalCounter, packName,
             packImage, claimedMark, NextChestEndsCounter, personalGoalBar, clanGoalBar,
             PersonalGoalBarText, clanGoalBarText, progressPercentageFiller, riders, road,
             claimRoom, duelsRoom, duelsOnlyRoom, clanLogo, clanName, memberList, content, status);
        w.Action("Claim", &ClanProgress::ClaimReward);
        w.Action("PlayDuels", &ClanProgress::PlayOneOnOneButtonTapped);
    }

    void OnEnable() override {
        if (ClanMembership::LastSeen().info)
            Show(ClanMembership::LastSeen());
        else
            content->SetActive(false);
        if (!ClanMembership::WasSeenLately())
            UpdateClanGoal();
    }

    void OnUpdate() override {
        if (!content->IsActive())
            return;
        if (ends < ServerTime::Now() && wasRunning) {
            wasRunning = false; // the next goal has begun
            UpdateClanGoal();
        }
        ShowTimeAndWay();
    }

private:
    void UpdateClanGoal() {
        if (!content->IsActive())
            status->Wait(Bind([this] { UpdateClanGoal(); }));
        status->LookUpClan(Bind([this] {
                               Show(ClanMembership::LastSeen());
                               ShowTimeAndWay(); // the answer comes after this frame's update
                           }),
                           Bind([this] { UpdateClanGoal(); }));
    }

    void Show(const ClanMembership::Clan& clan) {
        status->Clear();
        content->SetActive(true);
        clanLogo->Show(clan.info->Info.LogoID);
        clanName->text = clan.info->Info.ClanName;
        memberList->SetData(clan.info);
        ClanGoalHistory& goals = ClanGoalHistory::Current();
        const ClanGoalData* claimable = goals.GetClanGoalWhereThereIsSomethingToClaim();
        const ClanGoalData* running = goals.RunningGoal();
        const ClanGoalData* goal = running ? running : claimable;
        wasRunning = running != nullptr;
        const bool isLate = !goal || goal->JoinedClanAfterGoalDefined;
        contributionContainer->SetActive(!isLate);
        cannontContributeContainer->SetActive(isLate);
        claimRoom->SetActive(claimable);
        duelsRoom->SetActive(claimable);
        duelsOnlyRoom->SetActive(!claimable);
        if (!goal)
            return;
        ends = goal->CurrentSprintEndTime;
        // An unclaimed pack of the last goal is shown first, since he claims it next.
        const ClanGoalData& pack = claimable ? *claimable : *goal;
        packName->text = PackName(pack.PackRewardName);
        ShowPack(packImage, pack.PackRewardName);
        claimedMark->SetActive(pack.RewardClaimed);
        ShowBar(personalGoalBar, PersonalGoalBarText, goal->CurrentFansThisSprintPersonal,
                goal->GoalFansToReachPersonal);
        ShowBar(clanGoalBar, clanGoalBarText, goal->CurrentFansThisSprintWholeClan,
                goal->GoalFansToReachWholeClan);
        const float gained =
            float(std::min(goal->CurrentFansThisSprintPersonal, goal->GoalFansToReachPersonal)) +
            float(std::min(goal->CurrentFansThisSprintWholeClan, goal->GoalFansToReachWholeClan));
        way = std::clamp(gained / std::max(1.0f, float(goal->GoalFansToReachPersonal) +
                                                     float(goal->GoalFansToReachWholeClan)),
                         0.0f, 1.0f);
    }

    static void ShowBar(const Ref<Image>& bar, const Ref<Text>& label, int gained, int required) {
        const int shown = std::min(gained, required);
        bar->fill = std::clamp(float(shown) / float(std::max(1, required)), 0.0f, 1.0f);
        label->text = GroupedText(shown) + " / " + GroupedText(required);
    }

    // The clan's riders move along the progress line and always ride at its end.
    void ShowTimeAndWay() {
        NextChestEndsCounter->text =
            Helpers::GetTimeLeftString(std::max(TimeSpan(), ends - ServerTime::Now()));
        nextGoalCounter->text = NextChestEndsCounter->text;
        ridden += (way - ridden) * std::min(1.0f, RealFrameSeconds() * 4);
        progressPercentageFiller->fill = ridden;
        // With little progress only the first rider is in view.
        constexpr float RIDER = 330;
        riders->SetPosition({std::max(RIDER, road->Area().width * ridden), riders->Position().y});
    }

    void ClaimReward() {
        ClanGoalHistory& goals = ClanGoalHistory::Current();
        ClanGoalData* goal = goals.GetClanGoalWhereThereIsSomethingToClaim();
        if (!goal)
            return;
        // In the same frame, so that both are saved together.
        goal->RewardClaimed = true;
        GiveClanPack(goal->PackRewardName,
                     "ClanGoal_" + std::to_string(goal->CurrentSprintEndTime.ticks), "ClubGoal");
        goals.Store(true);
        Phone::Current().analytics->Design("Club:ClubGoal:Claimed");
        UpdateClanGoal();
    }

    void PlayOneOnOneButtonTapped() {
        if (const Ref<KWYScreenManager> menu = KWYScreenManager::Instance())
            menu->GoToLeaguesOrMainHub(true);
    }

    Ref<Object> contributionContainer, cannontContributeContainer, claimRoom, duelsRoom,
        duelsOnlyRoom, content, riders, road, claimedMark;
    Ref<Text> nextGoalCounter, packName, NextChestEndsCounter, PersonalGoalBarText, clanGoalBarText,
        clanName;
    Ref<Image> packImage, personalGoalBar, clanGoalBar, progressPercentageFiller;
    Ref<ClanBadge> clanLogo;
    Ref<ClanMemberListController> memberList;
    Ref<ClanStatus> status;
    DateTime ends;
    bool wasRunning = false;
    float way = 0, ridden = 0; // shares of the whole line: the real progress, and the drawn one
};
REGISTER_COMPONENT(ClanProgress);

} // namespace

} // namespace Kwy
