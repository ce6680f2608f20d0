#pragma once

#include "backend/model/ItemsCollection.h"
#include "sponsors/ISponsorsHandlerService.h"
#include "ui/AbstractModalController.h"

namespace Kwy {

class GenericParticleFillEffect;

// Shows what a sponsor has paid, and for what. The cash flies to its counter.
class SponsorRewardPopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "SponsorRewardPopupModal";
    void Setup(const std::string& sponsor, const ItemsCollection& rewards, SponsoredAction action);
    void onConfirm() override; // the cash flies to its counter, then the popup closes

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override; // the back key confirms, too

private:
    Task Give();

    Ref<Text> sponsorLabel, descriptionLabel;
    Ref<Image> sponsorIcon;
    Ref<Object> cashRewardParent;
    Ref<Text> cashLabel;
    Ref<GenericParticleFillEffect> cashParticles;
    int cashAmountToGive = 0;
    bool continueClicked = false;
};

} // namespace Kwy
