#include "career/CompetitionStepCardView.h"

#include "base/Texts.h"
#include "career/CareerLook.h"
#include "career/CareerStateData.h"
#include "career/TourRankings.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/App.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "player/Neighbours.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"
#include "team/BikePartRewards.h"
#include "ui/AmountText.h"
#include "ui/widgets/TwoSidedCard.h"

#include <fmt/format.h>

#include <algorithm>
#include <tuple>

namespace Kwy {

REGISTER_COMPONENT(CompetitionStepCardView);

void CompetitionStepCardView::Wire(Wiring& w) {
    WIRE(sides, heads, nameLabel, seasonLabel, imageCompetition, logo, lockedParent,
         lockedBecauseOfPreviousCompetition, lockedBecauseOfStars, starsParent, starsLabel,
         starsBar, nextSeason, readyToClaim, letsGoParent, claimedParent, rewardsButton,
         rewardsButtonLabel, claimBadge, softCurrencyRewardLabel, hardCurrencyRewardLabel,
         xpRewardLabel, bikePartsReward, packLabel, packImage, claimButton);
    WIRE_OPTIONAL(tutorialGlow);
    w.Action("Tapped", &CompetitionStepCardView::Tapped);
    w.Action("TappedShowRewards", &CompetitionStepCardView::TappedShowRewards);
    w.Action("TappedHideRewards", &CompetitionStepCardView::TappedHideRewards);
    w.Action("TappedClaimRewards", &CompetitionStepCardView::TappedClaimRewards);
}

void CompetitionStepCardView::BuildCard(const CompetitionStatePtr& competition,
                                        TapCallback tapped) {
    stateData = competition;
    tapCallback = std::move(tapped);
    claimingInProgress = false;
    const CompetitionStaticData& race = *stateData->StaticData;
    for (const Ref<Image>& head : heads)
        head->color = CareerLook::HeadColor(race);
    for (const Ref<Text>& label : nameLabel)
        label->text = race.Name;
    for (const Ref<Text>& label : seasonLabel)
        label->text = Format(Localized("ID_SEASON"), {std::to_string(stateData->SeasonNumber)});
    SpriteLoader::LoadSprite(imageCompetition, "careersteps-gfx", race.BoxImageName);
    logo->object->SetActive(!race.LogoImageName.empty());
    if (!race.LogoImageName.empty())
        SpriteLoader::LoadSprite(logo, race.LogoImageAssetBundle, race.LogoImageName);
    SetupRewards();
    RefreshState();
}

// --- What the end of the race pays

void CompetitionStepCardView::SetupRewards() {
    const CompetitionStaticData& race = *stateData->StaticData;
    const int season = stateData->SeasonNumber;
    ShowAmount(*softCurrencyRewardLabel, OfSeason(race.SoftCurrencyReward, season));
    ShowAmount(*hardCurrencyRewardLabel, OfSeason(race.HardCurrencyReward, season));
    ShowAmount(*xpRewardLabel, OfSeason(race.XpReward, season));

    const int parts = OfSeason(race.BikePartsReward, season);
    const auto* frames = ItemDatabase::Instance().GetBikePartList(BikePartType::FRAME);
    bikePartsReward->SetActive(parts > 0);
    if (parts > 0 && frames && !frames->empty())
        bikePartsReward->SetData("", BikePartType::FRAME, 0, parts, false, true);

    const std::string name = OfSeason(race.PackReward, season);
    const auto pack = ItemDatabase::Instance().FindShopPack(name);
    packImage->object->Parent()->SetActive(pack != nullptr);
    if (!pack)
        return;
    packLabel->text = Localized(name);
    SpriteLoader::LoadSprite(packImage, ShopPackItem::PACK_BUNDLE_NAME, pack->PackImageName);
}

// --- The player's progress

void CompetitionStepCardView::ShowStars(int stars, int of) {
    starsLabel->text = fmt::format("{}/{}", stars, of);
    starsBar->fill = std::min(1.0f, float(stars) / float(std::max(1, of)));
}

void CompetitionStepCardView::ShowLock() {
    CareerStateData& career = Career();
    const CompetitionStatePtr previous = career.FindPreviousCompetition(
        stateData->SeasonNumber, stateData->StaticData->CompetitionId);
    const int stars = career.GetStarsAmount(), needed = stateData->StarsToUnlock();
    const bool byStars = stars < needed;
    const bool byRace = previous && !previous->StageObjectives.empty() &&
                        !CareerStateData::IsStagePassed(previous->StageObjectives.back().get());
    isLocked = byStars || byRace;
    lockedParent->SetActive(isLocked);
    lockedBecauseOfPreviousCompetition->SetActive(byRace && !byStars);
    lockedBecauseOfStars->SetActive(byStars);
    if (byStars)
        ShowStars(stars, needed);
    else
        ShowStars(stateData->GetAmountOfGatheredStars(),
                  int(stateData->StageObjectives.size()) * 3);
    starsParent->SetActive(byStars || !byRace);
}

// A race can be claimed once the player has reached the next one, and the very last race as soon as
// it is won.
bool IsClaimable(const CompetitionStatePtr& race) {
    const CompetitionStatePtr last = Career().GetLastUnlockedCompetition();
    if (!last || race->RewardsClaimed)
        return false;
    const auto place = [](const CompetitionStateData& one) {
        return std::pair(one.SeasonNumber, one.StaticData->Order);
    };
    const CareerStateData& career = Career();
    const bool isWon = CareerStateData::IsStagePassed(race->StageObjectives.back().get());
    return place(*race) < place(*last) ||
           (race == last && isWon &&
            !career.FindNextCompetition(last->SeasonNumber, last->StaticData->CompetitionId));
}

// After the last race of a season only stars are missing, for the next season and for this race's
// reward.
void CompetitionStepCardView::ShowNextSeason(bool isCurrent) {
    const CompetitionStatePtr next =
        Career().FindNextCompetition(stateData->SeasonNumber, stateData->StaticData->CompetitionId);
    const bool waits = isCurrent && next && next->SeasonNumber > stateData->SeasonNumber &&
                       CareerStateData::IsStagePassed(stateData->StageObjectives.back().get());
    nextSeason->object->SetActive(waits);
    if (waits)
        nextSeason->text =
            Format(Localized("ID_CAREER_NEXT_SEASON"),
                   {std::to_string(next->SeasonNumber), std::to_string(next->StarsToUnlock())});
}

// Without the rankings, which are only on the phone where he has ridden, the text names no place.
static std::string PrizeText(CompetitionStateData& race) {
    if (race.TourTeams.empty())
        race.LoadLocalPart(); // they may just not be loaded yet
    if (race.TourTeams.empty())
        return Localized("ID_REWARDS_DESCRIPTION");
    return Localized("ID_REWARDS_PLACE",
                     {Helpers::GetRankText(TourRankings(race).PlaceOfPlayer())});
}

void CompetitionStepCardView::RefreshState() {
    if (!stateData)
        return;
    ShowLock();
    const bool isCurrent = stateData == Career().GetLastUnlockedCompetition();
    const bool isClaimable = IsClaimable(stateData);
    claimBadge->SetActive(isClaimable);
    claimButton->SetActive(isClaimable);
    claimedParent->SetActive(stateData->RewardsClaimed);
    letsGoParent->SetActive(isCurrent && !isClaimable && !stateData->RewardsClaimed);
    ShowNextSeason(isCurrent);
    rewardsButton->SetActive(!stateData->RewardsClaimed && (isClaimable || !isCurrent));
    rewardsButtonLabel->text = Localized(isClaimable ? "ID_CLAIM" : "ID_REWARDS_TITLE");
    readyToClaim->object->SetActive(isClaimable);
    if (isClaimable) {
        starsParent->SetActive(false);
        readyToClaim->text = PrizeText(*stateData);
    }
    ShowTutorialGlow(
        (*RunningLesson::OUTGAME_TUTORIAL_II || *RunningLesson::OUTGAME_TUTORIAL_III) && !isLocked);
    sides->ShowFrontAtOnce();
    claimingInProgress = false;
}

void CompetitionStepCardView::ShowTutorialGlow(bool show) {
    if (tutorialGlow)
        tutorialGlow->SetActive(show);
}

// --- Taps

void CompetitionStepCardView::Tapped() {
    if (!isLocked)
        tapCallback(stateData->StaticData->CompetitionId);
}

void CompetitionStepCardView::TappedShowRewards() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    sides->Turn(true);
}

void CompetitionStepCardView::TappedHideRewards() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    sides->Turn(false);
}

void CompetitionStepCardView::TappedClaimRewards() {
    if (std::exchange(claimingInProgress, true))
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    stateData->ClaimCompetitionRewards(
        App::Current().Runner().Bind([] { Neighbours::RefreshTopBar(); }));
    RefreshState(); // the rewards are owed and arrive by themselves
}

} // namespace Kwy
