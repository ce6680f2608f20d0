#pragma once

#include "data/RiderTables.h"
#include "engine/Component.h"
#include "engine/Names.h"
#include "ui/AbstractModalController.h"

#include <vector>

namespace Kwy {

class CardsScroller;
class TeamController;

// A jersey with its price, or with a button that puts it on.
class JerseyCardView : public Component {
public:
    void BuildCard(JerseyPtr jersey, const JerseyStaticData& worn,
                   Callback<void(const JerseyPtr&)> clicked, bool isOwned,
                   bool forConfirmationPopup);
    void UpdateState(const JerseyStaticData& worn, bool isOwned, bool forConfirmationPopup);
    const JerseyPtr& JerseyData() const { return jerseyData; }

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Image> jerseyImage;
    Ref<Text> labelName, costLabel;
    Ref<Button> actionButton;
    Ref<Object> alreadyBoughtParent, toBuyParent, alreadySelectedParent;
    JerseyPtr jerseyData;
};

// All jerseys, the cheapest first. The chosen one shows at once on all riders of the player.
class JerseyShop : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnStart() override;
    void OnEnable() override;

private:
    void updateCardPage();
    void updateCards();
    void VerifyEmptyPage();
    void CardSelected(const JerseyPtr& jersey);
    void confirmBuyCard();
    Task Buy(JerseyPtr jersey);
    void BuyFinished(const JerseyPtr& jersey, bool isBought);

    Ref<CardsScroller> scroller;
    Ref<TeamController> teamController;
    std::vector<JerseyPtr> jerseyData;
    std::vector<Ref<JerseyCardView>> cardList;
    int currentPage = 0;
    JerseyPtr jerseyBeingBought;
};

class BuyJerseyModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "BuyJerseyModal";
    void setData(const JerseyPtr& jersey);
    void Open() override;
    void onConfirm() override; // stays open until the purchase has ended

protected:
    void Wire(Wiring& w) override;

private:
    void ShowWaiting(bool isWaiting);

    Ref<JerseyCardView> toBuy;
    Ref<Text> costLabel;
    Ref<Object> loader;
};

} // namespace Kwy
