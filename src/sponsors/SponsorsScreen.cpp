#include "sponsors/SponsorsScreen.h"

#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/SceneFile.h"
#include "engine/Widgets.h"
#include "menu/HubFeatures.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "sponsors/IGameBridge.h"
#include "ui/GenericPopups.h"

#include <fmt/format.h>

#include <cmath>

namespace Kwy::Sponsors {

REGISTER_COMPONENT(SponsorsEntryPoint);
REGISTER_COMPONENT(SponsorMaster);
REGISTER_COMPONENT(SponsorsScreen);

constexpr float DETAILS_HEAD = 112 + 36, CANCEL_BUTTON = 148; // with their margins

// Shown on buttons that lead to the sponsors, while there is no contract.
HUB_BADGE(SponsorsScreen) {
    return TheSponsors() ? TheSponsors()->GetAmountOfSponsorContractsThatCanBeSigned() : 0;
}

// --- Start of the menu

void SponsorsEntryPoint::OnUpdate() {
    ModuleEntryPoint::OnUpdate();
    if (initialized || !GameDataManager::Instance().isDynamicDataLoaded)
        return;
    if (!TheSponsors()) {
        AddServices();
        ServiceLocator::Instance().AssignSponsorHandlerService(std::make_shared<SponsorsHandler>());
    }
    if (!ServerTime::IsUpdated()) // by the phone's own clock the contract might seem to be over
        return;
    initialized = true;
    TheSponsors()->PayLastDays();
    if (!TheSponsors()->IsItNewDayOfYearForSponsorContract())
        return;
    TheSponsors()->GrantSponsorReward(SponsoredAction::LOGIN);
    TheSponsors()->SetNewDayOfYearForSponsorContract();
}

// --- A sponsor

void SponsorMaster::Wire(Wiring& w) {
    WIRE(head, logo, signatureImage, nameLabel, descriptionLabel, rewardIcon, maxRewardAmount,
         timerLabel, signButton, signLabel, detailsContainer, detailsNameLabel, detailsDescription,
         cancelButton, cancelPriceLabel, cancelPriceIcon, buildingLockParent, buildingLockLabel,
         buildingLockImage);
    w.Action("ToggleDetails", &SponsorMaster::ToggleDetails);
    w.Action("SponsorTapped", &SponsorMaster::SponsorTapped);
    w.Action("CancelTapped", &SponsorMaster::CancelTapped);
    w.Action("BuildingUpgradeButtonTapped", &SponsorMaster::BuildingUpgradeButtonTapped);
}

void SponsorMaster::Setup(SponsorConfigPtr sponsor, const std::string& rewardText) {
    config = std::move(sponsor);
    if (const auto color = Theme::Current().FindColor(config->LogoData.ResourceName))
        head->color = *color;
    Bridge().LoadSprite(logo, config->LogoData);
    nameLabel->text = Localized(config->NameLocId);
    descriptionLabel->text = Localized(config->DescriptionLocId);
    maxRewardAmount->text = rewardText;
    if (const auto reward = Bridge().GetDatabaseItemByName(config->RewardType))
        Bridge().LoadSprite(rewardIcon, reward->Visual());
    detailsNameLabel->text = Localized(config->NameLocId);
    detailsDescription->text = DetailsText();
    detailsHeight =
        DETAILS_HEAD + WishedTextSize(detailsDescription->text, detailsDescription->style,
                                      detailsDescription->object->Area().width)
                           .y;
    for (const auto& [currency, due] : config->CancelationPrice) {
        cancelPriceLabel->text = Bridge().GetStringValueWithShortcut(int(due));
        if (const auto item = Bridge().GetDatabaseItemByName(currency))
            Bridge().LoadSprite(cancelPriceIcon, item->Visual());
    }
    buildingLockLabel->text = Bridge().GetBuildingRequirementText(config->BuildingRequirement);
    Bridge().LoadSprite(buildingLockImage, Bridge().GetBuildingVisual(config->BuildingRequirement));
    RefreshView_Full();
}

std::string SponsorMaster::DetailsText() const {
    std::string text =
        Helpers::WithValue(Localized("ID_DURATION"),
                           fmt::format("{} {}", config->TimeLenghtInDays, Localized("ID_DAYS")));
    const std::pair<std::uint32_t, const char*> rows[] = {
        {config->RewardQuantity_Instant, "ID_SPONSOR_WHEN_YOU_SIGN"},
        {config->RewardQuantity_EverydayAlways, "ID_SPONSOR_EVERYDAY_NO_LOGIN_REQ"},
        {config->RewardQuantity_EverydayDailyTask, "ID_SPONSOR_DAILY_TASKS"},
        {config->RewardsForDaysInARow(), "ID_SPONSOR_EXTRA_DAYS2"}};
    for (const auto& [amount, id] : rows)
        if (amount > 0)
            text += fmt::format("\n - <indent=7%>{} {} {}</indent>", Localized("ID_GET"),
                                Bridge().GetStringValueWithShortcut(int(amount)), Localized(id));
    return text + "\n\n<color=mist>" + Localized(config->DetailsLocId) + "</color>";
}

void SponsorMaster::RefreshView_Full() {
    RefreshView_TimedOnly();
    detailsContainer->SetActive(false);
}

void SponsorMaster::RefreshView_TimedOnly() {
    const SponsorConfigPtr current = TheSponsors()->GetSigned();
    const bool isSigned = current == config;
    signatureImage->SetActive(isSigned);
    timerLabel->object->SetActive(isSigned);
    if (isSigned)
        timerLabel->text = Localized("ID_SPONSOR_CONTRACT_ENDS_IN") + "\n<size=62><color=ink>" +
                           Helpers::GetTimeLeftString(Bridge().GetSignedSponsorshipEndDate() -
                                                      Bridge().GetCurrentTime()) +
                           "</color></size>";
    signButton->SetActive(!current);
    signLabel->SetActive(current && !isSigned);
    const bool canCancel = isSigned && config->IsCancelable;
    cancelButton->SetActive(canCancel);
    detailsContainer->SetSize(
        {detailsContainer->Size().x, detailsHeight + (canCancel ? CANCEL_BUTTON : 0)});
    buildingLockParent->SetActive(
        !isSigned && !Bridge().DoesPlayerHaveBuildingOrHigher(config->BuildingRequirement));
}

void SponsorMaster::ToggleDetails() {
    detailsContainer->SetActive(!detailsContainer->IsSwitchedOn());
}
void SponsorMaster::SponsorTapped() {
    TheSponsors()->Sign(*config);
    detailsContainer->SetActive(false);
}
void SponsorMaster::CancelTapped() {
    const std::string question = Localized("ID_SPONSOR_CANCEL_QUESTION", {cancelPriceLabel->text});
    const auto menu = KWYScreenManager::Instance();
    menu->ConfirmModal()->Setup(detailsNameLabel->text, question, Localized("ID_SPONSOR_CANCEL"),
                                Localized("ID_CANCEL_BTN"), Bind([](bool isSure) {
                                    if (isSure)
                                        TheSponsors()->Cancel();
                                }),
                                {.showCloseButton = true});
    detailsContainer->SetActive(false);
}
void SponsorMaster::BuildingUpgradeButtonTapped() {
    Bridge().SponsorRequirementTapped(config->BuildingRequirement);
}

// --- All sponsors

std::vector<std::string> RewardTexts(const std::vector<SponsorConfigPtr>& sponsors) {
    std::vector<std::string> texts;
    std::uint32_t reference = 0; // the rewards per day of the first sponsor that pays anything
    for (const SponsorConfigPtr& sponsor : sponsors) {
        const std::uint32_t total = sponsor->MostRewards(),
                            aDay = total / std::uint32_t(std::max(1, sponsor->TimeLenghtInDays));
        if (reference == 0) {
            texts.push_back(Bridge().GetStringValueWithShortcut(int(total)));
            reference = aDay;
            continue;
        }
        const int more = int(Up(float(aDay) / float(reference) * 100 - 100)) / 5 * 5;
        texts.push_back(
            fmt::format("{}% {}", more, Localized(more > 0 ? "ID_MORE" : "ID_LESS")) +
            (more > 0 ? "\n<size=42>" + Localized("ID_THAN_THE_FIRST") + "</size>" : ""));
    }
    return texts;
}

void SponsorsScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(sponsorsMainTemplate, sponsorsParent);
}

void SponsorsScreen::TransitionIn() {
    AbstractScreen::TransitionIn();
    if (!TheSponsors())
        return;
    if (sponsorsElements.empty())
        CreateSponsorsElements();
    for (const Ref<SponsorMaster>& sponsor : sponsorsElements)
        sponsor->RefreshView_Full();
}

void SponsorsScreen::CreateSponsorsElements() {
    const std::vector<SponsorConfigPtr> sponsors = TheSponsors()->GetSponsorsConfigs();
    const std::vector<std::string> rewards = RewardTexts(sponsors);
    for (std::size_t i = 0; i < sponsors.size(); ++i) {
        SponsorMaster& card = *sponsorsMainTemplate.Make(*sponsorsParent).Get<SponsorMaster>();
        card.Setup(sponsors[i], rewards[i]);
        sponsorsElements.push_back(&card);
    }
}

// The contract may end while the screen is open.
void SponsorsScreen::OnUpdate() {
    if (!TimeIsUp(updateTimer, 0.25f))
        return;
    for (const Ref<SponsorMaster>& sponsor : sponsorsElements)
        sponsor->RefreshView_TimedOnly();
}

} // namespace Kwy::Sponsors
