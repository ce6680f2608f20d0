#include "sponsors/SponsorRewardPopup.h"

#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "player/Neighbours.h"
#include "runtime/Globals.h"
#include "sponsors/IGameBridge.h"
#include "sponsors/SponsorsData.h"
#include "sponsors/SponsorsHandler.h"
#include "ui/widgets/GenericParticleFillEffect.h"

namespace Kwy {

REGISTER_COMPONENT(SponsorRewardPopup);

constexpr float REWARDS_ANIMATION_TIME = 2.3f;

void SponsorRewardPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(sponsorLabel, descriptionLabel, sponsorIcon, cashRewardParent, cashLabel, cashParticles);
}

void SponsorRewardPopup::Setup(const std::string& sponsor, const ItemsCollection& rewards,
                               SponsoredAction action) {
    constexpr const char* DESCRIPTIONS[] = {
        "ID_SPONSOR_REWARD_DESCRIPTION_SIGNING", "ID_SPONSOR_REWARD_DESCRIPTION_LOGIN",
        "ID_SPONSOR_REWARD_DESCRIPTION_DAILY_TASKS", "ID_SPONSOR_REWARD_DESCRIPTION_LAST_DAYS"};
    sponsorLabel->text = Localized("ID_SPONSOR_REWARD_EXPLANATION");
    descriptionLabel->text = Localized(DESCRIPTIONS[int(action)]);
    for (const auto& config : Sponsors::TheSponsors()->GetSponsorsConfigs())
        if (config->IdLabel == sponsor)
            Sponsors::Bridge().LoadSprite(sponsorIcon, config->LogoData);
    cashAmountToGive = int(rewards.ValueOr(Globals::HARD_KEY, 0));
    cashRewardParent->SetActive(cashAmountToGive > 0);
    cashLabel->text = "+" + std::to_string(cashAmountToGive);
    continueClicked = false;
    Open();
}

void SponsorRewardPopup::OnUpdate() {
    AbstractModalController::OnUpdate();
    if (HeardBack())
        onConfirm();
}

// A second tap does not wait for the cash to fly.
void SponsorRewardPopup::onConfirm() {
    Neighbours::RefreshTopBar();
    if (std::exchange(continueClicked, true))
        Close();
    else
        Start(Give());
}

Task SponsorRewardPopup::Give() {
    if (cashAmountToGive > 0) {
        cashParticles->StartAnimation(App::Current().ById("hardCurrencyLabel"), 0);
        co_await Seconds(REWARDS_ANIMATION_TIME);
    }
    Close();
}

} // namespace Kwy
