#include "career/CareerLook.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"
#include "events/CompetitionEventData.h"
#include "events/CupLook.h"
#include "events/CupReports.h"
#include "events/MainHubSpecialEventsInfo.h"
#include "menu/DailyChallengeTutorialScenario.h"
#include "menu/HubFeatures.h"
#include "online/SpriteLoader.h"
#include "player/PlayerInventory.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "team/Wording.h"
#include "ui/ModalManager.h"

#include <array>
#include <memory>

namespace Kwy {

constexpr int CALM_LOOKS = 2; // seconds without a popup: the pauses between popups are shorter

// The cup on the hub, running or not yet claimed: that of the first slot, or else of the second. A
// tap opens the cup's own screen.
class MainHubSpecialEventsButton : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE(container, image, titleLabel, timerLabel, themeImage, logo, typeIcon, typeLabel,
             bonusIcon, bonusLabel, rarities, infoParent);
        w.Action("Clicked", &MainHubSpecialEventsButton::Clicked);
    }
    void OnStart() override { container->SetActive(false); }
    void OnUpdate() override {
        if (TimeIsUp(updateTimer, 1))
            Refresh();
    }

private:
    void Refresh() {
        const bool isAllowed = !RunningLesson::IsMandatoryTutorialInProgress() &&
                               PlayerInventory::Instance().AreEventsAvailable() &&
                               ServerTime::IsUpdated();
        if (isAllowed && !std::exchange(hasReported, true))
            CupReports::SendDue();
        const bool first = isAllowed && RefreshSlot(false);
        const bool second = isAllowed && !first && RefreshSlot(true);
        container->SetActive(first || second);
        isSecondSlotActive = second;
        static const PerRun<bool> infoHandled; // the news is shown only once in a run
        calmLooks = container->IsActive() && IsCalm() ? calmLooks + 1 : 0;
        if (calmLooks > CALM_LOOKS && !std::exchange(*infoHandled, true))
            infoParent->ShowIfNeeded(second);
    }

    // The news covers half the hub, so it comes after all popups and lessons there.
    static bool IsCalm() {
        return KWYScreenManager::ArePopupsAllowed() && !ModalManager::WasAnyShown() &&
               !*DailyChallengeTutorialScenario::TutorialStarted &&
               KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::MainScreen);
    }

    bool RefreshSlot(bool second) {
        const auto record =
            MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(second);
        if (record && record->ArePlacesFinal() && !std::exchange(wereFinalPlacesRead[second], true))
            FinishIfNothingIsWon(record);
        const std::optional<CupNow> cup = FindCup(second);
        if (!cup)
            return false;
        eventAvailableToPlay = cup->phase != CupNow::COUNTING;
        titleLabel->text = eventAvailableToPlay ? TitleOf(*cup->stage) : CupLook::RewardsTitle();
        timerLabel->text = cup->phase == CupNow::OVER ? Localized("ID_CLAN_MARKET_REQUEST_ENDED")
                                                      : Helpers::GetTimeLeftString(cup->left);
        ShowLooks(*cup->stage);
        return true;
    }

    // If the player has nothing to claim in a cup, it ends by itself, so that it does not hide the
    // next one.
    static void FinishIfNothingIsWon(const std::shared_ptr<CompetitionEventData>& cup) {
        cup->FetchCurrentLeaderboardsAndRanks(App::Current().Runner().Bind([cup] {
            const bool isHere = MultiplayerState().FindRecord(cup->Section()) == cup;
            if (isHere && cup->WereAllRead() && !cup->AreThereDailyGoalRewardsToClaim() &&
                !cup->AreThereWholeCompetitionRewardsToClaim())
                cup->ClaimRewardsAndFinish({});
        }));
    }

    static std::string TitleOf(const CompetitionEventStaticData& event) {
        return CupLook::StageName(event) + " / " + event.EndCity;
    }

    void ShowLooks(const CompetitionEventStaticData& event) {
        if (eventIdSetup == event.EventID)
            return;
        eventIdSetup = event.EventID;
        SpriteLoader::LoadSprite(image, event.ButtonImageBundleName, event.ButtonImageName);
        themeImage->color = CareerLook::HeadColor(event.Type);
        CupLook::ShowLogo(logo, event);
        const EtapeSubType kind = CupLook::KindOf(event.StageEtapeId).type;
        typeIcon->sprite = Picture::Named(CareerLook::KindIcon(kind));
        typeLabel->text = CareerLook::KindName(kind);
        constexpr const char* BONUSES[] = {"icons/coin", "icons/cash", "icons/bike"};
        bonusIcon->sprite = Picture::Named(BONUSES[std::clamp(event.RewardsHighlightType, 0, 2)]);
        bonusLabel->text = CupLook::NameOfMainReward(event);
        // The rarities of all riders that can be won, the best first.
        std::size_t place = 0;
        for (int rarity = int(LeagueCategory::MASTER); rarity >= int(LeagueCategory::BRONZE);
             --rarity)
            if (place < rarities.size() && event.MainRewardsContainCyclist(LeagueCategory(rarity)))
                rarities[place++]->sprite = Picture::Named(RarityIcon(LeagueCategory(rarity)));
        for (std::size_t i = 0; i < rarities.size(); ++i)
            rarities[i]->object->SetActive(i < place);
    }

    void Clicked() {
        if (!eventAvailableToPlay)
            return;
        SoundManager::Instance().PlaySound("MENU_SELECT");
        CupLook::OpenScreen(isSecondSlotActive);
    }

    Ref<Object> container;
    Ref<Image> image, themeImage, logo, typeIcon, bonusIcon;
    Ref<Text> titleLabel, timerLabel, typeLabel, bonusLabel;
    std::vector<Ref<Image>> rarities;
    Ref<MainHubSpecialEventsInfo> infoParent;
    std::string eventIdSetup;
    float updateTimer = 0; // seconds
    int calmLooks = 0;
    std::array<bool, 2> wereFinalPlacesRead{}; // by slot
    bool eventAvailableToPlay = true, isSecondSlotActive = false, hasReported = false;
};
REGISTER_COMPONENT(MainHubSpecialEventsButton);

HUB_PART(FRONT, HubSpecialEvents);

} // namespace Kwy
