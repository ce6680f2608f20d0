#include "events/EventsScreen.h"

#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"
#include "menu/EventsScreens.h"
#include "menu/HubFeatures.h"
#include "multiplayer/MultiplayerMode.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "ui/widgets/DraggedPanel.h"
#include "ui/widgets/SliderButton.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(EventsScreen);

constexpr GameEventsTypes ALL_TYPES[] = {
    GameEventsTypes::PACK_EVENT,      GameEventsTypes::BIKE_PARTS_EVENT,
    GameEventsTypes::DAILY_CHALLENGE, GameEventsTypes::WEEKLY_EVENT,
    GameEventsTypes::CYCLIST_EVENT,   GameEventsTypes::COMPETITION_EVENT};

constexpr float FADE_SECONDS = 0.2f;

// --- The kinds of events

static std::vector<const EventWindow*>& Windows() {
    static std::vector<const EventWindow*> windows;
    return windows;
}

bool AddEventWindow(const EventWindow& window) {
    Windows().push_back(&window);
    return true;
}

std::vector<const EventWindow*> AllEventWindows() {
    std::vector<const EventWindow*> all = Windows();
    std::ranges::sort(
        all, [](const EventWindow* a, const EventWindow* b) { return a->order < b->order; });
    return all;
}

// --- The screen

void EventsScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(panelMiddle, LeftArrow, RightArrow, pageTemplate);
    w.Action("ArrowTapped", &EventsScreen::ArrowTapped);
}

// The backend's clock decides which events run. An error closes the waiting popup, and the player
// may leave. So it must not open a second time: nobody would close it then.
Task EventsScreen::CreateMultiEventWindows() {
    if (!ServerTime::IsUpdated()) {
        Helpers::ShowWaitingPopup(true);
        co_await Until([] { return ServerTime::IsUpdated(); });
        Helpers::ShowWaitingPopup(false);
    }
    ShowPages(FindPages());
}

std::vector<EventsScreen::Page> EventsScreen::FindPages() {
    std::vector<Page> present;
    for (const EventWindow* kind : AllEventWindows())
        if (std::string event = kind->event(); !event.empty())
            present.push_back({.kind = kind, .event = std::move(event)});
    return present;
}

// All pages are created at once, but empty. Their windows follow, one in each frame.
void EventsScreen::ShowPages(std::vector<Page> present) {
    filling.Stop();
    pages = std::move(present);
    panelMiddle->DestroyContents();
    for (Page& page : pages)
        page.page = &panelMiddle->addDynamicContent(pageTemplate);
    panelMiddle->Build();
    for (std::size_t i = 0; i < pages.size(); ++i) {
        const Object& button = *panelMiddle->sliderButtons[i]->object;
        for (const char* icon : {"chosenIcon", "eventIcon"})
            button.ById(icon)->Get<Image>()->sprite = Picture::Named(pages[i].kind->icon);
        pages[i].badge = button.ById("badge");
    }
    ShowBadges();
    GoToFirst();
    filling = Start(FillPages());
}

void EventsScreen::Fill(Page& page) {
    if (page.window || !page.page)
        return;
    page.window = &Template::Named(page.kind->file).Make(*page.page);
    page.window->opacity = 0; // OnUpdate() fades it in
    if (page.kind->setup)
        page.kind->setup(*page.window);
}

Task EventsScreen::FillPages() {
    const std::size_t first = std::size_t(std::max(0, panelMiddle->GetCurrentID()));
    for (std::size_t i = 0; i < pages.size(); ++i) {
        Fill(pages[(first + i) % pages.size()]);
        co_await NextFrame();
    }
}

// --- Entering

void EventsScreen::TransitionIn() {
    AbstractScreen::TransitionIn();
    if (panelMiddle->isBuilt)
        Refresh();
    PlayerProfile& profile = PlayerProfile::Instance();
    for (const GameEventsTypes type : ALL_TYPES)
        profile.SetEventSeenDate(type, ServerTime::UtcNow());
}

// The windows stay until one of the events changes.
void EventsScreen::Refresh() {
    std::vector<Page> present = FindPages();
    const bool isSame = std::equal(
        pages.begin(), pages.end(), present.begin(), present.end(),
        [](const Page& a, const Page& b) { return a.kind == b.kind && a.event == b.event; });
    if (isSame)
        GoToFirst();
    else
        ShowPages(std::move(present));
}

static bool IsClaimable(const EventWindow& kind) {
    return kind.isClaimable && kind.isClaimable();
}

