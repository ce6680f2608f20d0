#pragma once

#include "engine/Component.h"
#include "engine/Input.h"
#include "engine/Motion.h"
#include "engine/Names.h"

namespace Kwy {

class SliderButton;

// A row of pages, each as wide as the screen, which the player drags from side to side; a flick
// turns one page. Tabs show the current page and lead to the others. It sits on the content of a
// horizontal scroll view.
//
// Pages are in the scene (`starterContents`) or are made for one visit:
//
//     panel->DestroyContents();
//     panel->Init();
//     panel->addDynamicContent(stagePage);
//     panel->Build();
//     panel->Reset();
class DraggedPanel : public Component {
public:
    enum class PointerState { DOWN, UP };

    // Settings of the scene.
    bool snapping = true;
    std::vector<Ref<Object>> starterContents;   // stay when the panel is built again
    std::vector<Ref<Object>> contentsScroll;    // wider than the screen: scrolled, never snapped
    std::vector<Ref<Object>> placedControllers; // tabs of the scene, if there is one for each page
    Ref<Object> parentPanel;                    // of the pages
    Ref<Object> controllersContainer;           // of the tabs that are made
    Template buttonTemplate, subScrollTemplate; // tabs of ordinary and of wide pages
    float buttonsMargin = 0;                    // between centred tabs
    bool centerControllers = false;
    int initContentID = 0;
    Ref<ScrollView> scroll; // found above when the scene names none
    bool autoBuild = false;
    bool dragged = true;      // listens to drags
    bool block = false;       // ignores drags and does not snap
    Ref<Object> parentToFit;  // the pages are moved onto it
    Ref<Object> fittingPanel; // stretched over its parent

    // The present state. Sizes are units; the canvas is VIRTUAL_HEIGHT high and VIRTUAL_WIDTH wide.
    std::vector<Ref<Object>> contents; // the pages; the index is a page's id
    Ref<Object> RectDraggedContainer;  // what moves
    std::vector<Ref<SliderButton>> sliderButtons;
    Ref<Object> currentRect; // the current page
    PointerState pointerState = PointerState::UP;
    bool snapChanged = false; // a page was turned in this drag
    bool auxSnapping = true;  // false while a move runs
    float maxWidth = 0;
    bool isBuilt = false;
    float VIRTUAL_HEIGHT = 1536, VIRTUAL_WIDTH = 2048;
    float aspect = 1; // units a pixel

    Callback<> completeGo;    // an animated move has ended
    Callback<> BuildCallback; // the pages are built

    void Init();
    void Build();
    void DestroyContents();
    void Reset(int id = -1);
    Object& addDynamicContent(const Template& page);

    // `percent` leads into a page that is wider than the screen.
    void GoTo(int id, float percent = 0, bool force = false, bool disableOthers = false);
    void JumpTo(int id) { GoTo(id, 0, true); } // without a movement
    int GetCurrentID() const { return getContentID(currentRect); }
    int getContentID(const Ref<Object>& page) const; // -1: none of them

    void Fade(float startValue, float endValue, float time = 0.5f, float delay = 0);
    void OnBeginDrag(const Touch& touch);
    void OnEndDrag(const Touch& touch);
    virtual int Snap(); // turns a page after a flick; -999 where none may be turned

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;

    void FollowScreenSize(); // a window that was resized shows the current page whole

private:
    void Measure();
    void PlacePages();
    void SetUpContainer();
    void MakeTabs();
    void CenterTabs();
    void RefreshTabs();
    void FindCurrentPage();
    void EndMove();
    bool IsWide(const Ref<Object>& page) const;
    float PositionOf(int id, float percent) const;
    Tween move;
    Vector2 pictureSize; // for which everything was measured
};

// The same without work in each frame: it turns no page by itself and leaves its tabs alone.
class DraggedPanelLevel3 : public DraggedPanel {
public:
    int Snap() override;

protected:
    void OnUpdate() override;
};

// On the scroll view: tells the panel when a finger drags.
class ScrollHandler : public Component, public TouchTarget {
public:
    Ref<DraggedPanel> draggerPanel;

    bool TakesDrags(Vector2 way) const override; // those of its scroll view
    void OnBeginDrag(const Touch& touch) override;
    void OnEndDrag(const Touch& touch) override;

protected:
    void Wire(Wiring& w) override;
};

} // namespace Kwy
