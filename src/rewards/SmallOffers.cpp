#include "career/CareerStateData.h"
#include "career/CompetitionStateData.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/AdsManager.h"
#include "rewards/RewardsService.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "team/BikeManager.h"
#include "ui/AbstractModalController.h"

#include <algorithm>

// Two small popups of the menu: one asks for the player's opinion, the other offers stamina for a
// video.
namespace Kwy {

// An invitation to answer questions outside the game. A player who opens it is paid, and not asked
// again.
class SurveyModalController : public AbstractModalController {
public:
    static constexpr const char* FILE = "SurveyPopupModal";

    // Opens if the settings name a survey and the player has come far enough.
    void CheckIfShouldAppear() {
        const GameDataManager& data = GameDataManager::Instance();
        surveyId = std::to_string(data.GetSimpleDataInt("questionaire_id", 0));
        const auto end = TryParseDate(data.GetSimpleDataString("questionaire_end_date", ""));
        const int most = std::min(data.GetSimpleDataInt("questionaire_ask_count", 0), NEVER_AGAIN);
        const std::string linkId =
            data.GetSimpleDataString("questionaire_link_localization_file", "");
        const CompetitionStatePtr race = Career().GetLastUnlockedCompetition();
        if (!end || *end <= ServerTime::Now() || AskedTimes() >= most || linkId.empty() || !race ||
            race->SeasonNumber < data.GetSimpleDataInt("questionaire_career_season", 1) ||
            race->StaticData->Order <
                data.GetSimpleDataInt("questionaire_career_competition_number", 4))
            return;
        link = Localized(linkId);
        if (link.size() < 3 || link.starts_with("ID_"))
            return;
        Open();
    }

    void Open() override {
        message->text = Localized("ID_SURVEY_TEXT", {std::to_string(PartsToGive())});
        AbstractModalController::Open();
    }

protected:
    void Wire(Wiring& w) override {
        AbstractModalController::Wire(w);
        WIRE(message);
        w.Action("OpenSurvey", &SurveyModalController::TappedOpen);
        w.Action("Later", &SurveyModalController::TappedLater);
        w.Action("Never", &SurveyModalController::TappedNever);
    }
    void OnUpdate() override {
        AbstractModalController::OnUpdate();
        if (HeardBack())
            TappedLater();
    }

private:
    static constexpr int NEVER_AGAIN = 999, MOST_DIFFERENT_PARTS = 6;

    static int PartsToGive() {
        return GameDataManager::Instance().GetSimpleDataInt("questionaire_bike_parts_reward", 20);
    }
    int AskedTimes() const { return PlayerProfile::Instance().GetSurveyShowTryCount(surveyId); }
    void End(int asked) {
        Close();
        PlayerProfile::Instance().SetSurveyShowTryCount(surveyId, asked);
    }
    void TappedLater() { End(AskedTimes() + 1); }
    void TappedNever() { End(NEVER_AGAIN); }
    void TappedOpen() {
        Phone::Current().device->OpenAddress(link);
        End(NEVER_AGAIN);
        MixedReward reward;
        reward.analyticEventType = "Survey";
        reward.bikeParts =
            BikeManager::RandomizeBikePartRewards({PartsToGive(), MOST_DIFFERENT_PARTS});
        reward.showsBikeParts = true;
        ServiceLocator::Instance().Rewards->GrantSpecificRewards(reward, {}, {},
                                                                 "Survey_" + surveyId);
    }

    Ref<Text> message;
    std::string surveyId, link;
};
REGISTER_COMPONENT(SurveyModalController);

OPENS_BY_ITSELF(SURVEY) {
    if (const auto popup = KWYScreenManager::Instance()->SurveyModal())
        popup->CheckIfShouldAppear();
}

// When stamina runs low, a watched video gives some.
class StaminaOfferModalController : public AbstractModalController {
public:
    static constexpr const char* FILE = "StaminaOfferModal";
    static bool IsDue() {
        const GameDataManager& data = GameDataManager::Instance();
        const TicketsStaticData& table = data.TourTicketStaticData;
        const PlayerProfile& profile = PlayerProfile::Instance();
        const auto tickets = float(PlayerState().TourTickets());
        const auto most = float(table.MaxTickets);
        const DateTime now = ServerTime::Now(), last = profile.GetLastStaminaOfferTime();
        const bool isLow =
            tickets <= table.AppearStaminaOffer2 * most ||
            (tickets <= table.AppearStaminaOffer1 * most && profile.ShouldShowStaminaOfferForAds());
        // A last time in the future comes from a wrong clock.
        return isLow && (last > now || last <= now - TimeSpan::FromMinutes(table.Delay));
    }

    void Setup() {
        PlayerProfile& profile = PlayerProfile::Instance();
        profile.SetStepDone("StaminaOfferShown");
        usedWatchingAds = false;
        if (!AdsManager::Instance().IsRewardedVideoAvailable())
            return;
        Open();
        profile.UpdateLastStaminaOfferTime();
    }
    void Open() override {
        const std::string amount = std::to_string(Amount());
        descriptionLabel->text = Localized("ID_STAMINA_OFFER_DESCRIPTION", {amount});
        amountLabel->text = "+" + amount;
        AbstractModalController::Open();
    }

protected:
    void Wire(Wiring& w) override {
        AbstractModalController::Wire(w);
        WIRE(descriptionLabel, amountLabel);
        w.Action("Watch", &StaminaOfferModalController::OnWatchRewardedVideoClicked);
        w.Action("Later", &StaminaOfferModalController::OnLaterClicked);
    }
    void OnUpdate() override {
        AbstractModalController::OnUpdate();
        if (HeardBack())
            OnLaterClicked();
    }

private:
    static int Amount() {
        return GameDataManager::Instance().TourTicketStaticData.StaminaToGiveForAdsOffer;
    }
    void OnWatchRewardedVideoClicked() {
        usedWatchingAds = true;
        PlayerProfile::Instance().SetShowStaminaOfferForAds(true);
        AdsManager& ads = AdsManager::Instance();
        if (!ads.IsRewardedVideoAvailable())
            return Close();
        ads.ShowRewardedAdvertisement(AdsManager::TypeOfRewardedAdvertisement::STAMINA_REFILL,
                                      PlayerProfile::Instance().Bind([popup = Ref(this)] {
                                          PlayerState().RefillTourTickets(Amount(), false);
                                          if (popup)
                                              popup->Close();
                                      }));
    }
    // After a no he is asked again only when his stamina is still lower.
    void OnLaterClicked() {
        if (!usedWatchingAds)
            PlayerProfile::Instance().SetShowStaminaOfferForAds(false);
        Close();
    }

    Ref<Text> descriptionLabel, amountLabel;
    bool usedWatchingAds = false;
};
REGISTER_COMPONENT(StaminaOfferModalController);

OPENS_BY_ITSELF(STAMINA_OFFER) {
    const auto popup = KWYScreenManager::Instance()->StaminaOfferModal();
    if (popup && StaminaOfferModalController::IsDue())
        popup->Setup();
}

} // namespace Kwy
