#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// On a grid: sizes its cells so that a number of columns fills its width on every screen.
class GridFiller : public Component {
public:
    int columnCount = 1;
    float spacingPercentage = 0; // the share of a column that is left free

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    bool TakesPartInLayout() const override { return true; }
    void OnLayout() override;
    virtual float CellHeight(float cellWidth, float height) const = 0;

private:
    Ref<Object> panelGroup; // hidden by its scene until the grid has its size
};

// As many rows as columns fill the height of the grid.
class DynamicFillOnGridLayoutElements : public GridFiller {
protected:
    float CellHeight(float cellWidth, float height) const override;
};

} // namespace Kwy

namespace Larkvane::UI {

// The cells keep their shape.
class DynamicWidthOnGridLayoutElements : public Kwy::GridFiller {
public:
    float heightRatio = 1; // to the width of a cell

protected:
    void Wire(Kwy::Wiring& w) override;
    float CellHeight(float cellWidth, float height) const override;
};

} // namespace Larkvane::UI
