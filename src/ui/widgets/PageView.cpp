#include "ui/widgets/PageView.h"

#include "base/Log.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "runtime/SoundManager.h"
#include "ui/widgets/TwoStatesButton.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(PageView);
static const bool registeredContent =
    (RegisterComponent(
         "PageView.Content",
         []() -> std::unique_ptr<Component> { return std::make_unique<PageView::Content>(); }),
     true);

constexpr float PAGE_SECONDS = 0.8f, FADE_DELAY = 0.1f, FADES_FROM = 0.1f;

void PageView::Wire(Wiring& w) {
    WIRE(contentList);
    WIRE_OPTIONAL(startedContentID);
}

void PageView::OnCreate() {
    Reset();
    for (const Ref<Content>& page : contentList)
        if (page)
            page->Build(*this);
}

void PageView::Reset(bool toCurrentContent) {
    for (const Ref<Content>& page : contentList)
        if (page)
            page->Hide();
    if (startedContentID < 0 || startedContentID >= int(contentList.size())) {
        Log::Warning("PageView::Reset - there is no page " + std::to_string(startedContentID));
        startedContentID = 0;
    }
    if (!toCurrentContent && !contentList.empty())
        currentContent = contentList[startedContentID];
    startedContentID = 0;
    if (currentContent)
        currentContent->Show();
}

void PageView::Change(const Ref<Content>& target) {
    if (!target || target == currentContent)
        return;
    if (currentContent)
        currentContent->Hide();
    currentContent = target;
    currentContent->Show();
    PageChangedCallback();
}

void PageView::GoTo(int id) {
    if (id < 0 || id >= int(contentList.size())) {
        Log::Warning("PageView::GoTo - there is no page " + std::to_string(id));
        id = 0;
    }
    if (!contentList.empty())
        Change(contentList[id]);
}

int PageView::GetCurrentContentId() const {
    const auto found = std::ranges::find(contentList, currentContent);
    return currentContent && found != contentList.end() ? int(found - contentList.begin()) : -1;
}

void PageView::Content::Wire(Wiring& w) {
    WIRE_OPTIONAL(twoStatesButton, label);
}

void PageView::Content::Build(PageView& owner) {
    pageView = &owner;
    if (twoStatesButton && twoStatesButton->button)
        twoStatesButton->button->clicked = Bind([this] { onClick(); });
}

void PageView::Content::onClick() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    if (pageView)
        pageView->Change(this);
}

void PageView::Content::Show(bool force) {
    isActive = true;
    Tween::Opacity(*object, 1, force ? 0 : PAGE_SECONDS)
        .InRealTime()
        .From(FADES_FROM)
        .Delay(FADE_DELAY);
    object->SetActive(true);
    if (twoStatesButton)
        twoStatesButton->Enable();
}

void PageView::Content::Hide() {
    isActive = false;
    object->SetActive(false);
    if (twoStatesButton)
        twoStatesButton->Disable();
}

} // namespace Kwy
