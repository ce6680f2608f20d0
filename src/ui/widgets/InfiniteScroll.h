#pragma once

#include "engine/Names.h"
#include "engine/Widgets.h"
#include "ui/widgets/RecycledRows.h"

namespace Kwy {

// A list of numbered rows of one length, of which only those in view exist. Its owner fills each
// row when it appears. Its scene must leave the length of a row between the list and the edges of
// the screen, and give the rows their pivot in the middle.
class InfiniteScroll : public ScrollView {
public:
    using OnCreateItem = Callback<void(Object& item, int elementNumber)>;

    bool initOnCreate = true;
    int minItem = 1, maxItem = 100;
    OnCreateItem onCreateCallback;
    int firstItem = 1, lastItem = 0; // the numbers in view

    void Init();
    void Restart(); // from row 1, after the rows that are there
    void Pause() { init = false; }

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;

    // What differs between the directions. Units.
    virtual float GetDimension(Vector2 value) const = 0;
    virtual Vector2 GetVector(float value) const = 0; // that keeps the rows in place
    virtual float FromLastEdge(Vector2 onScreen) const = 0;
    virtual float ScreenBorder() const = 0;
    virtual void SetMore(bool atStart, bool atEnd) = 0;

private:
    Task FillView();
    Object* NewItemAtEnd();
    void NewItemAtStart();
    void DestroyItem(Object& item, bool isFirst);
    void RangeChanged() { SetMore(firstItem > minItem, lastItem < maxItem); }

    std::vector<Template> templateItems;
    RecycledRows rows;
    TaskHandle fill;
    float itemSize = 0;
    bool init = false;    // the upkeep runs
    bool filling = false; // for the first time
};

class InfiniteVerticalScroll : public InfiniteScroll {
protected:
    float GetDimension(Vector2 value) const override { return value.y; }
    Vector2 GetVector(float value) const override { return {0, value}; }
    float FromLastEdge(Vector2 onScreen) const override { return onScreen.y; }
    float ScreenBorder() const override;
    void SetMore(bool atStart, bool atEnd) override;
};

class InfiniteHorizontalScroll : public InfiniteScroll {
protected:
    float GetDimension(Vector2 value) const override { return value.x; }
    Vector2 GetVector(float value) const override { return {-value, 0}; }
    float FromLastEdge(Vector2 onScreen) const override { return ScreenBorder() - onScreen.x; }
    float ScreenBorder() const override;
    void SetMore(bool atStart, bool atEnd) override;
};

} // namespace Kwy
