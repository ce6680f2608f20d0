#pragma once

#include "tutorial/IngameTutorialStepUI.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

// More effects for scripted races. The three races of the lessons don't use them; the gallery shows
// all of them.
namespace Kwy {

// A sentence with a highlighted strip from the top to the bottom of the screen.
class IngameTutorialStepUIWithMovingRectangle : public IngameTutorialStepUI {
public:
    void SetRectangleAndFades(Vector2 lit); // in pixels

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Vector2 GetPositionOfObject() const { return {}; } // no object: the caller sets its place

    Ref<Object> LeftFade, RightFade, Rectangle;
    Vector2 lastPositionOfObject;
    float halfWidth = 0; // share of the screen's width
};

// A frame around an element, until a condition is met.
class IngameTutorialFrame : public Component {
public:
    void SetTarget(const Object* target, std::function<bool()> clearCondition = {});

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Object> Rectangle;
    Ref<const Object> targetObject;
    std::function<bool()> clearTargetCondition;
};

// Advice before a race goes on. Each sentence waits for a tap, and the race is paused meanwhile.
class IngameTutorialAdvices : public IngameTutorialStepUI {
public:
    void Setup(std::vector<std::string> ids); // of texts
    void Tapped() override;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void ShowText();
    static void HoldRace(bool held);

    Ref<Object> Alert, Blocker;
    std::vector<std::string> localizationIds;
    std::size_t currentId = 0;
};

// The advice for each stage.
struct TutorialAdvicesData {
    std::map<int, std::vector<std::string>> AvailableAdvices;
    void AddEtape(int stageId, std::string localizationId) {
        AvailableAdvices[stageId].push_back(std::move(localizationId));
    }
};

// Fades the screen to black, and then calls back.
class IngameTutorialFade : public Component {
public:
    void ShowFade(float seconds, Callback<> callback = {});

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Image> Fade;
    float timer = 0, animationTime = 0; // seconds
    bool isFinished = true;
    Callback<> finishCallback;
};

// An arrow that points up to the right. It grows from nothing, becomes visible and disappears
// again.
class TutorialAnimatedArrow : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;

    virtual void Show(float share); // `share` is the progress of one cycle

    Ref<Object> container, opacityGroup, animatedArrow, arrowPositioner;
    float animationLength = 1.5f, animatedArrowScale = 1.2f;
    float animationTimer = 0;
};

// The same arrow, but upright and moving up. It may wait before its first cycle.
class TutorialAnimatedArrowWithReposition : public TutorialAnimatedArrow {
protected:
    void Wire(Wiring& w) override;
    void OnCreate() override {}
    void OnEnable() override;
    void Show(float share) override;

private:
    float animatedPosFactor = 1.2f, delay = 0;
};

} // namespace Kwy
