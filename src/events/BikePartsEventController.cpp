#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "events/BikePartsEventData.h"
#include "events/EventWindows.h"
#include "events/PackEventPacksView.h"
#include "events/PointsEventWindow.h"
#include "events/SpecialEvents.h"
#include "menu/EventsScreens.h"

#include <fmt/format.h>

namespace Kwy {

// The window of a workshop on the events screen.
class BikePartsEventController : public PointsEventWindow {
protected:
    void Wire(Wiring& w) override {
        PointsEventWindow::Wire(w);
        WIRE(eventDescriptionLabel);
    }
    std::string_view Section() const override { return MultiplayerStateData::BIKE_PARTS_EVENT; }
    Event ShownEvent() const override {
        const BikePartsEventStaticData& event = *Record<BikePartsEventData>()->StaticData();
        return {event.EventNameLocalized(), event.StaminaCost};
    }
    void ShowPacks(PackEventPacksView& packs) override {
        const auto record = Record<BikePartsEventData>();
        packs.Setup(record->StaticData(), record->CurrentScore, record->PreviousScore);
        // After a race the player is told here how it went.
        const int won = record->CurrentScore - record->PreviousScore;
        eventDescriptionLabel->text =
            won <= 0 ? Localized("ID_BIKE_PARTS_EVENT_DESCRIPTION")
                     : fmt::format("{}: +{} {}",
                                   Localized(won >= record->StaticData()->PointsForWinning
                                                 ? "ID_RACE_WON"
                                                 : "ID_RACE_LOST"),
                                   won, Localized("ID_PTS"));
    }
    void ShowWon(PackEventPackView& view) override {
        const BikePartsRewardStaticData* won = Record<BikePartsEventData>()->GetWonRewards();
        if (const BikePartsPackPtr pack = won ? won->RewardPack : nullptr)
            view.Setup(
                {pack->PackId, pack->ImageName, pack->ImageBundleName, 0, true, false, 1, 1});
    }
    void Claim(EventRecord& record, Callback<void(bool)> callback) override {
        static_cast<BikePartsEventData&>(record).ClaimEventRewardsAndFinish(std::move(callback));
    }

private:
    Ref<Text> eventDescriptionLabel;
};
REGISTER_COMPONENT(BikePartsEventController);

EVENT_WINDOW(BikePartsEventWindow){
    .order = 70,
    .icon = "icons/bike",
    .file = "BikePartsEventWindow",
    .event = [] { return SpecialEvents::ShownEvent(MultiplayerStateData::BIKE_PARTS_EVENT); },
    .isClaimable =
        [] { return MultiplayerState().IsClaimable(MultiplayerStateData::BIKE_PARTS_EVENT); },
    .goThere = &EventsScreens::ScrollToBikePartsEventWindow,
};

} // namespace Kwy
