#include "hub/PlayerDetailsScreen.h"

#include "base/PerRun.h"
#include "base/Random.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/KWYScreenManager.h"
#include "online/OrbituneManager.h"
#include "online/SpriteLoader.h"
#include "player/CyclistStatisticData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "team/CyclistData.h"
#include "team/RaceStatisticsView.h"
#include "team/TeamController.h"
#include "team/TeamSelectionWidget.h"
#include "ui/widgets/DraggedPanel.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(PlayerProfileXPLevelInfo);
REGISTER_COMPONENT(PlayerDetailsScreen);

constexpr int ROWS_A_FRAME = 5; // creating all levels at once would take a whole frame

// The page that the player has opened last.
static const PerRun<int> CURRENT_CONTENT(-1);

void PlayerProfileXPLevelInfo::Wire(Wiring& w) {
    WIRE(levelReachedLabelsColor, levelNotReachedLabelsColor, ownLabelsColor,
         levelReachedBackgroundColor1, levelReachedBackgroundColor2,
         levelNotReachedBackgroundColor1, levelNotReachedBackgroundColor2, levelLabel,
         pointsNeededLabel, pointsCaption, teamSlotRewardLabel, softCurrencyRewardLabel,
         hardCurrencyRewardLabel, teamSlotRewardParent, softCurrencyRewardParent,
         hardCurrencyRewardParent, background, reachedMark, ownMark);
}

void PlayerProfileXPLevelInfo::Setup(int index, int level, int pointsNeeded, int teamSlotReward,
                                     int softCurrencyReward, int hardCurrencyReward, bool isReached,
                                     bool isOwn) {
    levelLabel->text = std::to_string(level);
    pointsNeededLabel->text = std::to_string(pointsNeeded);
    teamSlotRewardLabel->text = fmt::format("+{}", teamSlotReward);
    softCurrencyRewardLabel->text = std::to_string(softCurrencyReward);
    hardCurrencyRewardLabel->text = std::to_string(hardCurrencyReward);
    teamSlotRewardParent->SetActive(teamSlotReward > 0);
    softCurrencyRewardParent->SetActive(softCurrencyReward > 0);
    hardCurrencyRewardParent->SetActive(hardCurrencyReward > 0);
    const bool isEven = index % 2 == 0;
    background->color = isReached
                            ? isEven ? levelReachedBackgroundColor1 : levelReachedBackgroundColor2
                        : isEven ? levelNotReachedBackgroundColor1
                                 : levelNotReachedBackgroundColor2;
    for (const Ref<Text>& label : {pointsNeededLabel, pointsCaption, teamSlotRewardLabel,
                                   softCurrencyRewardLabel, hardCurrencyRewardLabel})
        label->color = isOwn       ? ownLabelsColor
                       : isReached ? levelReachedLabelsColor
                                   : levelNotReachedLabelsColor;
    reachedMark->SetActive(isReached);
    ownMark->SetActive(isOwn);
}

void PlayerDetailsScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(draggedPanel, teamName, teamNameEditIcon, nationalityLabel, nationalityImage, jerseyLabel,
         jerseyImage, careerStartLabel, xpLevelLabel, nextLevelLabel, xpPointsLabel,
         progressBarText, progressBarFill, randomAdviceLabel, bestRiderValueLabel,
         stageVictoriesLabel, jerseyPodiumsLabel, teamRidersCountLabel, noDataLabel, table,
         competitionsStatsPrefab, levelXpInfoScrollviewParent, levelXpInfoPrefab, levelsScroll);
    w.Action("TappedName", &PlayerDetailsScreen::TappedName);
    w.Action("TappedNationality", &PlayerDetailsScreen::TappedNationality);
    w.Action("TappedJersey", &PlayerDetailsScreen::TappedJersey);
}

void PlayerDetailsScreen::TransitionIn() {
    AbstractScreen::TransitionIn();
    draggedPanel->completeGo = Bind([this] { *CURRENT_CONTENT = draggedPanel->GetCurrentID(); });
    if (draggedPanel->isBuilt)
        draggedPanel->JumpTo(std::max(0, *CURRENT_CONTENT));
    SetupDetails();
}

void PlayerDetailsScreen::SetupDetails() {
    const GameDataManager& data = GameDataManager::Instance();
    if (!data.LoadingHintsList.empty()) {
        static const PerRun<Random> random;
        randomAdviceLabel->text = Localized(random->Choice(data.LoadingHintsList));
    }
    PlayerProfile& profile = PlayerProfile::Instance();
    teamName->text = profile.UniqueTeamName();
    teamNameEditIcon->SetActive(!profile.WasNameChanged());
    const auto created = profile.IsLoaded() ? profile.GetProfile()->Created : std::nullopt;
    careerStartLabel->text = Helpers::DateTimeToString(created.value_or(ServerTime::Now()), true);
    refreshFlagAndJersey = false;
    SetNationalityAndJersey();
    SetupLevel();
    SetupStatistics();
    Start(fillingLevels, SetupLevels());
}

void PlayerDetailsScreen::SetupLevel() {
    const Player::PlayerStateData& state = PlayerState();
    const int before = state.Level() > 1 ? state.XPNeededForPreviousLevel() : 0;
    const int next = state.XPNeededForNextLevel();
    xpLevelLabel->text = std::to_string(state.Level());
    xpPointsLabel->text = std::to_string(state.XP());
    const bool isHighest = before >= next;
    nextLevelLabel->text =
        isHighest ? UpperCase(Localized("ID_MAX_LEVEL")) : Localized("ID_PLAYER_NEXT_LEVEL");
    progressBarText->text =
        isHighest ? "" : fmt::format("{} / {}", state.XP() - before, next - before);
    progressBarFill->fill = state.LevelProgress();
}

