#include "base/Numbers.h"
#include "career/CareerLook.h"
#include "career/MiniMap.h"
#include "clans/events/ClanEventHistoryData.h"
#include "data/CareerTables.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"
#include "ui/AmountText.h"

#include <cmath>

namespace Kwy {

namespace {

// The next stage of the clan's event, and the rewards for winning it.
class ClanEventStageDetails : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE(stageLabel, kind, kindLabel, distanceLabel, weather, weatherLabel, topology,
             pointsReward, coinsReward, cashReward, xpReward, partsReward);
    }

    void OnEnable() override {
        const ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
        const ClanEventsStageConfigStaticData* next = player.NextStage();
        const EtapePtr stage =
            next ? GameDataManager::Instance().CareerStaticData.FindEtapeStaticData(next->StageId)
                 : nullptr;
        if (!stage)
            return;
        stageLabel->text = Localized("ID_ETAPE_DETAILS_STAGE") + " " +
                           std::to_string(player.GetClanEventEtapeIndex() + 1);
        ShowRoad(*stage, FindClanEvent(player.EventID)->Type);
        if (const auto& config = next->WeatherConfigReference) {
            weather->sprite = Picture::Named(CareerLook::WeatherIcon(config->WeatherType));
            weatherLabel->text = Helpers::GetWeatherName(config->WeatherType);
        }
        const ClanEventStageRewards& rewards = next->RewardsForWinning;
        ShowAmount(*pointsReward, rewards.ClanPoints);
        ShowAmount(*coinsReward, rewards.SoftCurrency);
        ShowAmount(*cashReward, rewards.HardCurrency);
        ShowAmount(*xpReward, rewards.XP);
        ShowAmount(*partsReward, rewards.BikeParts);
    }

private:
    void ShowRoad(const EtapeStaticData& stage, CompetitionType rules) {
        kind->sprite = Picture::Named(CareerLook::KindIcon(stage.SubType));
        kindLabel->text = CareerLook::KindName(stage.SubType);
        distanceLabel->text =
            FixedText(std::ceil(Helpers::KilometersInMilesIfNecessary(stage.DistanceKM)), 0) + " " +
            Localized("ID_DISTANCE_SUFFIX");
        topology->ShowStage(stage, rules);
    }

    Ref<Text> stageLabel, kindLabel, distanceLabel, weatherLabel, pointsReward, coinsReward,
        cashReward, xpReward, partsReward;
    Ref<Image> kind, weather;
    Ref<MiniMap> topology;
};
REGISTER_COMPONENT(ClanEventStageDetails);

} // namespace

} // namespace Kwy
