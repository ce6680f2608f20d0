#include "team/TeamController.h"

#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Motion.h"
#include "engine/RiderPicture.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "online/Neighbours.h"
#include "online/SpriteLoader.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/SoundManager.h"
#include "team/BikeManager.h"
#include "team/ChangeCardsModalController.h"
#include "team/CyclistCardView.h"
#include "team/PriceLabel.h"
#include "team/ReplacementController.h"
#include "team/RiderLook.h"
#include "team/SellingRules.h"
#include "team/TeamSelectionWidget.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(TeamsetButton);
REGISTER_COMPONENT(TeamController);

namespace {

constexpr float PANEL_SECONDS = 0.5f, OFF_SCREEN = 1536;
constexpr float CARD_SECONDS = 0.2f, CARD_DELAY = 0.06f;
constexpr float RATING_SECONDS = 2, RATING_SPEED = 5;

int& SelectedTeam() {
    return MultiplayerState().SelectedTeamNumber;
}

} // namespace

void TeamsetButton::Wire(Wiring& w) {
    WIRE(button, normalState, highlightState, lockState, levelStar, levelLabel, label);
}

void TeamsetButton::SetNumber(int number) {
    for (const Ref<Text>& one : label)
        one->text = std::to_string(number);
}

void TeamsetButton::Show(const Ref<Object>& state, bool active) {
    for (const Ref<Object>& one : {normalState, highlightState, lockState})
        one->SetActive(one == state);
    levelStar->SetActive(false);
    button->interactable = active;
}

void TeamsetButton::toPossibleUnlock(const std::string& neededLevel) {
    Show(normalState, true);
    levelStar->SetActive(true);
    levelLabel->text = neededLevel;
}

void TeamController::Wire(Wiring& w) {
    WIRE(cardTemplate, buttonList);
    WIRE_OPTIONAL(replacmentController, AutoBuild, teamNameLabel, averageLabel);
    WIRE(requiredLevelLabel, requiredLevelLongLabel, hardPriceLabel, softPriceLabel);
    WIRE_OPTIONAL(flagImage, jerseyImage);
    WIRE(mainGroup, middlePanel, replacePanel);
    WIRE_OPTIONAL(flagSelection, jerseyShop);
    WIRE(teamListPanel, buttonBar);
    WIRE_OPTIONAL(ratingPanel, averageFill);
    WIRE(unlockPanel, hardBuyButton, softBuyButton);
    WIRE_OPTIONAL(editNameIcon, objectsToHideForLockedTeamset);
    w.Action("BackToTeam", &TeamController::BackToTeam);
    w.Action("CloseClicked", &TeamController::CloseClicked);
    w.Action("ToFlagSelection", &TeamController::ToFlagSelection);
    w.Action("ToJerseyShop", &TeamController::ToJerseyShop);
    w.Action("TeamNameTapped", &TeamController::TeamNameTapped);
    w.Action("openUnlockModal", &TeamController::openUnlockModal);
}

void TeamController::OnStart() {
    if (AutoBuild)
        Build();
}

void TeamController::OnEnable() {
    updateCards();
}

void TeamController::updateCards() {
    const std::vector<CyclistDataPtr> riders = GetCurrentCyclists();
    for (std::size_t i = 0; i < cardList.size() && i < riders.size(); ++i)
        Show(i, riders[i]);
}

void TeamController::Build() {
    if (Built)
        return;
    Built = true;
    BikeManager::Instance().Arrived.Add(Bind([this] { FullRefresh(); }));
    unlockPanel->SetActive(false);
    if (teamNameLabel)
        ShowOwner();
    for (const Ref<Object>& view : {flagSelection, jerseyShop, replacePanel})
        if (view)
            view->SetActive(false);
    MakeCards();
    for (std::size_t i = 0; i < buttonList.size(); ++i) {
        buttonList[i]->SetNumber(int(i) + 1);
        buttonList[i]->button->clicked = Bind([this, i] {
            SoundManager::Instance().PlaySound("MENU_SELECT");
            changeTeam(int(i));
            toSortRecommended = true;
            RefreshCompatibilityBar();
        });
    }
    buttonBar->SetActive(!teamsetsShouldBeHidden);
    ShowCards();
    changeTeam(SelectedTeam());
}

