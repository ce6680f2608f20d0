#include "shop/boosters/BuyBoosterPopup.h"

#include "data/LocalizationManager.h"
#include "data/RiderTables.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "runtime/Helpers.h"
#include "runtime/RunningLesson.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/purchases/BuyQuestion.h"
#include "ui/ScreenManager.h"

#include <fmt/format.h>

#include <array>

namespace Kwy {

REGISTER_COMPONENT(BuyBoosterPopup);

namespace {

struct BoosterPack {
    int Quantity, Price, Bonus;
};

std::array<BoosterPack, 3> PacksOf(const BoosterStaticData& booster) {
    return {{{booster.Pack1Quantity, booster.Pack1Price, booster.Pack1Bonus},
             {booster.Pack2Quantity, booster.Pack2Price, booster.Pack2Bonus},
             {booster.Pack3Quantity, booster.Pack3Price, booster.Pack3Bonus}}};
}

} // namespace

void BuyBoosterPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(topLabel, descriptionLabel, boosterIcons, bonusQuantityLabels, quantityLabels, costLabels,
         costIcons, bonusColor, defaultColor, tutorialGlow);
    w.Action("BuyTapped", &BuyBoosterPopup::BuyTapped);
}

void BuyBoosterPopup::Setup(const BoosterStaticData& booster) {
    if (!BoostersManager::IsForSale(booster.Type))
        return;
    data = &booster;
    topLabel->text = Localized("ID_BUY_BOOSTER_POPUP_TITLE", {Localized(booster.TitleId)});
    descriptionLabel->text = DescriptionOf(booster);
    for (const Ref<Image>& icon : boosterIcons)
        LoadCorrectIcon(icon, booster.Type);
    const auto packs = PacksOf(booster);
    for (std::size_t i = 0; i < packs.size(); ++i) {
        const bool hasBonus = packs[i].Bonus > 0;
        quantityLabels[i]->text = "x" + std::to_string(packs[i].Quantity);
        costLabels[i]->text = std::to_string(packs[i].Price);
        bonusQuantityLabels[i]->text =
            Localized(hasBonus ? "ID_BOOSTERS_BONUS" : "ID_BOOSTERS_DEFAULT_PRICE",
                      {std::to_string(packs[i].Bonus)});
        bonusQuantityLabels[i]->color = hasBonus ? bonusColor : defaultColor;
    }
    const bool isLesson = RunningLesson::IsMandatoryTutorialInProgress();
    if (isLesson)
        costLabels.front()->text = Localized("ID_FREE");
    costIcons.front()->SetActive(!isLesson);
    tutorialGlow->SetActive(isLesson);
    buttonClose->object->SetActive(!isLesson);
    ScreenManager::Instance()->OpenInteractiveElement(this);
}

void BuyBoosterPopup::BuyTapped(std::string number) {
    const std::size_t index = number == "2" ? 1 : number == "3" ? 2 : 0;
    const BoosterPack pack = PacksOf(*data)[index];
    AskToBuy(fmt::format("{}x {}", pack.Quantity, Localized(data->TitleId)), pack.Price,
             Bind([this, index] { Buy(index); }));
}

void BuyBoosterPopup::Buy(std::size_t index) {
    const BoosterPack pack = PacksOf(*data)[index];
    const auto close = Bind([this] { Close(); });
    Helpers::ShowWaitingPopup(true);
    BoostersManager::Instance().GiveBoosters(data->Type, pack.Quantity, pack.Price, close, close);
}

} // namespace Kwy
