#include "camp/UpgradePopup.h"

#include "base/Texts.h"
#include "camp/ItemListElement.h"
#include "camp/PurchasePopup.h"
#include "data/NameHelpers.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/Neighbours.h"
#include "player/OwedRewards.h"
#include "team/PriceLabel.h"

#include <algorithm>

namespace Kwy::CampBuilder {

REGISTER_COMPONENT(UpgradePopupMaster);

constexpr Vector2 PICTURE_ROOM{520, 390}; // the largest size of a building's picture
constexpr Vector2 BOX{1520, 1000};
constexpr float BOX_WITH_A_LINE = 824, BOX_WITH_NOTHING = 688; // with a line below, and without

// Beside the picture there is a row for each thing that a level brings. If there is room left, a
// description follows.
constexpr float ROOM_FOR_ROWS = 476, HIGHEST_ROW = 120, DESCRIPTION = 140;
constexpr std::size_t ROWS_WITH_DESCRIPTION = 3;

void UpgradePopupMaster::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(box, titleLabel, levelBeforeLabel, levelIncreaseArrow, levelAfterLabel, houseParent,
         buildingImage, technologyParent, technologyImage, benefitsParent, rows, descriptionLabel,
         sentenceLabel, unlockFeatureNameLabel, requirementsParent, onlyRequirement,
         requirementsList, priceParent, priceIcon, priceLabel, upgradeTimeIcon, upgradeTimeLabel,
         startUpgradeButton, ongoingParent, timeLabel, ongoingProgressBar, speedUpUpgradeButton,
         speedupPrice, speedupCostLabel);
    speedupCostColor = speedupCostLabel->color;
    WIRE(speedupCostFreeParent, claimUpgradeButton, unlockButton, maxedLevelLabel,
         upgradeButtonTutorialHand);
    w.Action("UpgradeTriggered", &UpgradePopupMaster::UpgradeTriggered);
    w.Action("UnlockTapped", &UpgradePopupMaster::UnlockTapped);
}

void UpgradePopupMaster::SetupView(const UpgradePopupRequestMessage& message) {
    upgradeHandler = message.UpgradeHandler;
    answerCallback = message.AnswerCallback;
    form = message.ShownAs;
    askForSpeedUp = message.AskToSpeedUp;
    isForTutorial = message.IsForTutorial;
    const UpgradeViewData data(*upgradeHandler);
    ShowHead(data);
    ShowPicture(data);
    ShowBenefits(data);
    ShowFoot(data);
    upgradeButtonTutorialHand->SetActive(isForTutorial);
    const std::string event =
        std::string(upgradeHandler->IsTechnology() ? "Technologies" : "Buildings") +
        ":PopupOpen:" + (form == Form::UPGRADE ? "Upgrade:" : "Details:");
    Bridge().SendAnalytics(event + "Generic");
    Bridge().SendAnalytics(event + upgradeHandler->GetType());
}

void UpgradePopupMaster::ShowHead(const UpgradeViewData& data) {
    const bool rises = form == Form::UPGRADE && !askForSpeedUp && data.UpgradedLevel > 0;
    titleLabel->text =
        askForSpeedUp ? CampText("ID_OTHER_BUILDING_UPGRADE_ONGOING") : data.EntityName;
    levelBeforeLabel->object->SetActive(form != Form::UNLOCK && !askForSpeedUp);
    levelBeforeLabel->text =
        LowerCase(CampText("ID_LEVEL")) + " " + std::to_string(upgradeHandler->GetLevel());
    levelIncreaseArrow->SetActive(rises);
    levelAfterLabel->object->SetActive(rises);
    levelAfterLabel->text = std::to_string(data.UpgradedLevel);
}

// The building is shown in its street, as large as fits together with its flag.
void UpgradePopupMaster::ShowPicture(const UpgradeViewData& data) {
    const bool isTechnology = upgradeHandler->IsTechnology();
    houseParent->SetActive(!isTechnology);
    technologyParent->SetActive(isTechnology);
    if (isTechnology)
        return Bridge().LoadSprite(technologyImage, data.Visuals);
    Bridge().LoadPicture(data.Visuals, Bind([this](std::shared_ptr<const Picture> picture) {
                             if (!picture)
                                 return;
                             const Vector2 size = picture->Size();
                             buildingImage->sprite = picture;
                             buildingImage->object->SetSize(
                                 size * std::min(PICTURE_ROOM.x / size.x, PICTURE_ROOM.y / size.y));
                         }));
}

