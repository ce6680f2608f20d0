#include "ui/widgets/GridFillers.h"

#include "engine/Object.h"
#include "engine/Widgets.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(DynamicFillOnGridLayoutElements);

void GridFiller::Wire(Wiring& w) {
    WIRE_OPTIONAL(panelGroup);
    WIRE(columnCount);
    WIRE_OPTIONAL(spacingPercentage);
}

void GridFiller::OnEnable() {
    if (panelGroup)
        panelGroup->opacity = 1;
}

void GridFiller::OnLayout() {
    Grid* grid = object->Get<Grid>();
    if (!grid)
        return;
    const Vector2 size = object->Area().Size();
    grid->columns = std::max(1, columnCount);
    const float column = size.x / float(grid->columns);
    const float width = column * (1 - spacingPercentage);
    grid->cellSize = {width, CellHeight(width, size.y)};
    grid->gaps = {column * spacingPercentage, column * spacingPercentage};
}

float DynamicFillOnGridLayoutElements::CellHeight(float, float height) const {
    return height / float(std::max(1, columnCount)) * (1 - spacingPercentage);
}

} // namespace Kwy

namespace Larkvane::UI {

REGISTER_COMPONENT(DynamicWidthOnGridLayoutElements);

void DynamicWidthOnGridLayoutElements::Wire(Kwy::Wiring& w) {
    GridFiller::Wire(w);
    WIRE_OPTIONAL(heightRatio);
}

float DynamicWidthOnGridLayoutElements::CellHeight(float cellWidth, float) const {
    return cellWidth * heightRatio;
}

} // namespace Larkvane::UI
