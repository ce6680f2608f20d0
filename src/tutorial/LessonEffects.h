#pragma once

#include "tutorial/IngameTutorialStepUI.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

// More ways for a scripted race to show and to say something. Its three lessons need none of them;
// the gallery shows them all.
namespace Kwy {

// A sentence with a strip of the screen in the light, from top to bottom.
class IngameTutorialStepUIWithMovingRectangle : public IngameTutorialStepUI {
public:
    void SetRectangleAndFades(Vector2 lit); // in pixels

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Vector2 GetPositionOfObject() const { return {}; } // it follows nothing by itself

    Ref<Object> LeftFade, RightFade, Rectangle;
    Vector2 lastPositionOfObject;
    float halfWidth = 0; // share of the screen's width
};

// A frame around something, until a condition lets it go.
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

// Advice before a race goes on: one sentence after the other, with a tap for each. The race waits.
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

// Which advice each stage has.
struct TutorialAdvicesData {
    std::map<int, std::vector<std::string>> AvailableAdvices;
    void AddEtape(int stageId, std::string localizationId) {
        AvailableAdvices[stageId].push_back(std::move(localizationId));
    }
};

// The screen turns black, and then something else happens.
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

// An arrow that grows out of nothing, comes into sight and goes again, along the diagonal of its
// place.
class TutorialAnimatedArrow : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;

    virtual void Show(float share); // of a cycle

    Ref<Object> container, opacityGroup, animatedArrow, arrowPositioner;
    float animationLength = 1.5f, animatedArrowScale = 1.2f;
    float animationTimer = 0;
};

// The same, moving up meanwhile. It may wait before it first does so.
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