// From the top level down, made once and then refilled.
Task PlayerDetailsScreen::SetupLevels() {
    const int own = PlayerState().Level();
    const int levels = int(GameDataManager::Instance().LevelStaticData.RewardsForLevels.size());
    for (int row = levels; row >= 0; --row) {
        const std::size_t place = std::size_t(levels - row);
        if (place == rows.size()) {
            rows.push_back(&levelXpInfoPrefab.Make(*levelXpInfoScrollviewParent));
            if (place % ROWS_A_FRAME == ROWS_A_FRAME - 1)
                co_await NextFrame();
        }
        const LevelStaticData& table = GameDataManager::Instance().LevelStaticData;
        const auto bringsTeam = [&] { // the level pays a team, or has paid one
            return own > row || PlayerInventory::Instance().BringsTeam(
                                    table.RewardsForLevels[std::size_t(row) - 1]);
        };
        auto& info = *rows[place]->Get<PlayerProfileXPLevelInfo>();
        if (row == 0)
            info.Setup(0, 1, 0, 0, 0, 0, true, own == 1);
        else
            info.Setup(row, row + 1, table.ExpRequiredForNextLevel[std::size_t(row) - 1],
                       bringsTeam() ? table.GetTeamSlotRewardForLevel(row) : 0,
                       table.GetSoftCurrencyRewardForLevel(row),
                       table.GetHardCurrencyRewardForLevel(row), own > row, own == row + 1);
    }
    co_await NextFrame(); // the list has its height by then
    levelsScroll->SetNormalisedPosition({0, float(own - 1) / float(std::max(1, levels))});
}

void PlayerDetailsScreen::SetNationalityAndJersey() {
    const Player::PlayerStateData& state = PlayerState();
    const std::string nationality = state.PlayerDefinedTeamNationality();
    if (const std::string name = Localized(nationality); nationalityLabel->text != name) {
        nationalityLabel->text = name;
        SpriteLoader::LoadSprite(nationalityImage, "flagssmall-gfx", nationality);
    }
    if (const JerseyPtr jersey = state.PlayerDefinedTeamJersey();
        jersey && jerseyLabel->text != jersey->Name()) {
        jerseyLabel->text = jersey->Name();
        SpriteLoader::LoadSprite(jerseyImage, "teamjerseys-gfx",
                                 std::to_string(jersey->JerseyDataId));
    }
}

void PlayerDetailsScreen::OnUpdate() {
    AbstractScreen::OnUpdate();
    const auto drawer = TeamSelectionWidget::InScene();
    if (drawer && drawer->IsOpened())
        refreshFlagAndJersey = true;
    else if (refreshFlagAndJersey)
        SetNationalityAndJersey();
}

void PlayerDetailsScreen::SetupStatistics() {
    const GameDataManager& data = GameDataManager::Instance();
    int best = 0, victories = 0, podiums = 0;
    std::map<int, int> ranks; // by race: the best rank of all his riders
    for (const CyclistPtr& row : data.CyclistsStaticDataList) {
        if (!PlayerInventory::Instance().GetOwnedCyclist(row->CyclistId))
            continue;
        best = std::max(best, CyclistData(row).GetOverallValueAsInt());
        const auto statistics =
            OrbituneManager::Instance().GetCyclistStatisticsData(row->CyclistId);
        victories += statistics->VictoriesCount;
        podiums += statistics->PodiumsCount;
        for (const auto& [race, rank] : statistics->BestCompetitionsRanks) {
            const auto known = ranks.emplace(race, rank).first;
            known->second = std::min(known->second, rank);
        }
    }
    bestRiderValueLabel->text = std::to_string(best);
    stageVictoriesLabel->text = std::to_string(victories);
    jerseyPodiumsLabel->text = std::to_string(podiums);
    teamRidersCountLabel->text =
        std::to_string(PlayerInventory::Instance().GetOwnedCyclists().size());

    for (const Ref<Object>& cell : std::exchange(cells, {}))
        if (cell)
            cell->DestroyNow();
    noDataLabel->object->SetActive(ranks.empty());
    fillingPlaces.Stop();
    if (!ranks.empty())
        Start(fillingPlaces, SetupBestPlaces(std::move(ranks)));
}

Task PlayerDetailsScreen::SetupBestPlaces(std::map<int, int> ranks) {
    const std::vector<CompetitionPtr> races =
        GameDataManager::Instance().CareerStaticData.Competitions;
    for (std::size_t i = 0; i < races.size(); ++i) {
        const auto rank = ranks.find(races[i]->CompetitionId);
        cells.push_back(&competitionsStatsPrefab.Make(*table));
        cells.back()->Get<CyclistDetailsStatistisTableCell>()->Setup(
            i % 2 == 1, rank == ranks.end() ? -1 : rank->second, -1, *races[i]);
        if (i % ROWS_A_FRAME == ROWS_A_FRAME - 1)
            co_await NextFrame();
    }
}

// The name can be changed only once.
void PlayerDetailsScreen::TappedName() {
    if (const auto menu = KWYScreenManager::Instance();
        menu && !PlayerProfile::Instance().WasNameChanged())
        menu->GoToTeamNameChangeScreen();
}

void PlayerDetailsScreen::TappedNationality() {
    if (const auto drawer = TeamSelectionWidget::InScene()) {
        drawer->OpenClicked();
        if (const auto team = drawer->Drives())
            team->ToFlagSelection();
    }
}

void PlayerDetailsScreen::TappedJersey() {
    if (const auto drawer = TeamSelectionWidget::InScene()) {
        drawer->OpenClicked();
        if (const auto team = drawer->Drives())
            team->ToJerseyShop();
    }
}

} // namespace Kwy
