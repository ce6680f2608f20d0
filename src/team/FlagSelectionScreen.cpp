#include "team/FlagSelectionScreen.h"

#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "player/PlayerStateData.h"
#include "team/PagedCards.h"
#include "team/TeamController.h"
#include "ui/widgets/CardsScroller.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(FlagCardView);
REGISTER_COMPONENT(FlagSelectionScreen);

void FlagCardView::Wire(Wiring& w) {
    WIRE(actionButton, flagImage, labelName, alreadySelectedParent);
}

void FlagCardView::BuildCard(const std::string& key, const std::string& playerSelectedNationality,
                             Callback<void(std::string)> clicked) {
    nationality = key;
    clickDelegate = std::move(clicked);
    SpriteLoader::LoadSprite(flagImage, "flagssmall-gfx", nationality);
    labelName->text = Helpers::GetLocalizedNationality(nationality);
    actionButton->clicked = Bind([this] { clickDelegate(nationality); });
    UpdateState(playerSelectedNationality);
}

void FlagCardView::UpdateState(const std::string& playerSelectedNationality) {
    const bool isSelected = nationality == playerSelectedNationality;
    actionButton->interactable = !isSelected;
    alreadySelectedParent->SetActive(isSelected);
}

void FlagSelectionScreen::Wire(Wiring& w) {
    WIRE(scroller, teamController);
}

void FlagSelectionScreen::OnCreate() {
    nationalityData = GameDataManager::Instance().FlagsStaticDataList;
    const std::string language = LocalizationManager::Instance().CurrentLanguageAsString();
    std::ranges::stable_sort(
        nationalityData, [&language](const std::string& a, const std::string& b) {
            return CompareForReaders(Helpers::GetLocalizedNationality(a),
                                     Helpers::GetLocalizedNationality(b), language) < 0;
        });
}

void FlagSelectionScreen::OnUpdate() {
    if (!firstEntry)
        return;
    firstEntry = false;
    Build();
}

void FlagSelectionScreen::Build() {
    scroller->ForceStart();
    scroller->changePageCallback = Bind([this] { updateCardPage(); });
    for (const Ref<Object>& card : ColumnByColumn(*scroller))
        cardList.push_back(card->Find<FlagCardView>());
    updateCardPage();
}

void FlagSelectionScreen::updateCardPage() {
    const int first = TurnPage(*scroller, int(nationalityData.size()), currentPage);
    for (std::size_t i = 0; i < cardList.size(); ++i) {
        const std::size_t entry = std::size_t(first) + i;
        cardList[i]->object->SetActive(entry < nationalityData.size());
        if (entry < nationalityData.size())
            cardList[i]->BuildCard(nationalityData[entry],
                                   PlayerState().PlayerDefinedTeamNationality(),
                                   Bind([this](std::string key) { CardSelected(key); }));
    }
    SlideIn(*scroller, scroller->currentSideScroll);
}

void FlagSelectionScreen::CardSelected(const std::string& nationality) {
    PlayerState().SetPlayerDefinedTeamNationality(nationality);
    if (teamController) {
        teamController->ToTeamManagment(false);
        teamController->ChangeFlagButton(PlayerState().PlayerDefinedTeamNationality());
    }
    updateCards();
}

void FlagSelectionScreen::updateCards() {
    for (const Ref<FlagCardView>& card : cardList)
        card->UpdateState(PlayerState().PlayerDefinedTeamNationality());
}

} // namespace Kwy
