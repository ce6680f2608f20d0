#include "events/ContestWindow.h"

#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "events/CupLook.h"
#include "events/EventWindows.h"
#include "events/EventsScreen.h"
#include "events/SpecialEvents.h"
#include "menu/EventsScreens.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/DailyChallengeData.h"
#include "multiplayer/EventPanels.h"
#include "multiplayer/MultiEventData.h"
#include "multiplayer/MultiplayerMode.h"
#include "multiplayer/WeeklyScreen.h"
#include "online/OrbituneManager.h"
#include "online/SpriteLoader.h"
#include "player/ItemSums.h"
#include "player/MultiplayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "team/BikePartRewards.h"
#include "ui/AmountText.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ContestPrize);

constexpr float SECONDS_BETWEEN_READS = 3;

// --- One prize

void ContestPrize::Wire(Wiring& w) {
    WIRE(jerseyImage, rankLabel, rewardLabel, bonusLabel, coins, cash, bonus, bikeParts);
}

int ContestPrize::Prize::Amount() const {
    if (!tier)
        return 0;
    const auto soft = tier->reward.ValueOr(Globals::SOFT_KEY, 0);
    return int(soft > 0 ? soft : tier->reward.ValueOr(Globals::HARD_KEY, 0));
}

void ContestPrize::Show(const Prize& prize) {
    Helpers::SetCorrectIngameJersey(*jerseyImage, prize.rules, prize.jersey, true);
    rankLabel->text = RankText(prize.rank);
    rewardLabel->text = GroupedText(prize.Amount());
    const int soft = prize.tier ? int(prize.tier->reward.ValueOr(Globals::SOFT_KEY, 0)) : 0;
    coins->SetActive(soft > 0 || prize.Amount() == 0);
    cash->SetActive(soft == 0 && prize.Amount() > 0);
    const int more = soft > 0 ? int(WithCampBonus(prize.tier->reward, prize.staffBenefit)
                                        .ValueOr(Globals::SOFT_KEY, 0)) -
                                    soft
                              : 0;
    bonusLabel->text = "+" + GroupedText(more);
    bonus->SetActive(more > 0);
    for (std::size_t i = 0; i < bikeParts.size(); ++i)
        if (i < prize.parts.size())
            bikeParts[i]->Show(prize.parts[i]);
        else
            bikeParts[i]->SetActive(false);
}

// --- The window

void ContestWindow::Wire(Wiring& w) {
    WIRE(startView, claimView, steps, stepCoins, stepCash);
    WIRE_OPTIONAL(waiting);
    WIRE(cover, picture, goButton, claimButton, eventNameLabel, timeLeftLabel, participationsLabel,
         claimLabel, rankLabels, softLabels, hardLabels, softs, hards, partsLabels, partsRows,
         prizes);
    w.Action("Go", &ContestWindow::Go);
    w.Action("Claim", &ContestWindow::Claim);
}

void ContestWindow::OnEnable() {
    clockTimer = 0;
    isRead = false;
    ShowContest();
}

void ContestWindow::ShowContest() {
    if (!MultiplayerState().FindRecord(Section()))
        return;
    const Contest contest = Shown();
    SpriteLoader::LoadSprite(cover, "maps-default-gfx",
                             contest.picture.empty() ? picture : contest.picture);
    eventNameLabel->text = UpperCase(Localized(contest.name));
    participationsLabel->text = Helpers::WithValue(
        Localized("ID_YOUR_PARTICIPATION"), fmt::format("{}/{}", contest.races, contest.mostRaces));
    for (std::size_t i = 0; i < contest.tiers.size(); ++i) {
        const PrizeReward& tier = contest.tiers[i];
        rankLabels[i]->text = GetRanksString(tier.HighThreshold, tier.LowThreshold);
        const auto soft = tier.reward.ValueOr(Globals::SOFT_KEY, 0);
        const auto hard = tier.reward.ValueOr(Globals::HARD_KEY, 0);
        softLabels[i]->text = GroupedText(soft);
        hardLabels[i]->text = GroupedText(hard);
        softs[i]->SetActive(soft > 0);
        hards[i]->SetActive(hard > 0);
        partsLabels[i]->text = std::to_string(tier.bikeRewardsCountOverride);
        partsRows[i]->SetActive(tier.bikeRewardsCountOverride > 0);
    }
}

void ContestWindow::OnUpdate() {
    // If he has not ridden in the contest that has just ended, he sees the next one.
    if (EventsScreen* screen = object->FindAbove<EventsScreen>();
        screen && MultiplayerState().UpdateRecord(Section()))
        return screen->EventIsGone(); // without this window
    if (MultiplayerState().FindRecord(Section()) && TimeIsUp(clockTimer, 1))
        ShowTime();
    readAgainIn -= FrameSeconds();
    // A window gets its first update as soon as it is made, even if its page is out of view. No
    // time passes in it, so the places are not read yet.
    if (claimView->IsSwitchedOn() && !isRead && !isReading && readAgainIn < 0)
        ReadPlaces();
}

