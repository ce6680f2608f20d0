#include "events/SpecialEvents.h"

#include "base/Log.h"
#include "career/CareerStateData.h"
#include "data/EventTables.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "online/SpriteLoader.h"
#include "runtime/SoundManager.h"

namespace Kwy {

EtapePtr SpecialEvents::FindStage(std::int64_t etapeId) {
    GameDataManager& data = GameDataManager::Instance();
    Career().InitInside();
    EtapePtr stage = data.CareerStaticData.FindEtapeStaticData(etapeId);
    if (!stage)
        Log::Error("SpecialEvents::FindStage - no career stage " + std::to_string(etapeId));
    return stage;
}

std::string SpecialEvents::EventNameShortLocalized(const PackEventStaticData& event) {
    return EventNameLocalized(event.EventNameShort);
}

void SpecialEvents::ShowLogo(const Ref<Image>& logo, const std::string& name,
                             const std::string& bundle, const Ref<Object>& iconInsteadOfLogo) {
    const bool isThere = !bundle.empty() && !name.empty() && name != "0";
    logo->object->SetActive(isThere);
    if (iconInsteadOfLogo)
        iconInsteadOfLogo->SetActive(!isThere);
    if (isThere)
        SpriteLoader::LoadSprite(logo, bundle, name);
}

std::string SpecialEvents::ShownEvent(std::string_view section) {
    MultiplayerState().UpdateRecord(section);
    const auto record = MultiplayerState().FindRecord(section);
    return record && record->EventDates() ? record->EventId() : "";
}

void SpecialEvents::Ride(std::string_view section) {
    if (!MultiplayerState().IsOver(section)) {
        Kwy::Ride(section);
        return;
    }
    SoundManager::Instance().PlaySound("MENU_SELECT");
    if (const auto menu = KWYScreenManager::Instance())
        menu->GoTo(KWYScreenManager::EventsScreen);
}

bool SpecialEvents::GiveUpRecord(std::string_view section, const EventRecord& record) {
    MultiplayerStateData& state = MultiplayerState();
    if (state.FindRecord(section).get() != &record)
        return false;
    state.DropRecord(section);
    state.SaveToProfile();
    return true;
}

void SpecialEvents::Owe(Player::OwedReward reward, Callback<void(bool)> callback) {
    Player::Owe(std::move(reward), App::Current().Runner().Bind([callback](
                                                                    Player::Payment payment) {
        callback(payment == Player::Payment::ARRIVED || payment == Player::Payment::CAME_BEFORE);
    }));
}

void SpecialEvents::ReportScore(const std::string& event, int score, int tier) {
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Design(event + ":ScoreAmount", score);
    analytics.Design(event + ":ScoreTier" + std::to_string(tier), tier);
    analytics.Design(event + ":ScoreTier", tier);
}

} // namespace Kwy
