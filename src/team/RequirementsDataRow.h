#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Painter.h"
#include "team/UpgradeRequirements.h"

#include <optional>

namespace Kwy {

// One requirement as a row: what it is, how far the player has come, and whether that is enough. A
// tap closes the popup around it and opens the screen where he can meet it.
class RequirementsDataRow : public Component {
public:
    void SetData(const UpgradeRequirementsData& newRequirement, CyclistDataPtr rider = nullptr);
    // Shows the first requirement that is not met. If all are met, it hides the row and gives
    // false.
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

// Opens the screen where the player can meet the requirement.
void HandleRequirementRowTap(const UpgradeRequirementsData& requirement);

} // namespace Kwy