// Parts of bikes are on light ground, or the dark ones would be lost.
static void ShowGoods(Object& place, const Modules::BundledDataConfig& visual) {
    place.SetActive(bool(visual));
    place.ById("ground")->SetActive(!visual.BundleName.empty());
    Bridge().LoadSprite(place.ById("goods")->Get<Image>(), visual);
}

void UpgradePopupMaster::ShowBenefits(const UpgradeViewData& data) {
    benefitsParent->SetActive(form != Form::UNLOCK && !askForSpeedUp);
    unlockFeatureNameLabel->object->SetActive(form == Form::UNLOCK);
    unlockFeatureNameLabel->text = CampText(upgradeHandler->GetConfig()->UnlockFeature);
    sentenceLabel->object->SetActive(askForSpeedUp);
    sentenceLabel->text =
        ReplaceAll(ReplaceAll(CampText("ID_OTHER_BUILDING_UPGRADE_ONGOING_DETAILS"), "{1}",
                              data.EntityName),
                   "{2}", std::to_string(data.UpgradedLevel)) +
        "\n" + CampText("ID_OTHER_BUILDING_UPGRADE_ONGOING_DESC");
    const bool isDescribed = form != Form::UPGRADE || data.UpgradedLevel == 0 ||
                             data.Benefits.size() <= ROWS_WITH_DESCRIPTION;
    descriptionLabel->object->SetActive(isDescribed && !askForSpeedUp);
    descriptionLabel->text = data.Description;
    const float height = std::min(HIGHEST_ROW, (ROOM_FOR_ROWS - (isDescribed ? DESCRIPTION : 0)) /
                                                   std::max(1.0f, float(data.Benefits.size())));
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const bool isShown = i < data.Benefits.size();
        rows[i]->SetActive(isShown);
        if (!isShown)
            continue;
        rows[i]->SetSize({rows[i]->Size().x, height});
        const UpgradeCustomBenefitData& benefit = data.Benefits[i];
        const bool hasGain = form == Form::UPGRADE && !benefit.ExtraBenefit.empty();
        rows[i]->ById("nameLabel")->Get<Kwy::Text>()->text = benefit.Name;
        rows[i]->ById("benefitLabel")->Get<Kwy::Text>()->text =
            (hasGain && benefit.ExtraReplacesNormal ? "" : benefit.NormalBenefit) +
            (hasGain ? " <color=sun>" + benefit.ExtraBenefit + "</color>" : "");
        ShowGoods(*rows[i]->ById("icon"), benefit.VisualData);
        ShowGoods(*rows[i]->ById("extraIcon"),
                  form == Form::UPGRADE ? benefit.ExtraVisualData : Modules::BundledDataConfig());
    }
}

static void ShowRequirement(Object& place, const InventoryItemPtr& item) {
    place.SetActive(item != nullptr);
    if (item)
        place.Get<ItemListElement>()->Setup(
            *item, App::Current().Runner().Bind([label = item->GetIdLabel()] {
                CloseUpgradePopup();
                Neighbours::GoToCamp(label);
            }));
}

void UpgradePopupMaster::ShowRequirements(const UpgradeViewData& data) {
    const std::vector<InventoryItemPtr>& items = data.UpgradeRequirements;
    const bool isOne = items.size() == 1;
    ShowRequirement(*onlyRequirement, isOne ? items.front() : nullptr);
    for (std::size_t i = 0; i < requirementsList.size(); ++i)
        ShowRequirement(*requirementsList[i], !isOne && i < items.size() ? items[i] : nullptr);
}

void UpgradePopupMaster::ShowPrice(const Price& price) {
    priceParent->SetActive(!price.Empty());
    if (price.Empty())
        return;
    const auto& [currency, due] = *price.begin();
    priceLabel->Show(Bridge().GetStringValueWithShortcut(int(due)),
                     Bridge().GetAmountOfPlayerItemsByLabel(currency) >= int(due));
    if (const InventoryItemPtr item = Bridge().GetDatabaseItemByName(currency))
        Bridge().LoadSprite(priceIcon, item->Visual());
}

