#include "Figure.h"
#include "HubWindow.h"
#include "StartedGame.h"
#include "backend/TestClient.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/HeadToHeadLeaguesScreen.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "multiplayer/WeeklyScreen.h"
#include "player/PlayerStateData.h"
#include "ui/widgets/SliderButton.h"

#include <fmt/format.h>

#include <algorithm>

// The longest frames on the pages of leagues and of the race of the week, and the wait for them.
namespace Kwy {
namespace {

constexpr int OPENS_EVERYTHING = 600; // experience

void Load(HubWindow& hub) {
    PlayerState().GrantXP(OPENS_EVERYTHING);
    while (!OrbituneLeaguesManager::Current().AllInitialized ||
           !OrbituneHeadToHeadManager::Current().AllInitialized)
        hub.Frame();
    hub.LongestFrameAfter([] {}); // comes to rest
}

LONG_FIGURE("longest frame, LeaguesScreen", "ms") { // with 50 duels, and each tab once
    constexpr int DUELS = 50;
    HubWindow hub;
    Load(hub);
    auto& duels = OrbituneHeadToHeadManager::Current().HeadToHeadRivals;
    for (int i = int(duels.size()); i < DUELS; ++i) {
        duels.push_back(HeadToHeadRivalData::FromInvented(i));
        duels.back()->MatchData.SeenAndClaimedByPlayer = true;
    }
    using Tab = HeadToHeadLeaguesScreen::HeadToHeadScreenType;
    double longest = hub.LongestFrameTo(KWYScreenManager::LeaguesScreen);
    for (const Tab tab : {Tab::RIVALS, Tab::LEAGUE_GROUP_RANKING, Tab::LEAGUES_INFO,
                          Tab::LEAGUES_BEST_RANKING, Tab::PLAY})
        longest = std::max(longest, hub.LongestFrameAfter([&] {
            hub.Game().Find<HeadToHeadLeaguesScreen>()->FocusOnScreen(tab);
        }));
    return longest;
}

LONG_FIGURE("longest frame, WeeklyEventScreen", "ms") { // with both pages, and each jersey once
    HubWindow hub;
    Load(hub);
    double longest = hub.LongestFrameTo(KWYScreenManager::WeeklyEventScreen);
    const auto tap = [&](Button& button) {
        longest = std::max(longest, hub.LongestFrameAfter([&] { button.clicked.Raise(); }));
    };
    tap(*hub.Game().ById("nextButton")->Get<Button>());
    const Object& screen = *hub.Game().Find<WeeklyScreen>()->object;
    for (SliderButton* jersey : screen.FindAll<SliderButton>())
        tap(*jersey->object->Get<Button>());
    return longest;
}

FIGURE("leagues and duels loaded, requests that wait for each other", "") { // with ten duels
    constexpr int DUELS = 10;
    StartedGame game;
    PlayerState().GrantXP(OPENS_EVERYTHING);
    auto& duels = OrbituneHeadToHeadManager::Current();
    auto& leagues = OrbituneLeaguesManager::Current();
    const auto isLoaded = [&] { return leagues.AllInitialized && duels.AllInitialized; };
    game.WaitUntil(isLoaded);
    while (int(duels.HeadToHeadRivals.size()) < DUELS) {
        const std::size_t before = duels.HeadToHeadRivals.size();
        game.TheApp().Runner().Start(
            duels.SelectNewRival(game.TheApp().Runner().Bind([&](RivalPtr rival) {
                rival->MatchData.SeenAndClaimedByPlayer = true;
                duels.PlayRivalFinished(rival, true);
            }),
                                 "", false, false));
        game.WaitUntil([&] { return duels.HeadToHeadRivals.size() > before; });
    }
    duels.Setup();
    game.WaitUntil(isLoaded);
    const auto& http = dynamic_cast<DirectHttp&>(*game.Phone().http);
    const int before = http.answeredInARow;
    const std::size_t sentBefore = http.sent.size();
    leagues.Setup();
    duels.Setup();
    game.WaitUntil(isLoaded);
    if (!FigureWord().empty())
        for (std::size_t i = sentBefore; i < http.sent.size(); ++i)
            fmt::print("  {}\n", http.sent[i]);
    return http.answeredInARow - before;
}

} // namespace
} // namespace Kwy
