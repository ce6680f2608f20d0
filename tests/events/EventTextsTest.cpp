#include "NothingCut.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "events/EventWindows.h"
#include "events/PackEventPacksView.h"
#include "menu/EventsScreens.h"
#include "player/PlayerStateData.h"

#include <algorithm>

namespace Kwy {
namespace {

constexpr int LEVEL_OF_EVENTS_XP = 400;

void ShowPage(Visitor& game, const EventWindow& kind) {
    KWYScreenManager& menu = *KWYScreenManager::Instance();
    menu.ToMainHub();
    game.Step(1);
    *EventsScreens::CURRENT_CONTENT = kind.order;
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
        for (const EventWindow* kind : AllEventWindows())
            if (!kind->event().empty()) {
                ShowPage(game, *kind);
                game.Look(fmt::format("on the page {} of the events", kind->file));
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
        // The names of packs have the least room beside the ranking.
        auto& packs = *game.Find("resultPacks").Get<PackEventPacksView>();
        packs.object->Parent()->SetActive(true);
        for (const PackEventStaticData& event : data.PackEventsStaticDataList) {
            packs.Setup(&event, 0);
            game.Look("beside the ranking of " + event.EventNameLocalized());
        }
        for (const char* screen :
             {KWYScreenManager::SpecialEventsScreen, KWYScreenManager::CyclistEventScreen}) {
            menu.GoTo(screen);
            game.Step(4);
            game.Look(screen);
        }
        // The tile of a cup on the hub names the town where its stage ends.
        const auto cup = std::ranges::find(data.CompetitionEventStaticDataList, "Puerto Ostrana",
                                           &CompetitionEventStaticData::EndCity);
        ASSERT_NE(cup, data.CompetitionEventStaticDataList.end()) << "the longest name";
        game.SetDate(cup->StartTime + TimeSpan::FromHours(1));
        menu.ToMainHub();
        game.Step(2);
        game.Look("on the hub");
    }
}

} // namespace
} // namespace Kwy