// After the end it takes a while until the rankings are final.
void ContestWindow::ShowTime() {
    MultiplayerStateData& state = MultiplayerState();
    const bool isKnown = ServerTime::IsUpdated(), isOver = isKnown && state.IsOver(Section()),
               isFinal = isOver && state.IsReadyToClaim(Section());
    startView->SetActive(!isFinal);
    claimView->SetActive(isFinal);
    goButton->object->SetActive(!isOver);
    TimeSpan left = state.TimeLeft(Section());
    if (const MultiplayerMode* mode = FindMultiplayerMode(Section()); mode && isOver)
        left = left + TimeSpan::FromMinutes(mode->minutesUntilClaim);
    timeLeftLabel->text = !isKnown  ? Localized("ID_LOADING")
                          : isFinal ? Localized("ID_REWARDS_TITLE")
                                    : Helpers::GetTimeLeftString(left);
    if (isOver && !isFinal)
        participationsLabel->text = CupLook::RewardsTitle() + " " + timeLeftLabel->text;
}

void ContestWindow::ReadPlaces() {
    isReading = true;
    if (waiting)
        waiting->SetActive(true);
    for (const Ref<ContestPrize>& prize : prizes)
        prize->object->SetActive(false);
    claimButton->interactable = false;
    claimLabel->text = Localized("ID_LOADING");
    readAgainIn = SECONDS_BETWEEN_READS;
    ReadFinalPlaces(Bind([this] {
                        isReading = false;
                        readAgainIn = SECONDS_BETWEEN_READS;
                        if (!MultiplayerState().FindRecord(Section()) || !WereAllRead())
                            return;
                        isRead = true;
                        ShowPrizes();
                    }),
                    Bind([this](ErrorPtr) { isReading = false; }));
}

void ContestWindow::ShowPrizes() {
    const std::vector<ContestPrize::Prize> won = Prizes();
    const bool isAnything = std::ranges::any_of(
        won, [](auto& each) { return each.Amount() > 0 || !each.parts.empty(); });
    const ItemsCollection due = Shown().stepsDue;
    if (!isAnything && due.Empty()) { // without a reward the player need not confirm anything
        Finish();
        return;
    }
    if (waiting)
        waiting->SetActive(false);
    for (std::size_t i = 0; i < prizes.size(); ++i) {
        prizes[i]->Show(won[i]);
        prizes[i]->object->SetActive(true);
    }
    steps->SetActive(!due.Empty());
    ShowAmount(*stepCoins, int(due.ValueOr(Globals::SOFT_KEY, 0)));
    ShowAmount(*stepCash, int(due.ValueOr(Globals::HARD_KEY, 0)));
    claimLabel->text = Localized("ID_CLAIM");
    claimButton->interactable = true;
}

void ContestWindow::Go() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    if (const auto menu = KWYScreenManager::Instance()) {
        Prepare(*menu);
        menu->GoTo(Screen());
    }
}

void ContestWindow::Claim() {
    SoundManager::Instance().PlaySound("CLAIM_REWARD");
    Finish();
}

// The window may already show the next event after this.
void ContestWindow::Finish() {
    claimButton->interactable = false;
    ClaimAndFinish(OrbituneManager::Instance().Bind([](bool) {
        if (const auto menu = KWYScreenManager::Instance())
            menu->refreshUI();
    }));
    if (EventsScreen* screen = object->FindAbove<EventsScreen>())
        screen->EventIsGone();
}

// --- The race of the week, and that of a single day

class WeeklyEventController : public ContestWindow {
protected:
    void Wire(Wiring& w) override {
        ContestWindow::Wire(w);
        WIRE_OPTIONAL(type);
        WIRE(eventDescriptionLabel);
    }
    void OnStart() override {
        constexpr std::pair<TournamentType, const char*> RARITIES[] = {
            {TournamentType::BRONZE_ONLY, "ID_BRONZE_EVENTS_GENERIC_DESCRIPTION"},
            {TournamentType::SILVER_ONLY, "ID_SILVER_EVENTS_GENERIC_DESCRIPTION"},
            {TournamentType::GOLD_ONLY, "ID_GOLD_EVENTS_GENERIC_DESCRIPTION"}};
        for (const auto& [kind, description] : RARITIES)
            if (kind == type)
                eventDescriptionLabel->text = Localized(description);
    }
    std::string_view Section() const override {
        return MultiplayerStateData::GetMultiEventSaveKey(type);
    }
    void Prepare(KWYScreenManager& menu) override {
        menu.Screen<WeeklyScreen>(Screen())->Setup(type);
    }
    const char* Screen() const override { return KWYScreenManager::WeeklyEventScreen; }
    std::shared_ptr<MultiEventData> Record() const {
        return MultiplayerState().GetMultiEventData(type);
    }
    Contest Shown() const override {
        const auto record = Record();
        const MultiEventStaticData* event = record->StaticData();
        if (!event)
            return {};
        Contest contest{event->EventName,
                        event->StageImage,
                        record->StageParticipations,
                        event->MaxStageParticipations,
                        event->YellowJerseyRewards,
                        ParticipationSteps::Due(event->ParticipationRewards,
                                                record->StageParticipations,
                                                record->ParticipationRewardsClaimed)};
        for (std::size_t i = 0; i < contest.tiers.size(); ++i) // he rides for all three jerseys
            for (const auto* others : {&event->GreenJerseyRewards, &event->PolkaDotJerseyRewards})
                AddItemsToItemCollection(contest.tiers[i].reward, (*others)[i].reward);
        return contest;
    }
    void ReadFinalPlaces(Callback<> done, ErrorCallback failed) override {
        Record()->FetchLeaderboardsAndRanks(true, std::move(done), std::move(failed));
    }
    bool WereAllRead() const override { return Record()->WereAllRead(); }
    std::vector<ContestPrize::Prize> Prizes() const override {
        const auto record = Record();
        std::vector<ContestPrize::Prize> prizes;
        for (const JerseyType jersey : CONTEST_JERSEYS)
            prizes.push_back({jersey, record->StaticData()->Type, record->BoardOf(jersey).Rank(),
                              record->TierWon(jersey), MultiEventData::EXTRA_TECH_REWARD_KEY});
        return prizes;
    }
    void ClaimAndFinish(Callback<void(bool)> arrived) override {
        MultiplayerState().ClaimRewardsAndFinish(type, std::move(arrived));
    }

private:
    TournamentType type = TournamentType::STANDARD;
    Ref<Text> eventDescriptionLabel;
};

