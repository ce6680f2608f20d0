#include "events/PackEventController.h"

#include "base/Texts.h"
#include "career/CareerLook.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"
#include "events/EventWindows.h"
#include "events/PackEventData.h"
#include "events/PackEventPacksView.h"
#include "events/SpecialEvents.h"
#include "menu/EventsScreens.h"
#include "online/SpriteLoader.h"
#include "player/PlayerStateData.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(PackEventController);

// A row in the list of teams after a race.
class PackEventResultsRankingRow : public Component {
public:
    void Setup(const EventOutcome::TeamPlace& team, int points, bool isOdd, bool isPlayer) {
        rank->text = std::to_string(team.place);
        name->text = EscapeMarkup(team.team);
        this->points->text = std::to_string(points);
        background->SetActive(isOdd);
        highlight->SetActive(isPlayer);
    }

protected:
    void Wire(Wiring& w) override { WIRE(rank, name, points, background, highlight); }

private:
    Ref<Text> rank, name, points;
    Ref<Object> background, highlight;
};
REGISTER_COMPONENT(PackEventResultsRankingRow);

void PackEventController::Wire(Wiring& w) {
    PointsEventWindow::Wire(w);
    WIRE(resultsScreen, rankingRowsInstantiationParent, resultPacks, eventDescriptionLabel, head,
         logo, iconInsteadOfLogo, backgroundImage, etapeType, rankingRowTemplate);
    w.Action("ContinueFromResultsTapped", &PackEventController::ContinueFromResultsTapped);
}

std::string_view PackEventController::Section() const {
    return MultiplayerStateData::PACK_EVENT;
}

void PackEventController::LoadCorrectBackgroundImage(const Ref<Image>& image,
                                                     std::int64_t etapeId) {
    const EtapePtr stage = SpecialEvents::FindStage(etapeId);
    if (!stage)
        SpriteLoader::LoadSprite(image, "weekly-event-bg-gfx", "weeklyEvent_bg");
    else
        SpriteLoader::LoadSprite(image, "maps-default-gfx",
                                 stage->SubType == EtapeSubType::NORMAL_MOUNTAIN ? "img_climb"
                                 : stage->SubType == EtapeSubType::NORMAL_BUMPY  ? "img_bumpy"
                                                                                 : "img_hunt");
}

void PackEventController::SetCorrectEtapeType(const Ref<Image>& image, std::int64_t etapeId) {
    const EtapePtr stage = SpecialEvents::FindStage(etapeId);
    image->object->SetActive(stage != nullptr);
    if (stage)
        image->sprite = Picture::Named(CareerLook::KindIcon(stage->SubType));
}

void PackEventController::Setup() {
    PointsEventWindow::Setup();
    const auto record = Record<PackEventData>();
    if (!record)
        return;
    const PackEventStaticData& event = *record->StaticData();
    head->color = CareerLook::HeadColor(event.Type);
    SpecialEvents::ShowLogo(logo, event.LogoName, LOGOS, iconInsteadOfLogo);
    LoadCorrectBackgroundImage(backgroundImage, event.StageEtapeId);
    SetCorrectEtapeType(etapeType, event.StageEtapeId);
    eventDescriptionLabel->text = Localized("ID_PACK_EVENT_DESCRIPTION");
    const bool isBackFromRace =
        !record->LastRaceTeams.empty() &&
        !MultiplayerState().IsReadyToClaim(MultiplayerStateData::PACK_EVENT);
    resultsScreen->SetActive(isBackFromRace);
    packsView->object->SetActive(!isBackFromRace); // their glow would be visible around the results
    if (isBackFromRace)
        ShowResults();
}

PointsEventWindow::Event PackEventController::ShownEvent() const {
    const PackEventStaticData& event = *Record<PackEventData>()->StaticData();
    return {event.EventNameLocalized(), event.StaminaCost};
}

void PackEventController::ShowPacks(PackEventPacksView& packs) {
    const auto record = Record<PackEventData>();
    packs.Setup(record->StaticData(), record->CurrentScore);
}

void PackEventController::ShowWon(PackEventPackView& pack) {
    if (const auto won = Record<PackEventData>()->GetWonPack())
        pack.Setup({won->NameLocId, won->PackImageName, ShopPackItem::PACK_BUNDLE_NAME, 0, true,
                    false, 1, 1});
}

void PackEventController::Claim(EventRecord& record, Callback<void(bool)> callback) {
    static_cast<PackEventData&>(record).ClaimPackEventsRewardsAndFinish(std::move(callback));
}

void PackEventController::ShowResults() {
    const auto record = Record<PackEventData>();
    const PackEventStaticData& event = *record->StaticData();
    resultPacks->Setup(&event, record->CurrentScore);
    while (!rankingRowsInstantiationParent->Children().empty())
        rankingRowsInstantiationParent->Children().back()->DestroyNow();
    const std::string own = PlayerState().PlayerDefinedTeamName();
    const auto& teams = record->LastRaceTeams;
    std::size_t ownRow = 0;
    for (std::size_t i = 0; i < teams.size(); ++i) {
        const bool isPlayer = teams[i].team == own;
        if (isPlayer)
            ownRow = i;
        // The player sees his real points. Of the other teams only the place is known, so sprints
        // and summits are missing.
        const int points =
            isPlayer ? record->LastRacePoints : event.GetPointsForRank(teams[i].place);
        Object& row = rankingRowTemplate.Make(*rankingRowsInstantiationParent);
        row.Get<PackEventResultsRankingRow>()->Setup(teams[i], points, i % 2 == 1, isPlayer);
    }
    showingOwnRow =
        Start(ShowRow(float(ownRow) / float(std::max<std::size_t>(2, teams.size()) - 1)));
}

Task PackEventController::ShowRow(float share) {
    co_await NextFrame(); // the rows get their positions in this frame
    rankingRowsInstantiationParent->FindAbove<ScrollView>()->SetNormalisedPosition({0, 1 - share});
}

void PackEventController::ContinueFromResultsTapped() {
    if (const auto record = Record<PackEventData>())
        record->LastRaceTeams.clear();
    resultsScreen->SetActive(false);
    packsView->object->SetActive(true);
}

EVENT_WINDOW(PackEventWindow){
    .order = 80,
    .icon = "icons/flag",
    .file = "PackEventWindow",
    .event = [] { return SpecialEvents::ShownEvent(MultiplayerStateData::PACK_EVENT); },
    .isClaimable = [] { return MultiplayerState().IsClaimable(MultiplayerStateData::PACK_EVENT); },
    .goThere = &EventsScreens::ScrollToPackEventWindow,
};

} // namespace Kwy
