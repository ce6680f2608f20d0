#pragma once

#include "ui/AbstractModalController.h"

#include <array>

namespace Kwy {

struct CareerTweetData;

// Messages of fans and rivals: one or two slide in, and leave by themselves or when they are
// touched. Taps beside them reach the screen below.
class CareerTweetModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "CareerTweetModal";
    void Setup(const CareerTweetData* firstTweet, const CareerTweetData* secondTweet);
    void HideFirstPanel() { Hide(panels[0]); }
    void HideSecondPanel() { Hide(panels[1]); }
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;
    bool HoldsBack() const override { return false; }

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    struct TweetPanel {
        Ref<Object> mainContainer;
        Ref<Text> tweetAuthor, tweetAuthorLink, tweetMessage;
        float timer = 0; // seconds shown
        bool isClosing = true;
    };
    void AsignData(TweetPanel& panel, const CareerTweetData* tweet);
    void SlideIn();
    void Hide(TweetPanel& panel);

    std::array<TweetPanel, 2> panels;
    float transitionTime = 0.5f, visibilityTime = 5; // seconds
};

} // namespace Kwy