void TeamController::ShowOwner() {
    teamNameLabel->text = PlayerProfile::Instance().UniqueTeamName();
    if (PlayerProfile::Instance().GetNationality().value_or("").empty())
        PlayerState().SetPlayerDefinedTeamNationality(PlayerState().PlayerDefinedTeamNationality());
    ChangeFlagButton(PlayerState().PlayerDefinedTeamNationality());
    if (const auto jersey = PlayerState().PlayerDefinedTeamJersey())
        ChangeJerseyButton(*jersey);
    editNameIcon->SetActive(!PlayerProfile::Instance().WasNameChanged());
    // The pen is placed after the end of the name.
    const Object& name = *teamNameLabel->object;
    constexpr float GAP = -20; // between the name and the area of the pen that takes taps
    editNameIcon->SetPosition(
        {name.Position().x + std::min(teamNameLabel->Width(), name.Area().width) + GAP,
         editNameIcon->Position().y});
}

void TeamController::MakeCards() {
    for (int slot = 0; slot < TeamData::CYCLISTS; ++slot) {
        CyclistCardView* card = cardTemplate.Make(*teamListPanel).Find<CyclistCardView>();
        card->IsInTeamset = true;
        card->tapButton->clicked = Bind([this, slot] {
            SoundManager::Instance().PlaySound("MENU_SELECT");
            selectCard(slot);
        });
        cardList.push_back(card);
    }
}

// --- Who is shown

TeamDataPtr TeamController::GetCurrentTeam() const {
    const auto& teams = PlayerState().TeamDataList;
    const std::size_t selected = std::size_t(SelectedTeam());
    return selected < teams.size() ? teams[selected] : nullptr;
}

std::vector<CyclistDataPtr> TeamController::GetCurrentCyclists() const {
    const TeamDataPtr team = GetCurrentTeam();
    return team ? team->Cyclists : std::vector<CyclistDataPtr>{};
}

void TeamController::Show(std::size_t slot, const CyclistDataPtr& rider) {
    CyclistCardView& card = *cardList[slot];
    card.buildCard(rider);
    if (isForCareer) {
        card.HideAllStates();
        card.ShowBottomLevelValue();
        if (!rider->BikeData() && PlayerInventory::Instance().GetOwnedCyclist(rider->CyclistId()))
            card.ShowMissingBike();
        if (!isCyclistEventTeam) {
            card.ShowEnergy();
            card.UpdateEnergy(rider->Energy / CyclistData::MAX_ENERGY, 0, 0);
        }
    }
    if (RiderPicture* picture = cardList[slot]->object->Parent()->Find<RiderPicture>())
        picture->pose.colors = ColorsOfOwnRider(*rider->StaticData);
}

void TeamController::ShowCards() {
    teamListPanel->SetActive(true);
    const std::vector<CyclistDataPtr> riders = GetCurrentCyclists();
    for (std::size_t i = 0; i < cardList.size() && i < riders.size(); ++i) {
        Show(i, riders[i]);
        Tween::Opacity(*cardList[i]->object, 1, CARD_SECONDS)
            .InRealTime()
            .From(0)
            .Delay(CARD_DELAY * float(i));
    }
}

// Only cards that get another rider fade in anew, since the others may still be fading in.
void TeamController::UpdateCardList() {
    updateAverage();
    const std::vector<CyclistDataPtr> riders = GetCurrentCyclists();
    for (std::size_t i = 0; i < cardList.size() && i < riders.size(); ++i) {
        const bool isNew = cardList[i]->cyclistModel != riders[i];
        Show(i, riders[i]);
        Object& card = *cardList[i]->object;
        if (isNew)
            Tween::Opacity(card, 1, CARD_SECONDS).InRealTime().From(0).Delay(CARD_DELAY * float(i));
    }
}

void TeamController::HideCards() {
    for (const Ref<CyclistCardView>& card : cardList)
        card->object->opacity = 0;
}

void TeamController::GlowCardOnSlot(int slot, bool glow) {
    if (slot >= 0 && slot < int(cardList.size()))
        cardList[slot]->GlowCard(glow);
}

// --- Teams

void TeamController::changeTeam(int team, bool fromRefresh) {
    changeTeamSetCallback();
    SelectedTeam() = team;
    UpdateButtons();
    const bool isUnlocked = team < PlayerState().LastUnlockedTeamSlot();
    unlockPanel->SetActive(!isUnlocked);
    teamListPanel->SetActive(isUnlocked);
    if (ratingPanel)
        ratingPanel->SetActive(isUnlocked);
    for (const Ref<Object>& one : objectsToHideForLockedTeamset)
        one->SetActive(isUnlocked);
    if (!isUnlocked) {
        constexpr float RISES = 15, SECONDS = 0.4f;
        Tween::CompleteAll(*unlockPanel);
        const Vector2 place = unlockPanel->Position();
        Tween::Position(*unlockPanel, place, SECONDS)
            .InRealTime()
            .With(Ease::OUT_BACK)
            .From(place + Vector2{0, RISES});
        return;
    }
    if (isForCareer)
        BringRaceInLine();
    UpdateCardList();
    if (!fromRefresh)
        TriggerFullRefresh();
}

