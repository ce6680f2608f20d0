#include "NothingCut.h"
#include "data/GameDataManager.h"
#include "events/EventWindows.h"
#include "menu/EventsScreens.h"
#include "player/PlayerStateData.h"

namespace Kwy {
namespace {

constexpr int LEVEL_OF_EVENTS_XP = 400;

void ShowPage(Visitor& game, int page) {
    *EventsScreens::CURRENT_CONTENT = page;
    KWYScreenManager& menu = *KWYScreenManager::Instance();
    menu.ToMainHub();
    game.Step(1);
    menu.GoTo(KWYScreenManager::EventsScreen);
    game.Step(2);
}

// Checks the windows of all events, the screen of a cup and the stages of a rider event.
TEST(EventTexts, HaveRoomInEveryLanguage) {
    for (const char* language : ALL_LANGUAGES) {
        Visitor game(language);
        GameDataManager& data = GameDataManager::Instance();
        data.PlayerStateData().SetXP(LEVEL_OF_EVENTS_XP);
        KWYScreenManager& menu = *KWYScreenManager::Instance();
        int pages = 0;
        for (const EventWindow* kind : AllEventWindows())
            pages += !kind->event().empty();
        for (int page = 0; page < pages; ++page) {
            ShowPage(game, page);
            game.Look(fmt::format("on page {} of the events", page));
        }
        // The hunt is on the last page. All windows have heads of the same width, so it is used for
        // all names.
        Text& head = *game.Find("eventNameLabel").Get<Text>();
        for (const PackEventStaticData& event : data.PackEventsStaticDataList) {
            head.text = event.EventNameLocalized();
            game.Look("in the head of a window");
        }
        for (const CyclistEventStaticData& event : data.CyclistEventsStaticDataList) {
            head.text = EventNameLocalized(event.NameLocId);
            game.Look("in the head of a window");
        }
        for (const char* screen :
             {KWYScreenManager::SpecialEventsScreen, KWYScreenManager::CyclistEventScreen}) {
            menu.GoTo(screen);
            game.Step(4);
            game.Look(screen);
        }
    }
}

} // namespace
} // namespace Kwy
