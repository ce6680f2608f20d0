#include "multiplayer/LeagueTabs.h"

#include "base/Numbers.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "multiplayer/BoardList.h"
#include "multiplayer/HeadToHeadLeaguesScreen.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "multiplayer/TeamView.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "online/SpriteLoader.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"

#include <algorithm>

namespace Kwy {

using Larkvane::Orbitune::Entities::League;
using Larkvane::Orbitune::Entities::Score;

REGISTER_COMPONENT(LeaguesScreenGroupRanking);
REGISTER_COMPONENT(LeaguesScreenGlobalsRanking);
REGISTER_COMPONENT(LeagueInfoUI);
REGISTER_COMPONENT(LeaguesScreenLeaguesInfo);

// A tap on the magnifier shows the team, which is read only then.
static std::vector<BoardEntry> EntriesOf(const std::vector<Score>& scores, const Component& owner) {
    std::vector<BoardEntry> entries;
    for (const Score& score : scores) {
        if (!score.Profile)
            continue;
        BoardEntry entry = BoardList::EntryOf(score, int(entries.size()) + 1);
        if (!entry.isOwn) {
            Larkvane::Orbitune::Entities::Profile profile = *score.Profile;
            profile.Id = score.ProfileId;
            entry.scout = owner.Bind([profile] {
                HeadToHeadLeaguesScreen::Scout(HeadToHeadRivalData::FromProfile(profile));
            });
        }
        entries.push_back(std::move(entry));
    }
    return entries;
}

// Shows the pack that the first players of a league win.
static void ShowPackOf(const League& league, const Ref<Image>& picture) {
    picture->object->SetActive(false);
    if (!league.Rewards || league.Rewards->empty() || !league.Rewards->front().Rewards)
        return;
    for (const auto& pack : ItemDatabase::Instance().GetShopPacksList())
        if (league.Rewards->front().Rewards->ValueOr(pack->Label(), 0) > 0) {
            SpriteLoader::LoadSprite(picture, ShopPackItem::PACK_BUNDLE_NAME, pack->PackImageName);
            picture->object->SetActive(true);
        }
}

// --- The player's group

void LeaguesScreenGroupRanking::Wire(Wiring& w) {
    WIRE(titleLabel, rewardsParent, rewardsMainLabel, rewardsSoft, rewardsHard, packReward,
         rewardsSoftCurrencyLabel, rewardsHardCurrencyLabel, rewardsTimeLabel,
         toBeAssignedInLeagueTimerLabel, ranking, playerRow);
}

void LeaguesScreenGroupRanking::ShowRewards() {
    const OrbituneLeaguesManager& manager = OrbituneLeaguesManager::Current();
    const auto league = manager.PlayerLeague;
    rewardsParent->SetActive(league != nullptr);
    toBeAssignedInLeagueTimerLabel->object->SetActive(!league);
    titleLabel->text =
        league ? Localized("ID_LEAGUE_GROUP_TYPE",
                           {OrbituneLeaguesManager::GetLeagueLocalizedName(league->Name)})
               : Localized("ID_LEAGUE_GROUP_TYPE_NOT_ASSIGNED");
    if (!league)
        return;
    int topRank = 3, soft = 0, hard = 0;
    const League* configured = manager.FindLeague(league->Name);
    const League& source = league->Rewards && !league->Rewards->empty() ? *league
                           : configured                                 ? *configured
                                                                        : *league;
    if (source.Rewards && !source.Rewards->empty()) {
        const auto& first = source.Rewards->front();
        topRank = int(first.RankRangeEnd);
        soft = OrbituneLeaguesManager::GetCurrencyReward(first, Globals::SOFT_KEY);
        hard = OrbituneLeaguesManager::GetCurrencyReward(first, Globals::HARD_KEY);
    }
    rewardsMainLabel->text =
        Localized("ID_LEAGUE_GROUP_TOP_X_REWARDS_LABEL", {std::to_string(topRank)});
    rewardsSoftCurrencyLabel->text = GroupedText(soft);
    rewardsHardCurrencyLabel->text = GroupedText(hard);
    rewardsSoft->SetActive(soft > 0);
    rewardsHard->SetActive(hard > 0);
    ShowPackOf(source, packReward);
}

void LeaguesScreenGroupRanking::Refresh() {
    ShowRewards();
    std::vector<BoardEntry> entries =
        EntriesOf(OrbituneLeaguesManager::Current().PlayerLeagueScores, *this);
    const TeamView::Team team = TeamView::PlayerTeam();
    BoardEntry own{.team = PlayerProfile::Instance().UniqueTeamName(),
                   .value = "-",
                   .jersey = team.jersey,
                   .nationality = team.nationality,
                   .isOwn = true};
    for (const BoardEntry& entry : entries)
        if (entry.isOwn) {
            own.place = entry.place;
            own.value = entry.value;
        }
    playerRow->Build(own, 0);
    ranking->Show(std::move(entries));
}

void LeaguesScreenGroupRanking::OnUpdate() {
    if (!TimeIsUp(timeUpdateTimer, 1))
        return;
    const TimeSpan left = OrbituneManager::Instance().GetLeagueSeasonEndTime();
    const bool isOver = left < TimeSpan();
    const std::string text = isOver ? Localized("ID_LOADING") : Helpers::GetTimeLeftString(left);
    rewardsTimeLabel->text = text;
    toBeAssignedInLeagueTimerLabel->text =
        isOver ? text : Localized("ID_LEAGUE_TO_BE_PLACED_IN_GROUP", {text});
}

// --- The best players

void LeaguesScreenGlobalsRanking::Wire(Wiring& w) {
    WIRE(ranking);
}

void LeaguesScreenGlobalsRanking::Refresh() {
    ranking->Show(EntriesOf(OrbituneLeaguesManager::Current().BestPlayersScores, *this));
}

// --- All leagues

void LeagueInfoUI::Wire(Wiring& w) {
    WIRE(badge, leagueNameLabel, softReward, hardReward, packReward, softRewardLabel,
         hardRewardLabel, pointsNeededLabel, progressBarParent, progressBarImage,
         selectionHighlight, nextSeasonHighlight);
}

void LeagueInfoUI::Setup(const League& league, const Standing& standing) {
    const std::string name = league.Name.value_or("");
    SpriteLoader::LoadSprite(badge, "leagues-badges-gfx", name);
    leagueNameLabel->text = OrbituneLeaguesManager::GetLeagueLocalizedName(name);
    int soft = 0, hard = 0;
    if (league.Rewards && !league.Rewards->empty()) {
        const auto& first = league.Rewards->front();
        soft = OrbituneLeaguesManager::GetCurrencyReward(first, Globals::SOFT_KEY);
        hard = OrbituneLeaguesManager::GetCurrencyReward(first, Globals::HARD_KEY);
    }
    softRewardLabel->text = GroupedText(soft);
    hardRewardLabel->text = GroupedText(hard);
    softReward->SetActive(soft > 0);
    hardReward->SetActive(hard > 0);
    ShowPackOf(league, packReward);

    const bool isAhead =
        !standing.isCurrent && !standing.isNextSeason && league.MinRating > standing.fans;
    const char* text = standing.isCurrent       ? "ID_LEAGUE_POINTS_CURRENT_LEAGUE"
                       : !isAhead               ? "ID_LEAGUE_POINTS_REACHED"
                       : standing.isNextToReach ? "ID_LEAGUE_POINTS_TO_GO"
                                                : nullptr;
    pointsNeededLabel->text =
        text ? Localized(text, {GroupedText(standing.fans), GroupedText(league.MinRating)})
             : GroupedText(league.MinRating) + " " + Localized("ID_DUEL_FANS");
    progressBarParent->SetActive(isAhead && standing.isNextToReach);
    if (isAhead && league.MinRating > 0)
        progressBarImage->SetAnchors(
            {0, 0}, {std::clamp(float(standing.fans) / float(league.MinRating), 0.03f, 1.0f), 1});
    selectionHighlight->SetActive(standing.isCurrent);
    nextSeasonHighlight->SetActive(standing.isNextSeason);
}

void LeaguesScreenLeaguesInfo::Wire(Wiring& w) {
    WIRE(titleLabel, leagueInfoParent, scroll, rowTemplate);
}

void LeaguesScreenLeaguesInfo::OnEnable() {
    Refresh();
}

void LeaguesScreenLeaguesInfo::Refresh() {
    const OrbituneLeaguesManager& manager = OrbituneLeaguesManager::Current();
    const std::vector<League>& leagues = manager.LeagueInfoList;
    const int fans = PlayerProfile::Instance().GetLeagueScore();
    titleLabel->text = Localized("ID_LEAGUE_INFO_TITLE", {GroupedText(fans)});
    if (leagues.empty() || !IsActive())
        return;
    const League* next = OrbituneLeaguesManager::GetNextPlayerLeagueToReach(leagues, fans);
    const League* reached = OrbituneLeaguesManager::GetPlayerLeagueNextSeason(leagues, fans);
    std::size_t current = 0;
    for (std::size_t i = 0; i < leagues.size(); ++i) {
        const League& league = leagues[leagues.size() - 1 - i];
        const bool isCurrent =
            manager.PlayerLeague && manager.PlayerLeague->MinRating == league.MinRating;
        if (isCurrent)
            current = i;
        if (i == leagueInfos.size())
            leagueInfos.push_back(rowTemplate.Make(*leagueInfoParent).Get<LeagueInfoUI>());
        leagueInfos[i]->Setup(league, {.isCurrent = isCurrent,
                                       .isNextToReach = next == &league,
                                       .isNextSeason = reached == &league,
                                       .fans = fans});
    }
    scroll->SetNormalisedPosition(
        {0, 1 - float(current) / float(std::max<std::size_t>(1, leagues.size() - 1))});
}

} // namespace Kwy