void UpgradePopupMaster::ShowFoot(const UpgradeViewData& data) {
    const bool isWork = form == Form::UPGRADE && upgradeHandler->IsCurrentlyUpgrading();
    const bool isOffer = form == Form::UPGRADE && !isWork && data.UpgradedLevel > 0;
    const bool canStart = isOffer && data.AllRequirementsAreMet;
    maxedLevelLabel->SetActive(form == Form::UPGRADE && data.UpgradedLevel == 0);
    box->SetSize({BOX.x, form == Form::DETAILS                              ? BOX_WITH_NOTHING
                         : form == Form::UPGRADE && data.UpgradedLevel == 0 ? BOX_WITH_A_LINE
                                                                            : BOX.y});
    requirementsParent->SetActive(isOffer && !canStart);
    startUpgradeButton->SetActive(canStart);
    unlockButton->SetActive(form == Form::UNLOCK);
    ongoingParent->SetActive(isWork);
    speedUpUpgradeButton->SetActive(false);
    claimUpgradeButton->SetActive(false);
    upgradeTimeIcon->SetActive(canStart);
    upgradeTimeLabel->object->SetActive(canStart);
    if (isOffer && !canStart)
        ShowRequirements(data);
    const UpgradableEntityConfigPtr next = upgradeHandler->GetNextConfig();
    ShowPrice(canStart               ? next->GetUpgradeCost()
              : form == Form::UNLOCK ? upgradeHandler->GetConfig()->UnlockPrice
                                     : Price());
    if (canStart)
        upgradeTimeLabel->text = Helpers::GetTimeLeftString(int(next->GetUpgradeTime()));
    if (isWork)
        RefreshUpgradeTime();
}

void UpgradePopupMaster::RefreshUpgradeTime() {
    const TimeSpan left = upgradeHandler->GetTimeLeft();
    const bool isDone = upgradeHandler->IsWaitingForClaim();
    const Price cost = upgradeHandler->GetSpeedupCost();
    const int cash = cost.Empty() ? 0 : int(cost.begin()->second);
    speedUpUpgradeButton->SetActive(!isDone);
    claimUpgradeButton->SetActive(isDone);
    timeLabel->text = isDone ? CampText("ID_UPGRADE_DONE") : Helpers::GetTimeLeftString(left);
    ongoingProgressBar->SetAnchors({0, 0}, {upgradeHandler->GetProgress(), 1});
    speedupPrice->SetActive(cash > 0);
    speedupCostFreeParent->SetActive(cash < 1);
    speedupCostLabel->text = std::to_string(cash);
    speedupCostLabel->color = HasMeansFor(cost) ? speedupCostColor : PriceLabel::TOO_HIGH;
}

void UpgradePopupMaster::OnUpdate() {
    AbstractModalController::OnUpdate();
    if (!upgradeHandler || !TimeIsUp(updateTimer, 1))
        return;
    if (form == Form::UPGRADE && upgradeHandler->IsCurrentlyUpgrading())
        RefreshUpgradeTime();
    // In the lesson the popup closes by itself when the building has its new level.
    if (isForTutorial && upgradeHandler->GetLevel() >= 2 && !upgradeHandler->IsCurrentlyUpgrading())
        Close();
}

// --- The player's choice

void UpgradePopupMaster::UpgradeTriggered() {
    const Callback<> answer = answerCallback;
    Close();
    answer();
}

void UpgradePopupMaster::UnlockTapped() {
    Close();
    UnlockForPrice(*upgradeHandler->GetConfig());
}

// The price is owed with the unlocking, so neither comes without the other.
void UnlockForPrice(const UpgradableEntityConfig& house) {
    if (TheCamp()->IsBuildingUnlocked(house.Type) || !CanPay(house.UnlockPrice))
        return;
    Player::OwedReward order{"CampUnlock_" + house.Type};
    order.price = ItemsCollection::FromDictionary(house.UnlockPrice.ToDictionary());
    order.source = "CampUnlock";
    order.note = house.Type;
    Bridge().ShowWaitingForServer(true);
    Player::Owe(std::move(order), App::Current().Runner().Bind([](Player::Payment payment) {
        Bridge().ShowWaitingForServer(false);
        if (payment == Player::Payment::REFUSED || payment == Player::Payment::WAITS)
            Bridge().ShowErrorPopup();
    }));
}

WHEN_PAID("CampUnlock") {
    Bridge().UnlockBuilding(reward.note.ToText(), {}, {});
    TheCamp()->StateChanged.Raise();
    co_return;
}

} // namespace Kwy::CampBuilder