// The career's current race takes over the riders of the chosen team, place by place. A team that
// the player does not have yet can't race.
void TeamController::BringRaceInLine() {
    if (SelectedTeam() >= PlayerState().LastUnlockedTeamSlot())
        return;
    const auto race = Career().GetCurrentCompetition();
    const TeamDataPtr team = TeamController::GetCurrentTeam();
    if (race && team && race->TakeRidersOf(*team))
        race->SaveDynamicData();
}

void TeamController::FullRefresh() {
    if (Built)
        changeTeam(SelectedTeam(), true);
}

void TeamController::TriggerFullRefresh() {
    if (const auto drawer = TeamSelectionWidget::InScene(); drawer && drawer->Drives() != this)
        drawer->FullRefresh();
}

void TeamController::UpdateButtons() {
    UpdateUnlockPanel();
    const int unlocked = PlayerState().LastUnlockedTeamSlot();
    for (int i = 0; i < int(buttonList.size()); ++i)
        if (i == SelectedTeam())
            buttonList[i]->toHighlight();
        else if (i > unlocked)
            buttonList[i]->toLock();
        else
            i == unlocked ? buttonList[i]->toPossibleUnlock(requiredLevelLabel->text)
                          : buttonList[i]->toNormal();
    buttonBar->SetActive(!teamsetsShouldBeHidden);
}

void TeamController::UpdateUnlockPanel() {
    const LevelStaticData& levels = GameDataManager::Instance().LevelStaticData;
    const int next = PlayerState().LastUnlockedTeamSlot();
    const std::string level = std::to_string(levels.GetPlayerLevelNeededToUnlockTeamSlot(next) + 1);
    requiredLevelLabel->text = level;
    requiredLevelLongLabel->text =
        Localized("ID_XP_LEVEL_REQUIRED", {"<color=sun>" + level + "</color>"});
    const int cash = levels.GetHardCurrencyNeededToUnlockTeamSlot(next);
    hardBuyButton->SetActive(cash > 0);
    softBuyButton->SetActive(cash <= 0);
    const int coins = levels.GetSoftCurrencyNeededToUnlockTeamSlot(next);
    const PlayerInventory& inventory = PlayerInventory::Instance();
    hardPriceLabel->Show(cash, cash <= inventory.HardCurrencyAmount());
    softPriceLabel->Show(coins, coins <= inventory.SoftCurrencyAmount());
}

void TeamController::openUnlockModal() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    if (SelectedTeam() < PlayerState().LastUnlockedTeamSlot()) // a new level has just unlocked it
        return changeTeam(SelectedTeam());
    const auto refused = [] { Helpers::ShowNotEnoughFundsPopup(Globals::HARD_KEY); };
    if (!PlayerState().IsNextTeamSlotAffordable())
        return refused();
    PlayerState().BuyNextTeamSlot(Bind([this] {
                                      SoundManager::Instance().PlaySound("BUY");
                                      if (const auto menu = KWYScreenManager::Instance())
                                          menu->refreshUI();
                                      changeTeam(PlayerState().LastUnlockedTeamSlot() - 1);
                                  }),
                                  Bind([refused] {
                                      // Another phone may have spent the money meanwhile.
                                      if (PlayerState().IsNextTeamSlotAffordable())
                                          Neighbours::ShowServerErrorInMenu();
                                      else
                                          refused();
                                  }));
}

// --- Rating

void TeamController::updateAverage() {
    if (!ratingPanel)
        return RefreshCompatibilityBar();
    const TeamDataPtr team = GetCurrentTeam();
    const int value = team ? team->GetValueAsInteger() : 0;
    if (const std::string text = std::to_string(value); averageLabel->text != text) {
        averageLabel->text = text;
        averageFillanchorMaxTarget =
            std::min(1.0f, float(value) / SimpleBalanceData::Current().MAX_CYCLIST_SKILL_RATING);
        animationTimer = RATING_SECONDS;
        averageFill->SetAnchors({0, 0}, {0, 1});
        Tween::Opacity(*ratingPanel, 1, 1).InRealTime().From(0).Delay(0.5f);
    }
    RefreshCompatibilityBar();
}

