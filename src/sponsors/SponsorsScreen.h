#pragma once

#include "modules/ModuleEntryPoint.h"
#include "sponsors/IGameBridge.h"
#include "sponsors/SponsorsHandler.h"
#include "ui/AbstractScreen.h"

namespace Kwy {
class PriceLabel;
}

namespace Kwy::Sponsors {

// Part of the menu: pays for each new day, even if the player does not open the sponsors.
class SponsorsEntryPoint : public Modules::ModuleEntryPoint<SponsorsModule> {
protected:
    void OnUpdate() override;
};

// One sponsor: his rewards, and the button that signs his contract. A tap shows its details.
class SponsorMaster : public Component {
public:
    void Setup(SponsorConfigPtr sponsor, const std::string& rewardText);
    void RefreshView_Full();
    void RefreshView_TimedOnly();

protected:
    void Wire(Wiring& w) override;

private:
    std::string DetailsText() const;
    void ToggleDetails();
    void SponsorTapped();
    void CancelTapped();
    void BuildingUpgradeButtonTapped();

    Ref<Image> head, logo, rewardIcon, buildingLockImage, cancelPriceIcon;
    Ref<Text> nameLabel, descriptionLabel, maxRewardAmount, timerLabel, buildingLockLabel,
        detailsNameLabel, detailsDescription, cancelPriceLabel;
    Ref<Object> signatureImage, detailsContainer, buildingLockParent, signLabel;
    Ref<Object> signButton, cancelButton;

    SponsorConfigPtr config;
    float detailsHeight = 0; // without the button that cancels the contract
};

// All sponsors, side by side.
class SponsorsScreen : public AbstractScreen {
public:
    void TransitionIn() override;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void CreateSponsorsElements();

    Template sponsorsMainTemplate;
    Ref<Object> sponsorsParent;
    std::vector<Ref<SponsorMaster>> sponsorsElements;
    float updateTimer = 0;
};

// The rewards of all sponsors as texts, compared with the first one: "30", "50% more".
std::vector<std::string> RewardTexts(const std::vector<SponsorConfigPtr>& sponsors);

} // namespace Kwy::Sponsors