// Opens the page that was asked for, or else that of the kind that the player saw last: since then,
// pages may have come or gone before it. If he has seen none in this run, it is the first one on
// which a reward waits.
void EventsScreen::GoToFirst() {
    const int seen = *EventsScreens::CURRENT_CONTENT;
    const auto isBefore = [seen](const Page& page) { return page.kind->order < seen; };
    int first = seen < 0 ? -1 : int(std::ranges::count_if(pages, isBefore));
    for (int i = 0; first < 0 && i < int(pages.size()); ++i) {
        const EventWindow& kind = *pages[std::size_t(i)].kind;
        if (IsClaimable(kind) && !kind.mayHaveWonNothing)
            first = i;
    }
    first = std::clamp(first, 0, std::max(0, int(pages.size()) - 1));
    for (int i = 0; i < int(pages.size()); ++i)
        if (const PerRun<bool>* wish = pages[std::size_t(i)].kind->goThere; wish && **wish)
            first = i;
    for (const EventWindow* kind : AllEventWindows())
        if (kind->goThere)
            **kind->goThere = false;
    panelMiddle->JumpTo(first);
}

void EventsScreen::EventIsGone() {
    Refresh();
    if (pages.empty() && screenManager)
        screenManager->GoTo(KWYScreenManager::MainScreen);
}

// --- Each frame

void EventsScreen::ArrowTapped(std::string side) {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    panelMiddle->GoTo(panelMiddle->GetCurrentID() + (side == "left" ? -1 : 1));
}

void EventsScreen::ShowBadges() {
    for (const Page& page : pages)
        page.badge->SetActive(IsClaimable(*page.kind));
}

void EventsScreen::OnUpdate() {
    AbstractScreen::OnUpdate();
    if (!panelMiddle->isBuilt && !building.IsRunning()) // it ends if he leaves
        building = Start(CreateMultiEventWindows());
    if (!panelMiddle->isBuilt)
        return;
    const int current = panelMiddle->GetCurrentID(); // while pages move, the one that will be shown
    if (current >= 0 && current < int(pages.size()))
        *EventsScreens::CURRENT_CONTENT = pages[std::size_t(current)].kind->order;
    LeftArrow->SetActive(current > 0);
    RightArrow->SetActive(current + 1 < int(pages.size()));
    // A window is active while any part of it is visible. The nearest page alone would not be
    // enough.
    const float width = panelMiddle->VIRTUAL_WIDTH;
    for (std::size_t i = 0; i < pages.size(); ++i)
        if (const Ref<Object>& window = pages[i].window) {
            window->SetActive(std::abs(width * float(i) + panelMiddle->object->Position().x) <
                              width - 1);
            window->opacity = std::min(1.0f, window->opacity + RealFrameSeconds() / FADE_SECONDS);
        }
    if (TimeIsUp(badgeTimer, 1))
        ShowBadges();
}

// --- The hub, and the return from a race

// The number of events that have begun since the player last opened this screen, or the number of
// rewards that wait, whichever is higher.
HUB_BADGE(EventsScreen) {
    using State = MultiplayerStateData;
    constexpr std::pair<GameEventsTypes, std::string_view> KINDS[] = {
        {GameEventsTypes::PACK_EVENT, State::PACK_EVENT},
        {GameEventsTypes::BIKE_PARTS_EVENT, State::BIKE_PARTS_EVENT},
        {GameEventsTypes::DAILY_CHALLENGE, State::DAILY_CHALLENGE},
        {GameEventsTypes::WEEKLY_EVENT, State::WEEKLY_EVENT},
        {GameEventsTypes::CYCLIST_EVENT, State::CYCLIST_EVENT},
        {GameEventsTypes::COMPETITION_EVENT, State::COMPETITION_EVENT},
        {GameEventsTypes::COMPETITION_EVENT, State::COMPETITION_EVENT_SECOND_SLOT}};
    const State& state = MultiplayerState();
    const auto begun =
        std::count_if(std::begin(KINDS), std::end(KINDS), [&state](const auto& kind) {
            const auto record = state.FindRecord(kind.second);
            const auto dates = record ? record->EventDates() : std::nullopt;
            return dates && dates->begin > PlayerProfile::Instance().GetEventSeenDate(kind.first);
        });
    const std::vector<const EventWindow*> windows = AllEventWindows();
    const auto won =
        std::ranges::count_if(windows, [](const EventWindow* kind) { return IsClaimable(*kind); });
    return int(std::max(begun, won));
}

static Ref<AbstractScreen> BackTo(KWYScreenManager& menu, const PerRun<bool>& window) {
    *window = true;
    return menu.getScreen(KWYScreenManager::EventsScreen);
}
FIRST_SCREEN(PACK_EVENT) {
    return BackTo(menu, EventsScreens::ScrollToPackEventWindow);
}
FIRST_SCREEN(BIKE_PARTS_EVENT) {
    return BackTo(menu, EventsScreens::ScrollToBikePartsEventWindow);
}
FIRST_SCREEN(CYCLIST_EVENT) {
    return BackTo(menu, EventsScreens::ScrollToCyclistEventWindow);
}

} // namespace Kwy