void TeamController::OnUpdate() {
    if (animationTimer <= 0 || !averageFill)
        return;
    animationTimer -= FrameSeconds();
    if (animationTimer >= 1)
        return;
    const float now = averageFill->GetPlace().anchorMax.x;
    const float step = std::min(1.0f, FrameSeconds() * RATING_SPEED);
    averageFill->SetAnchors({0, 0}, {animationTimer > 0 ? Mix(now, averageFillanchorMaxTarget, step)
                                                        : averageFillanchorMaxTarget,
                                     1});
}

// --- Replacing a rider

void TeamController::selectCard(int slot) {
    const std::vector<CyclistDataPtr> riders = GetCurrentCyclists();
    if (slot < 0 || slot >= int(riders.size()))
        return;
    currentSelectedID = slot;
    setCurrentCyclistSelected(riders[slot]);
}

void TeamController::setCurrentCyclistSelected(const CyclistDataPtr& rider) {
    currenteSelectedCyclist = rider;
    ToReplaceCards();
}

void TeamController::ToReplaceCards() {
    if (!replacmentController) {
        if (const auto menu = KWYScreenManager::Instance())
            menu->ToTeam(0);
        return;
    }
    ShowView(replacePanel);
    replacmentController->teamController = this;
    replacmentController->setCurrentTeam(GetCurrentTeam());
    inReplace = true;
    changeEnvironmentCallback(*this);
}

// If the chosen rider is in this team, both change places at once. For any other rider the player
// is asked first.
void TeamController::setCyclistToChange(const CyclistDataPtr& rider, bool swap) {
    cyclistToChange = rider;
    if (swap)
        return changeCards();
    const auto popup = ModalManager::Find<ChangeCardsModalController>();
    if (!popup)
        return;
    popup->confirmCallback = Bind([this] { changeCards(); });
    popup->setData(rider, currenteSelectedCyclist);
    SoundManager::Instance().PlaySound("MENU_SELECT");
    popup->Open();
}

void TeamController::changeCards() {
    replace(cyclistToChange, true);
    SoundManager::Instance().PlaySound("REPLACE_CYCLIST");
    ToTeamManagment(false);
}

void TeamController::replaceCyclistOnSlot(int slot, const CyclistDataPtr& rider, bool refresh) {
    currentSelectedID = slot;
    replace(rider, refresh);
}

void TeamController::replace(const CyclistDataPtr& rider, bool refresh) {
    if (!rider)
        return;
    if (!PlayerState().ReplaceCyclist(SelectedTeam(), currentSelectedID, rider))
        TellIfSold(rider->CyclistId());
    if (!refresh)
        return;
    BringRaceInLine();
    UpdateCardList();
    TriggerFullRefresh();
}

// --- Views

void TeamController::ShowView(const Ref<Object>& view) {
    for (const Ref<Object>& one : {replacePanel, flagSelection, jerseyShop})
        if (one)
            one->SetActive(one == view);
    mainGroup->opacity = 0;
    Tween::Position(*middlePanel, {0, OFF_SCREEN}, PANEL_SECONDS).InRealTime();
}

void TeamController::ToFlagSelection() {
    ShowView(flagSelection);
    FlagSelectionOpened = true;
    changeEnvironmentCallback(*this);
}

void TeamController::ToJerseyShop() {
    if (!jerseyShop)
        return;
    ShowView(jerseyShop);
    JerseyShopOpened = true;
    changeEnvironmentCallback(*this);
}

void TeamController::ToTeamManagment(bool force) {
    inReplace = FlagSelectionOpened = JerseyShopOpened = false;
    changeEnvironmentCallback(*this);
    mainGroup->opacity = 1;
    Tween::Position(*middlePanel, {0, 0}, force ? 0 : PANEL_SECONDS).InRealTime();
    for (const Ref<Object>& view : {replacePanel, flagSelection, jerseyShop})
        if (view)
            view->SetActive(false);
}

void TeamController::CloseClicked() {
    if (const auto drawer = TeamSelectionWidget::InScene())
        drawer->CloseClicked();
}

void TeamController::ChangeFlagButton(const std::string& nationality) {
    SpriteLoader::LoadSprite(flagImage, "flagssmall-gfx", nationality);
}

void TeamController::ChangeJerseyButton(const JerseyStaticData& jersey) {
    SpriteLoader::LoadSprite(jerseyImage, "teamjerseys-gfx", std::to_string(jersey.JerseyDataId));
}

void TeamController::TeamNameTapped() {
    const auto menu = KWYScreenManager::Instance();
    if (menu && !PlayerProfile::Instance().WasNameChanged())
        menu->GoToTeamNameChangeScreen();
}

} // namespace Kwy
