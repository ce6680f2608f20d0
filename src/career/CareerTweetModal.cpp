#include "career/CareerTweetModal.h"

#include "base/Texts.h"
#include "career/TweetsManager.h"
#include "engine/Input.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"

namespace Kwy {

REGISTER_COMPONENT(CareerTweetModal);

// Positions from the upper right corner.
constexpr float OUTSIDE = 500, INSIDE = -500, FIRST_ROW = -150, SECOND_ROW = -430;

void CareerTweetModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    const char* names[][4] = {
        {"firstTweetPanel", "firstAuthor", "firstAuthorLink", "firstMessage"},
        {"secondTweetPanel", "secondAuthor", "secondAuthorLink", "secondMessage"}};
    for (std::size_t i = 0; i < panels.size(); ++i) {
        w(names[i][0], panels[i].mainContainer);
        w(names[i][1], panels[i].tweetAuthor);
        w(names[i][2], panels[i].tweetAuthorLink);
        w(names[i][3], panels[i].tweetMessage);
    }
    w.Action("HideFirst", &CareerTweetModal::HideFirstPanel);
    w.Action("HideSecond", &CareerTweetModal::HideSecondPanel);
}

void CareerTweetModal::Setup(const CareerTweetData* firstTweet,
                             const CareerTweetData* secondTweet) {
    AsignData(panels[0], firstTweet);
    AsignData(panels[1], secondTweet);
    Open();
    Tween::Position(*panels[0].mainContainer, {INSIDE, FIRST_ROW}, transitionTime)
        .OnEnd(Bind([this] { SlideIn(); }));
}

void CareerTweetModal::AsignData(TweetPanel& panel, const CareerTweetData* tweet) {
    panel.mainContainer->SetActive(tweet != nullptr);
    panel.mainContainer->SetPosition({OUTSIDE, FIRST_ROW});
    panel.timer = 0;
    panel.isClosing = !tweet;
    if (!tweet)
        return;
    TweetsManager& manager = TweetsManager::Instance();
    const std::string author = manager.GetTweetAuthor(*tweet);
    panel.tweetAuthor->text = author;
    panel.tweetAuthorLink->text = "@" + author;
    panel.tweetMessage->text =
        manager.GetTweetMessage(*tweet) + "\n" + manager.GetFormatedHashtags(author);
}

// The second message goes above the first.
void CareerTweetModal::SlideIn() {
    if (panels[0].isClosing || panels[1].isClosing)
        return;
    Tween::Position(*panels[1].mainContainer, {INSIDE, FIRST_ROW}, transitionTime);
    Tween::Position(*panels[0].mainContainer, {INSIDE, SECOND_ROW}, transitionTime);
}

void CareerTweetModal::OnUpdate() {
    AbstractModalController::OnUpdate();
    bool isAnyShown = false;
    for (TweetPanel& panel : panels) {
        panel.timer += FrameSeconds();
        if (panel.timer > visibilityTime || BackPressed())
            Hide(panel);
        isAnyShown |= panel.mainContainer->IsSwitchedOn();
    }
    if (!isAnyShown)
        Disable();
}

void CareerTweetModal::Hide(TweetPanel& panel) {
    if (std::exchange(panel.isClosing, true))
        return;
    const Ref<Object> container = panel.mainContainer;
    Tween::Position(*container, {OUTSIDE, container->Position().y}, transitionTime)
        .OnEnd(Bind([container] { container->SetActive(false); }));
}

void CareerTweetModal::TransitionOut(UIManager::IInteractiveElement*, const Callbacks&) {
    HideFirstPanel();
    HideSecondPanel();
}

} // namespace Kwy
