#include "ui/widgets/DraggedPanel.h"

#include "base/Find.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/App.h"
#include "engine/Widgets.h"
#include "runtime/SoundManager.h"
#include "ui/widgets/SliderButton.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(DraggedPanel);
REGISTER_COMPONENT(DraggedPanelLevel3);
REGISTER_COMPONENT(ScrollHandler);

namespace {

constexpr float MOVE_SECONDS = 0.5f;
constexpr float LEAST_FLICK = 1; // units a second
constexpr int NO_SNAP = -999;

void DestroyChildren(Object& parent, const std::vector<Ref<Object>>& except) {
    for (int i = int(parent.Children().size()) - 1; i >= 0; --i)
        if (Object* child = parent.Children()[i].get(); !Contains(except, child))
            child->DestroyNow();
}

} // namespace

void DraggedPanel::Wire(Wiring& w) {
    WIRE_OPTIONAL(snapping, starterContents, contentsScroll, placedControllers, parentPanel,
                  controllersContainer, buttonTemplate, subScrollTemplate, buttonsMargin,
                  centerControllers, initContentID, scroll, autoBuild, dragged, block, parentToFit,
                  fittingPanel);
}

void DraggedPanel::OnCreate() {
    RectDraggedContainer = object;
    if (!parentPanel)
        parentPanel = object;
    if (!scroll)
        scroll = object->FindAbove<ScrollView>();
    Measure();
    if (autoBuild) {
        Init();
        Build();
    }
    GoTo(initContentID);
}

void DraggedPanel::Measure() {
    pictureSize = App::Current().PictureSize();
    aspect = VIRTUAL_HEIGHT / pictureSize.y;
    VIRTUAL_WIDTH = std::trunc(aspect * pictureSize.x);
}

// --- Pages

void DraggedPanel::Init() {
    for (const Ref<Object>& page : starterContents)
        if (page)
            contents.push_back(page);
}

Object& DraggedPanel::addDynamicContent(const Template& page) {
    Object& made = page.Make(*parentPanel);
    made.SetSize({VIRTUAL_WIDTH, VIRTUAL_HEIGHT});
    contents.push_back(&made);
    return made;
}

void DraggedPanel::Build() {
    if (isBuilt)
        return;
    isBuilt = true;
    parentPanel->SetActive(true);
    for (const Ref<Object>& page : contents)
        if (page)
            page->SetParent(*parentPanel);
    MakeTabs();
    SetUpContainer();
    FindCurrentPage();
    RefreshTabs();
    if (centerControllers)
        CenterTabs();
    if (parentToFit)
        parentPanel->SetScreenPosition(parentToFit->ScreenPosition());
    BuildCallback();
}

void DraggedPanel::DestroyContents() {
    move.Stop();
    auxSnapping = true;
    DestroyChildren(*parentPanel, starterContents);
    if (controllersContainer)
        DestroyChildren(*controllersContainer, {});
    sliderButtons.clear();
    contents.clear();
    isBuilt = false;
    object->SetPosition({0, object->Position().y});
}

bool DraggedPanel::IsWide(const Ref<Object>& page) const {
    return Contains(contentsScroll, page);
}

// Page i begins i screens from the left, however wide the pages before it are.
void DraggedPanel::PlacePages() {
    for (std::size_t i = 0; i < contents.size(); ++i) {
        if (!contents[i])
            continue;
        Place place = contents[i]->GetPlace();
        if (!IsWide(contents[i]))
            place.size.x = VIRTUAL_WIDTH;
        place.anchorMin = {0, 0};
        place.anchorMax = {0, 1};
        place.size.y = 0;
        place.position = {VIRTUAL_WIDTH * float(i) + place.pivot.x * place.size.x, 0};
        contents[i]->SetPlace(place);
    }
}

void DraggedPanel::SetUpContainer() {
    if (object->GetPlace().pivot.x != 0) {
        Log::Warning(
            "main panel pivot.x is different then 0, maybe something weird will be happen");
        object->SetPivot({0, 0.5f});
    }
    PlacePages();
    maxWidth = 0;
    for (const Ref<Object>& page : contents)
        if (page)
            maxWidth += page->Size().x;
    object->SetSize({maxWidth, object->Size().y});
}

// --- Tabs

void DraggedPanel::MakeTabs() {
    sliderButtons.clear();
    const auto bind = [this](Object& tab) {
        SliderButton* button = tab.Find<SliderButton>();
        if (!button)
            return;
        button->Build(int(sliderButtons.size()), *this);
        button->Enable();
        sliderButtons.push_back(button);
    };
    if (!placedControllers.empty() && placedControllers.size() == contents.size()) {
        for (const Ref<Object>& tab : placedControllers)
            if (tab)
                bind(*tab);
        return;
    }
    for (const Ref<Object>& page : contents)
        if (const Template& tab = IsWide(page) ? subScrollTemplate : buttonTemplate;
            tab && controllersContainer)
            bind(tab.Make(*controllersContainer));
}

void DraggedPanel::CenterTabs() {
    if (!controllersContainer)
        return;
    float total = -buttonsMargin;
    for (const Ref<SliderButton>& tab : sliderButtons)
        total += tab->object->Area().width + buttonsMargin;
    float left = controllersContainer->Area().Middle().x - total / 2;
    for (const Ref<SliderButton>& tab : sliderButtons) {
        const Rect area = tab->object->Area();
        tab->object->SetLocalPosition({left - area.x, tab->object->LocalPosition().y});
        left += area.width + buttonsMargin;
    }
}