REGISTER_COMPONENT(WeeklyEventController);

EVENT_WINDOW(WeeklyEventWindow){
    .order = 50,
    .icon = "icons/trophy",
    .file = "WeeklyEventWindow",
    .event = [] { return SpecialEvents::ShownEvent(MultiplayerStateData::WEEKLY_EVENT); },
    .isClaimable =
        [] { return MultiplayerState().IsClaimable(MultiplayerStateData::WEEKLY_EVENT); },
    .mayHaveWonNothing = true,
    .goThere = &EventsScreens::ScrollToWeeklyEventWindow,
};

static std::string_view OneDayEvent() {
    return MultiplayerStateData::GetMultiEventSaveKey(TournamentType::ONE_DAY_EVENT);
}

EVENT_WINDOW(OneDayEventWindow){
    .order = 55,
    .icon = "icons/trophy",
    .file = "OneDayEventWindow",
    .event = [] { return SpecialEvents::ShownEvent(OneDayEvent()); },
    .isClaimable = [] { return MultiplayerState().IsClaimable(OneDayEvent()); },
    .mayHaveWonNothing = true,
    .goThere = &EventsScreens::ScrollToOneDayEventWindow,
};

// --- The challenge of the day

class DailyChallengeController : public ContestWindow {
protected:
    std::string_view Section() const override { return MultiplayerStateData::DAILY_CHALLENGE; }
    const char* Screen() const override { return KWYScreenManager::DailyChallengeScreen; }
    std::shared_ptr<DailyChallengeData> Record() const {
        return MultiplayerState().CurrentDailyChallengeData<DailyChallengeData>();
    }
    Contest Shown() const override {
        const auto record = Record();
        const DailyChallengeStaticData* challenge = record->StaticData();
        if (!challenge)
            return {};
        return {challenge->ChallengeName,
                "",
                record->Participations,
                challenge->MaxParticipations,
                challenge->Rewards,
                ParticipationSteps::Due(challenge->ParticipationRewards, record->Participations,
                                        record->ParticipationRewardsClaimed)};
    }
    void ReadFinalPlaces(Callback<> done, ErrorCallback failed) override {
        Record()->FetchLeaderboardsAndRanks(true, std::move(done), std::move(failed));
    }
    bool WereAllRead() const override { return Record()->Board.wasRead; }
    std::vector<ContestPrize::Prize> Prizes() const override {
        const auto record = Record();
        record->SelectBikeRewards(record->Rank());
        return {{record->StaticData()->JerseyType, CompetitionType::VELMARRE_RULES_COMPETITION,
                 record->Rank(), record->RewardDataForRank(record->Rank()),
                 DailyChallengeData::STAFF_BENEFIT, record->SelectedBikeRewards}};
    }
    void ClaimAndFinish(Callback<void(bool)> arrived) override {
        MultiplayerState().ClaimDailyChallengeRewardsAndFinish(std::move(arrived));
    }
};

REGISTER_COMPONENT(DailyChallengeController);

EVENT_WINDOW(DailyChallengeWindow){
    .order = 60,
    .icon = "icons/daily-challenge",
    .file = "DailyChallengeWindow",
    .event = [] { return SpecialEvents::ShownEvent(MultiplayerStateData::DAILY_CHALLENGE); },
    .isClaimable =
        [] { return MultiplayerState().IsClaimable(MultiplayerStateData::DAILY_CHALLENGE); },
    .mayHaveWonNothing = true,
    .goThere = &EventsScreens::ScrollToDailyChallengeWindow,
};

} // namespace Kwy
