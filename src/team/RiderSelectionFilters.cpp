#include "team/RiderSelectionFilters.h"

#include "base/Find.h"
#include "base/PerRun.h"
#include "base/Sorting.h"
#include "data/GameDataManager.h"
#include "engine/Widgets.h"
#include "player/PlayerInventory.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"
#include "team/BikeManager.h"
#include "team/CyclistCardView.h"
#include "team/PagedCards.h"
#include "ui/widgets/CardsScroller.h"
#include "ui/widgets/TwoStatesButton.h"

#include <algorithm>
#include <map>

namespace Kwy {

REGISTER_COMPONENT(RiderSelectionFilters);

namespace {

constexpr float CARD_SCALE = 1.1f;
constexpr float CELL_WIDTH = 340;
constexpr int RARITY_WEIGHT = 1000; // in the order of the list

// The place in the list: the rarest first, then the strongest. In the first lessons sprinters come
// before all others, since the lessons are about them.
int OrderKey(LeagueCategory rarity, int value, CyclistType speciality) {
    const bool isAside =
        RunningLesson::IsMandatoryTutorialInProgress() && speciality != CyclistType::SPRINTER;
    return RARITY_WEIGHT * int(rarity) + value - (isAside ? 100000 : 0);
}

// The index of a rarity's filter button. The buttons are in reverse order, BRONZE first.
int RarityIndex(ShopFilteringType type) {
    return type >= ShopFilteringType::MASTER && type <= ShopFilteringType::BRONZE
               ? int(ShopFilteringType::BRONZE) - int(type)
               : -1;
}

// Kept while the game runs, since the lists are created again after each race.
PerRun<std::map<std::string, std::array<bool, 6>>> filtersOfLists;

} // namespace

// --- Pages

void AbstractCardPageView::UpdateCardsPage(int elementCount,
                                           const std::vector<Ref<CyclistCardView>>& cards,
                                           CardsScroller& scroller,
                                           const BuildCardDelegate& buildCard) {
    const int step = scroller.currentSideScroll;
    for (const Ref<CyclistCardView>& card : cards)
        card->forceHide();
    const int first = TurnPage(scroller, elementCount, currentPage);
    for (int card = 0; card < int(cards.size()); ++card)
        buildCard(card, first + card);
    SlideIn(scroller, step);
}

// --- The list

void RiderSelectionFilters::Wire(Wiring& w) {
    WIRE(scroller);
    w.Optional("filterButtons", filterButtons); // a short list has none
    WIRE(listName);
    WIRE_OPTIONAL(showForTraining, showBikeCards, showMoreInfoIcon, noActionPossible);
}

RiderSelectionFilters::Marks& RiderSelectionFilters::filtersMarked() const {
    const auto [found, isNew] = filtersOfLists->try_emplace(listName);
    if (isNew)
        found->second.fill(true);
    return found->second;
}

// As many whole cards as fit into the list's width.
int RiderSelectionFilters::Columns() const {
    return std::max(1, int((scroller->parentArea->Area().width + 1) / CELL_WIDTH));
}

void RiderSelectionFilters::OnCreate() {
    if (showBikeCards)
        BikeManager::Instance().Arrived.Add(Bind([this] { OnEnable(); }));
    scroller->SetColumns(Columns());
}

void RiderSelectionFilters::OnUpdate() {
    if (!initialized) {
        Start();
    } else if (Columns() != scroller->cols) { // the window has been resized
        scroller->SetColumns(Columns());
        TakeCards();
        OnEnable();
    }
}

void RiderSelectionFilters::Start() {
    initialized = true;
    scroller->ForceStart();
    TakeCards();
    scroller->changePageCallback = Bind([this] { updateCardPage(); });
    for (std::size_t i = 0; i < filterButtons.size(); ++i)
        if (filterButtons[i] && filterButtons[i]->button)
            filterButtons[i]->button->clicked = Bind([this, i] {
                ChangeFiltering(ShopFilteringType(int(ShopFilteringType::BRONZE) - int(i)));
            });
    UpdateFilter(ShopFilteringType::ALL);
    UpdateRarityFilter(ShopFilteringType::ALL);
}

void RiderSelectionFilters::TakeCards() {
    cardList.clear();
    for (const Ref<Object>& one : ColumnByColumn(*scroller)) {
        one->SetScale(CARD_SCALE);
        cardList.push_back(one->Find<CyclistCardView>());
    }
}

void RiderSelectionFilters::OnEnable() {
    if (!initialized)
        return;
    UpdateFilter(currentFilter);
    UpdateRarityFilter(ShopFilteringType::ALL);
}

int RiderSelectionFilters::ListSize() const {
    return int(showBikeCards ? currentBikesData.size() : currentCyclistsData.size());
}

void RiderSelectionFilters::InvalidateCyclistsList() {
    allCyclistsData.clear();
    for (const CyclistPtr& row : GameDataManager::Instance().CyclistsStaticDataList)
        allCyclistsData.push_back(std::make_shared<CyclistData>(row));
}

void RiderSelectionFilters::ResetData() {
    if (showBikeCards) {
        currentBikesData = BikeManager::Instance().BikesDataList();
        SortBy(
            currentBikesData,
            [](const BikeDataPtr& bike) {
                return OrderKey(bike->StaticData->Rarity, bike->GetOverallValueAsInt(true),
                                bike->StaticData->Speciality);
            },
            true);
        return;
    }
    if (allCyclistsData.empty())
        InvalidateCyclistsList();
    const std::vector<int> owned = PlayerInventory::Instance().BoughtCyclistsIds();
    currentCyclistsData.clear();
    for (const CyclistDataPtr& rider : allCyclistsData)
        if (Contains(owned, rider->CyclistId()))
            currentCyclistsData.push_back(rider);
    SortBy(
        currentCyclistsData,
        [](const CyclistDataPtr& rider) {
            return OrderKey(rider->StaticData->LeagueLevel, rider->GetOverallValueAsInt(),
                            rider->StaticData->Type);
        },
        true);
}

void RiderSelectionFilters::Refresh() {
    for (const Ref<CyclistCardView>& card : cardList)
        card->update();
}

// --- Filters

void RiderSelectionFilters::UpdateFilter(ShopFilteringType type, bool) {
    currentFilter = type;
    ResetData();
    scroller->blockDrag = ListSize() < CARD_ROWS * scroller->cardsOnScreenHorizontal;
    scroller->currentSideScroll = 0; // back to the first page
}

void RiderSelectionFilters::ChangeFiltering(ShopFilteringType filtering) {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    if (disableFilters)
        return;
    UpdateFilter(currentFilter);
    UpdateRarityFilter(filtering);
}

void RiderSelectionFilters::ShowRaritiesFrom(LeagueCategory least) {
    Marks& marks = filtersMarked();
    for (int i = 0; i < RARITIES; ++i)
        marks[i] = i + 1 >= int(least);
}

bool RiderSelectionFilters::AreThereEntitiesOnListWithRarity(LeagueCategory rarity) const {
    if (showBikeCards)
        return std::ranges::any_of(currentBikesData, [rarity](const auto& bike) {
            return bike->StaticData->Rarity == rarity;
        });
    return std::ranges::any_of(currentCyclistsData, [rarity](const auto& rider) {
        return rider->StaticData->LeagueLevel == rarity;
    });
}

// The first tap on a filter shows only that rarity, later ones add or remove one. If none is left,
// all are shown again, so the list is never empty.
void RiderSelectionFilters::SetCorrectFilters(ShopFilteringType type) {
    Marks& marks = filtersMarked();
    if (const int tapped = RarityIndex(type); tapped >= 0) {
        if (std::ranges::all_of(marks, [](bool on) { return on; }))
            marks.fill(false);
        marks[tapped] = !marks[tapped];
    }
    bool isAnyOn = false;
    for (int i = 0; i < RARITIES; ++i) {
        const bool hasButton = i < int(filterButtons.size()) && filterButtons[i];
        isAnyOn |= marks[i] && (!hasButton || filterButtons[i]->object->IsSwitchedOn());
    }
    if (!isAnyOn)
        marks.fill(true);
}

void RiderSelectionFilters::UpdateRarityFilter(ShopFilteringType type) {
    for (std::size_t i = 0; i < filterButtons.size(); ++i)
        if (filterButtons[i])
            filterButtons[i]->object->SetActive(
                AreThereEntitiesOnListWithRarity(LeagueCategory(i + 1)));
    SetCorrectFilters(type);
    const Marks& marks = filtersMarked();
    for (std::size_t i = 0; i < filterButtons.size(); ++i)
        if (filterButtons[i])
            marks[i] ? filterButtons[i]->Enable() : filterButtons[i]->Disable();
    const auto isOut = [&marks](LeagueCategory rarity) {
        return int(rarity) >= 1 && int(rarity) <= RARITIES && !marks[std::size_t(rarity) - 1];
    };
    std::erase_if(currentBikesData,
                  [&](const BikeDataPtr& bike) { return isOut(bike->StaticData->Rarity); });
    std::erase_if(currentCyclistsData, [&](const CyclistDataPtr& rider) {
        return isOut(rider->StaticData->LeagueLevel);
    });
    updateCardPage();
}

// --- Cards

void RiderSelectionFilters::updateCardPage() {
    if (!initialized)
        return;
    UpdateCardsPage(ListSize(), cardList, *scroller,
                    [this](int card, int entry) { return buildCard(card, entry); });
}

bool RiderSelectionFilters::buildCard(int cardID, int dataID) {
    CyclistCardView& card = *cardList[cardID];
    if (dataID < 0 || dataID >= ListSize()) {
        card.hide();
        return false;
    }
    card.ShowAssignState = card.IsInTeamset = false;
    card.tapButton->clicked.Clear();
    if (!noActionPossible)
        card.tapButton->clicked = card.Bind([&card] { card.CardTapped(); });
    card.IsForTraining = showForTraining;
    card.IsForShowingMoreInfoOnFront = showMoreInfoIcon;
    card.forceShow();
    showBikeCards ? card.buildCard(currentBikesData[dataID])
                  : card.buildCard(currentCyclistsData[dataID]);
    return true;
}

Vector2 RiderSelectionFilters::GetPositionOfCyclist(const CyclistStaticData& cyclist,
                                                    float& widthOfRectangle) const {
    for (const Ref<CyclistCardView>& card : cardList)
        if ((card->cyclistModel && card->cyclistModel->CyclistId() == cyclist.CyclistId) ||
            (card->BikeData && card->BikeData->PairedCyclistId == cyclist.CyclistId))
            return card->GetCardPosition(widthOfRectangle);
    widthOfRectangle = 0;
    return {};
}

} // namespace Kwy