void DraggedPanel::RefreshTabs() {
    for (std::size_t i = 0; i < contents.size() && i < sliderButtons.size(); ++i) {
        const Ref<Object>& page = contents[i];
        const Ref<SliderButton>& tab = sliderButtons[i];
        if (!page || !tab)
            continue;
        if (page != currentRect) {
            tab->Disable();
            continue;
        }
        const float hidden = page->Size().x - VIRTUAL_WIDTH;
        if (tab->scrollable && !tab->moving && hidden > 0)
            tab->UpdateContentValue((PositionOf(int(i), 0) - object->Position().x) / hidden);
        tab->Enable();
    }
}

void DraggedPanel::Reset(int id) {
    for (const Ref<SliderButton>& tab : sliderButtons)
        if (tab)
            tab->Reset();
    sliderButtons.clear();
    JumpTo(std::max(id, 0));
    const int current = id < 0 ? initContentID : id;
    if (current >= 0 && current < int(contents.size()))
        currentRect = contents[current];
}

// --- Moves

int DraggedPanel::getContentID(const Ref<Object>& page) const {
    const auto found = std::find(contents.rbegin(), contents.rend(), page);
    return page ? int(contents.rend() - found) - 1 : -1;
}

float DraggedPanel::PositionOf(int id, float percent) const {
    const float hidden = IsWide(contents[id]) ? contents[id]->Size().x - VIRTUAL_WIDTH : 0;
    return -VIRTUAL_WIDTH * float(id) - percent * hidden +
           (parentToFit ? parentToFit->LocalPosition().x : 0);
}

void DraggedPanel::GoTo(int id, float percent, bool force, bool disableOthers) {
    if (!RectDraggedContainer || id < 0 || id >= int(contents.size()) || !contents[id])
        return;
    currentRect = contents[id];
    const Vector2 target{PositionOf(id, percent), object->Position().y};
    move.Stop();
    if (force) {
        object->SetPosition(target);
        auxSnapping = true;
    } else {
        auxSnapping = !snapping;
        move = Tween::Position(*object, target, MOVE_SECONDS).InRealTime().OnEnd(Bind([this] {
            EndMove();
        }));
    }
    if (scroll)
        scroll->velocity.x = 0;
    for (std::size_t i = 0; i < sliderButtons.size(); ++i)
        if (sliderButtons[i])
            int(i) == id ? sliderButtons[i]->Enable() : sliderButtons[i]->Disable();
    if (disableOthers)
        for (const Ref<Object>& page : contents)
            if (page)
                page->SetActive(page == currentRect);
}

void DraggedPanel::EndMove() {
    auxSnapping = true;
    const Callback<> call = completeGo; // which may set another one
    call();
}

void DraggedPanel::Fade(float startValue, float endValue, float time, float delay) {
    Tween::Opacity(*object, endValue, time).InRealTime().From(startValue).Delay(delay);
}

// --- Drags

void DraggedPanel::OnBeginDrag(const Touch&) {
    if (!dragged || block)
        return;
    snapChanged = false;
    pointerState = PointerState::DOWN;
    if (move.IsRunning()) { // the finger takes over
        move.Stop();
        EndMove();
    }
}

void DraggedPanel::OnEndDrag(const Touch&) {
    if (dragged && !block)
        pointerState = PointerState::UP;
}

// A flick turns one page, counted from the one that is nearest when the finger lets go. Without
// speed the panel stays where it is.
int DraggedPanel::Snap() {
    const int current = getContentID(currentRect);
    if (block || current < 0 || IsWide(currentRect))
        return NO_SNAP;
    if (!scroll || snapChanged || !(std::abs(scroll->velocity.x) >= LEAST_FLICK))
        return 0;
    const int next =
        std::clamp(current + (scroll->velocity.x > 0 ? -1 : 1), 0, int(contents.size()) - 1);
    snapChanged = true;
    GoTo(next);
    return next;
}

void DraggedPanel::FindCurrentPage() {
    const std::int64_t nearest = Nearest(-object->Position().x / VIRTUAL_WIDTH);
    if (nearest >= 0 && nearest < std::int64_t(contents.size()) && contents[nearest])
        currentRect = contents[nearest];
}

void DraggedPanel::FollowScreenSize() {
    if (pictureSize == App::Current().PictureSize())
        return;
    const int current = GetCurrentID();
    Measure();
    SetUpContainer();
    JumpTo(current);
}

void DraggedPanel::OnUpdate() {
    if (!isBuilt)
        return;
    FollowScreenSize();
    if (fittingPanel && fittingPanel->GetPlace().anchorMax.x == 0)
        fittingPanel->FillParent();
    if (pointerState == PointerState::UP && snapping && auxSnapping)
        Snap();
    else if (!move.IsRunning()) // which leads to the current page, whatever it passes
        FindCurrentPage();
    RefreshTabs();
}

int DraggedPanelLevel3::Snap() {
    const int page = DraggedPanel::Snap();
    Log::Info("SNAP - " + std::to_string(page));
    return page;
}

void DraggedPanelLevel3::OnUpdate() {
    if (isBuilt)
        FollowScreenSize();
}

void ScrollHandler::Wire(Wiring& w) {
    WIRE_OPTIONAL(draggerPanel);
}

bool ScrollHandler::TakesDrags(Vector2 way) const {
    const ScrollView* view = object->Get<ScrollView>();
    return view && view->TakesDrags(way);
}

void ScrollHandler::OnBeginDrag(const Touch& touch) {
    SoundManager::Instance().PlaySound("MENU_SWIPE");
    if (draggerPanel)
        draggerPanel->OnBeginDrag(touch);
}

void ScrollHandler::OnEndDrag(const Touch& touch) {
    if (draggerPanel)
        draggerPanel->OnEndDrag(touch);
}

} // namespace Kwy
