#include "career/RankingController.h"

#include "career/CareerStateData.h"
#include "career/RankingDetailContainer.h"
#include "career/Standings.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "runtime/SoundManager.h"
#include "team/TeamData.h"
#include "ui/widgets/SliderButton.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Kwy {

REGISTER_COMPONENT(RankingController);

namespace {

constexpr std::array TABS{JerseyType::TIME_RANKING_JERSEY,   JerseyType::MOUNTAIN_RANKING_JERSEY,
                          JerseyType::SPRINT_RANKING_JERSEY, JerseyType::ADDITIONAL_RANKING_JERSEY,
                          JerseyType::TEAM_JERSEY,           JerseyType::UNKNOWN_JERSEY};
constexpr std::size_t JERSEY_TABS = 4, ADDITIONAL_TAB = 3, STAGE_TAB = 5;
constexpr double WAIT = 0.1; // seconds in which the chosen tab shows before the rows are calculated
constexpr int ROWS_A_FRAME = 10;

bool IsTimeRanking(JerseyType ranking, CompetitionType rules) {
    return ranking != JerseyType::MOUNTAIN_RANKING_JERSEY &&
           ranking != JerseyType::SPRINT_RANKING_JERSEY &&
           (ranking != JerseyType::ADDITIONAL_RANKING_JERSEY ||
            rules != CompetitionType::OSTRANA_RULES_COMPETITION);
}

} // namespace

void RankingController::Wire(Wiring& w) {
    WIRE_OPTIONAL(LabelTitle);
    WIRE(TimePointsLabel, nameLabel, RowTemplate, DetailList, LoaderLoop, emptyMessage, emptyLabel,
         scroll, FiltersButtonList, tabIcons, tabCaptions, TeamButton);
    w.Action("ResetFilterButtons", &RankingController::ResetFilterButtons);
}

void RankingController::Build() {
    const EtapeDataPtr next = Career().GetSelectedStage();
    if (!standings && next)
        Show(std::make_shared<CareerStandings>(next, next->StaticData->EtapeNumber - 1));
}

void RankingController::Show(std::shared_ptr<const Standings> race) {
    if (!std::exchange(standings, std::move(race)))
        BindTabs();
    ResetFilterButtons();
}

void RankingController::BindTabs() {
    for (std::size_t tab = 0; tab < FiltersButtonList.size(); ++tab)
        FiltersButtonList[tab]->button->clicked.Add(Bind([this, tab] {
            SoundManager::Instance().PlaySound("MENU_SELECT");
            applyFilter(tab);
        }));
    TeamButton->button->clicked.Add(Bind([this] { SwitchTeams(); }));
    TeamButton->Disable();
}

void RankingController::ResetFilterButtons() {
    const CompetitionType rules = standings->Rules();
    if (LabelTitle)
        LabelTitle->text = standings->Title();
    // Each tab has an icon and a caption for both its looks.
    for (std::size_t i = 0; i < 2 * JERSEY_TABS; ++i)
        Helpers::SetCorrectIngameJersey(*tabIcons[i], rules, TABS[i / 2]);
    for (std::size_t i = 2 * ADDITIONAL_TAB; i < 2 * ADDITIONAL_TAB + 2; ++i)
        tabCaptions[i]->text = Localized(rules == CompetitionType::OSTRANA_RULES_COMPETITION
                                             ? "ID_RANKING_TAB_COMBINED"
                                             : "ID_RANKING_TAB_YOUTH");
    FiltersButtonList[STAGE_TAB]->object->SetActive(standings->HasStageResult());
    applyFilter(0);
}

void RankingController::applyFilter(std::size_t tab) {
    for (std::size_t i = 0; i < FiltersButtonList.size(); ++i)
        i == tab ? FiltersButtonList[i]->Enable() : FiltersButtonList[i]->Disable();
    currentRankingType = TABS[tab];
    HideRows();
    emptyMessage->SetActive(false);
    LoaderLoop->SetActive(true);
    isWaiting = true;
    loading.Stop();
    if (IsActive())
        Start(loading, ReloadSoon());
}

// The chosen tab must show at once, so the rows are calculated a moment later.
Task RankingController::ReloadSoon() {
    co_await RealSeconds(WAIT);
    Reload(currentRankingType);
}

// The task that loads the rankings ends if this is switched off meanwhile, so it starts again.
void RankingController::OnEnable() {
    if (isWaiting)
        Start(loading, ReloadSoon());
}

void RankingController::SwitchTeams() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    shouldDisplayEverything = !shouldDisplayEverything;
    shouldDisplayEverything ? TeamButton->Disable() : TeamButton->Enable();
    Reload(currentRankingType);
}

void RankingController::Reload(JerseyType ranking) {
    currentRankingType = ranking;
    loading.Stop();
    HideRows();
    isWaiting = !IsActive();
    if (isWaiting)
        return;
    const bool isTime = IsTimeRanking(ranking, standings->Rules());
    ShowHeads(ranking, isTime);
    std::vector<RankingRow> rows = standings->Rank(ranking);
    if (!shouldDisplayEverything)
        std::erase_if(rows, [](const RankingRow& row) { return !row.team->IsPlayerTeam; });
    LoaderLoop->SetActive(false);
    emptyMessage->SetActive(rows.empty());
    emptyLabel->text =
        Localized(shouldDisplayEverything ? "ID_RANKING_EMPTY" : "ID_RANKING_EMPTY_TEAM");
    Start(loading, FillRows(std::move(rows), isTime));
    scroll->SetNormalisedPosition({0, 1});
}

void RankingController::ShowHeads(JerseyType ranking, bool isTime) {
    const bool isTeams = ranking == JerseyType::TEAM_JERSEY;
    nameLabel->text = Localized(isTeams ? "ID_RANKINGS_TEAM" : "ID_RANKINGS_RIDER");
    TimePointsLabel->text =
        Localized(!isTime                                 ? "ID_RANKINGS_POINTS"
                  : standings->AreEstimated() && !isTeams ? "ID_RANKINGS_ESTIM_TIME"
                                                          : "ID_RANKINGS_TIME");
}

// The first frame fills more rows than the panel shows. The others follow before the player can
// scroll to them.
Task RankingController::FillRows(std::vector<RankingRow> rows, bool isTime) {
    for (std::size_t i = 0; i < rows.size(); ++i) {
        if (i > 0 && i % ROWS_A_FRAME == 0)
            co_await NextFrame();
        FillRowWithData(i, rows[i], isTime);
        rowsShown = i + 1;
    }
}

void RankingController::FillRowWithData(std::size_t index, const RankingRow& data, bool isTime) {
    if (index == rankingList.size())
        rankingList.push_back(RowTemplate.Make(*DetailList).Get<RankingDetailContainer>());
    RankingDetailContainer& row = *rankingList[index];
    row.Build(data, int(index), isTime);
    row.object->SetActive(true);
}

void RankingController::HideRows() {
    for (const Ref<RankingDetailContainer>& row : rankingList)
        row->object->SetActive(false);
    rowsShown = 0;
}

void RankingController::OnLateUpdate() {
    if (rowsShown == 0)
        return;
    scroll->verticalBar->object->SetActive(DetailList->Area().height >
                                           scroll->object->Area().height);
    RankingDetailContainer::ShowNearView(rankingList, rowsShown, *scroll);
}

} // namespace Kwy
