#include "team/ActionCards.h"

#include "data/CyclistActions.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/App.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "player/PlayerProfile.h"
#include "runtime/RunningLesson.h"
#include "team/TeamManagmentScreen.h"

namespace Kwy {

REGISTER_COMPONENT(ActionCardView);
REGISTER_COMPONENT(ActionsLevelingController);

constexpr const char* PICTURES = "generic-action-card-assets";

void ActionCardView::Wire(Wiring& w) {
    WIRE(icon, leftGround, rightGround, bandIcon, nameLabel, bandLabel, priceLabel, alone, price,
         glow, thinkingIcon);
    w.Action("CardTapped", &ActionCardView::CardTapped);
}

void ActionCardView::ShowBand(const char* sign, const std::string& text, int cash) {
    bandIcon->object->SetActive(*sign != 0);
    if (*sign)
        bandIcon->sprite = Picture::Named(sign);
    bandLabel->text = text;
    price->SetActive(cash > 0);
    priceLabel->text = std::to_string(cash);
}

// The glow shows new players where they can go on. It is brighter when an upgrade waits to be
// claimed.
void ActionCardView::Glow(bool canBeClaimed) {
    glow->SetActive(!showingForPopup &&
                    (canBeClaimed || RunningLesson::IsMandatoryTutorialInProgress() ||
                     PlayerProfile::Instance().ShouldTutorialGlowingBeShown()));
    glow->opacity = canBeClaimed ? 1 : 0.4f;
}

void ActionCardView::BuildCard(const ActionLevelingData& data, const ActionLevelStaticData* level,
                               bool forPopup) {
    action = data.StaticData.ActionType;
    showingForPopup = forPopup;
    timer = 0;
    SpriteLoader::LoadSprite(icon, PICTURES, std::string(GetActionIconName(action)));
    nameLabel->text = Localized(GetActionNameId(action, false));
    alone->SetActive(IsIndividualyRegardedAction(action));
    Glow(false);
    if (!level)
        level = data.GetCurrentLevelStaticDataAllowNull();
    if (!level)
        return;
    SpriteLoader::LoadSprite(leftGround, PICTURES, std::to_string(level->Level));
    SpriteLoader::LoadSprite(rightGround, PICTURES, std::to_string(level->Level));
    if (ActionsLevelingManager::Instance().DoesActionAtMaxLevel(data))
        ShowBand("", Localized("ID_MAX_LEVEL_TRAINING"));
    else if (forPopup)
        ShowBand("", Localized("ID_LEVEL") + " " + std::to_string(level->Level));
    else
        ShowBand("icons/upgrade",
                 Localized("ID_TRAIN_TO_LEVEL", {std::to_string(level->Level + 1)}));
}

void ActionCardView::Refresh() {
    if (const ActionLevelingData* data =
            ActionsLevelingManager::Instance().GetActionData_AllowNull(action))
        BuildCard(*data);
}

// A running upgrade shows its remaining time, and what it costs to end it now: a tap pays that at
// once.
void ActionCardView::OnUpdate() {
    if (showingForPopup)
        return;
    if (!TimeIsUp(timer, 1))
        return;
    ActionsLevelingManager& actions = ActionsLevelingManager::Instance();
    thinkingIcon->SetActive(actions.HasOngoingRequest(action));
    const ActionLevelingData* data = actions.GetActionData_AllowNull(action);
    if (!data || !data->IsUpgrading())
        return;
    const int seconds = data->RemainingTimeInSeconds();
    Glow(seconds < 1);
    if (seconds < 1)
        ShowBand("icons/check", Localized("ID_CLAIM"));
    else
        ShowBand("icons/clock", Helpers::GetTimeLeftString(seconds), data->GetSpeedUpCost());
}

void ActionCardView::CardTapped() {
    if (!showingForPopup && !ActionsLevelingManager::Instance().HasOngoingRequest(action))
        TeamManagmentScreen::TryToUpgradeAction(action);
}

// --- The page

void ActionsLevelingController::Wire(Wiring& w) {
    WIRE(cardTemplate, topCardParent, bottomCardParent);
}

void ActionsLevelingController::OnStart() {
    Build();
}

void ActionsLevelingController::Build() {
    const auto& all = ActionsLevelingManager::Instance().ActionLevelingDataList;
    for (std::size_t i = 0; i < all.size(); ++i) {
        Object& parent = i < (all.size() + 1) / 2 ? *topCardParent : *bottomCardParent;
        cardList.push_back(cardTemplate.Make(parent).Find<ActionCardView>());
        cardList.back()->BuildCard(all[i]);
    }
}

void ActionsLevelingController::Refresh() {
    for (const Ref<ActionCardView>& card : cardList)
        card->Refresh();
}

Vector2 ActionsLevelingController::GetPositionOfAction(CyclistActionType action,
                                                       float& widthOfRectangle) const {
    for (const Ref<ActionCardView>& card : cardList)
        if (card->Action() == action) {
            const auto corners = card->object->Corners();
            widthOfRectangle = (corners[2].x - corners[0].x) / App::Current().PictureSize().x;
            return (corners[0] + corners[2]) / 2;
        }
    widthOfRectangle = 0;
    return {};
}

} // namespace Kwy
