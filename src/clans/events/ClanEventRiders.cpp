#include "clans/events/ClanEventRiders.h"

#include "base/Find.h"
#include "base/Sorting.h"
#include "clans/events/ClanEventHistoryData.h"
#include "data/GameDataManager.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "team/CyclistCardView.h"

#include <algorithm>
#include <numeric>

namespace Kwy {

REGISTER_COMPONENT(ClanEventRidersList);
REGISTER_COMPONENT(ClanEventSelectRidersForGameplay);
REGISTER_COMPONENT(ClanEventSelectedCyclistView);

// --- All riders

void ClanEventRidersList::OnCreate() {
    noActionPossible = true;
    RiderSelectionFilters::OnCreate();
}

int ClanEventRidersList::GetTotalPower() const {
    return std::accumulate(
        currentCyclistsData.begin(), currentCyclistsData.end(), 0,
        [](int sum, const CyclistDataPtr& rider) { return sum + rider->GetOverallValueAsInt(); });
}

void ClanEventRidersList::BeginAnew() {
    UpdateFilter(ShopFilteringType::ALL, true);
}

// --- The riders for a race

void ClanEventSelectRidersForGameplay::ResetData() {
    const std::vector<int>& lent = ClanEventDataPlayer::Current().AssignedCyclistsIds;
    currentCyclistsData.clear();
    for (const CyclistPtr& row : GameDataManager::Instance().CyclistsStaticDataList)
        if (Contains(lent, row->CyclistId))
            currentCyclistsData.push_back(std::make_shared<CyclistData>(row));
    SortBy(
        currentCyclistsData,
        [](const CyclistDataPtr& rider) { return rider->GetOverallValueAsInt(); }, true);
}

bool ClanEventSelectRidersForGameplay::buildCard(int cardID, int dataID) {
    if (dataID >= 0 && dataID < int(currentCyclistsData.size())) {
        const ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
        const int id = currentCyclistsData[std::size_t(dataID)]->CyclistId();
        CyclistCardView& card = *cardList[std::size_t(cardID)];
        card.IsForClan = true;
        card.IsClanEventSelected = Contains(player.CurrentlySelectedTeamCyclistsIds, id);
        card.IsClanEventAlreadyUsed =
            !card.IsClanEventSelected && Contains(player.UsedCyclistsIds, id);
    }
    const bool isShown = RiderSelectionFilters::buildCard(cardID, dataID);
    if (isShown)
        cardList[std::size_t(cardID)]->tapButton->clicked = Bind(
            [this, id = currentCyclistsData[std::size_t(dataID)]->CyclistId()] { Tapped(id); });
    return isShown;
}

void ClanEventSelectRidersForGameplay::Pick(int cyclistId) {
    ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
    std::vector<int>& team = player.CurrentlySelectedTeamCyclistsIds;
    if (Contains(team, cyclistId))
        std::erase(team, cyclistId);
    else if (!Contains(player.UsedCyclistsIds, cyclistId) && !player.HasTeam())
        team.push_back(cyclistId);
}

void ClanEventSelectRidersForGameplay::Tapped(int cyclistId) {
    Pick(cyclistId);
    updateCardPage();
    Changed();
}

// --- One place of the team

void ClanEventSelectedCyclistView::Wire(Wiring& w) {
    WIRE(filled, masterOutline, ground, portrait, speciality, value, grounds);
}

void ClanEventSelectedCyclistView::Setup(const CyclistPtr& rider, Callback<void(int)> tapped) {
    Button& button = *object->Get<Button>();
    button.clicked.Clear();
    filled->SetActive(rider != nullptr);
    if (!rider)
        return;
    if (tapped)
        button.clicked = Bind([tapped, id = rider->CyclistId] { tapped(id); });
    SpriteLoader::LoadSprite(portrait, "portraits-gfx", rider->Portrait);
    Helpers::SetSpecialityImage(rider->Type, *speciality);
    value->text = std::to_string(CyclistData(rider).GetOverallValueAsInt());
    masterOutline->SetActive(rider->LeagueLevel == LeagueCategory::MASTER);
    const auto rarity = std::size_t(std::max(1, int(rider->LeagueLevel)) - 1);
    if (rarity < grounds.size())
        ground->color = grounds[rarity];
}

} // namespace Kwy
