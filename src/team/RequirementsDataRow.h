#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Painter.h"
#include "team/UpgradeRequirements.h"

#include <optional>

namespace Kwy {

// One requirement as a row: what it is, how far the player has come, and whether that is enough. A
// tap closes the popup around it and leads to where he gets on with it.
class RequirementsDataRow : public Component {
public:
    void SetData(const UpgradeRequirementsData& newRequirement, CyclistDataPtr rider = nullptr);
    // Shows what is missing first. The answer is false, and the row hides, when nothing is.
    bool ShowMissing(const UpgradeRequirementsListData& requirements,
                     CyclistDataPtr rider = nullptr);
    void BlinkIfRequirementNotMet();

protected:
    void Wire(Wiring& w) override;

private:
    bool IsMet() const;
    void Tapped();

    Ref<Text> descriptionLabel, valueLabel;
    Ref<Image> icon;
    Ref<Object> doneIcon, notDoneIcon;
    Color metColor, notMetColor;
    std::optional<UpgradeRequirementsData> requirement;
    CyclistDataPtr rider;
};

// Where the player gets what is asked for.
void HandleRequirementRowTap(const UpgradeRequirementsData& requirement);

} // namespace Kwy
