#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy::CampBuilder {

class BuildingMaster;

// The panel over the house that was tapped, one for all houses: what it is, the way to its next
// level and to the screen behind it. What the hub shows at this place hides meanwhile.
class BuildingInfo : public Component {
public:
    void Show(BuildingMaster& house);
    void Hide();
    void Refresh();
    bool IsShowing(const BuildingMaster& house) const;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void ShowOthers(bool areShown);
    void DetailsOpen();
    void Upgrade();
    void BuildingRedirection();

    Ref<Object> selectedStateParent, xpLevelLockParent;
    Ref<Text> nameLabel, levelLabel, opensLabel, xpLevelLockLabel, functionLabel,
        functionAmountLabel;
    Ref<Button> upgradeButton;
    Ref<Object> functionButton, functionBadge;
    Ref<Image> functionImage;
    std::vector<Ref<Object>> hiddenMeanwhile;

    Ref<BuildingMaster> house;
};

} // namespace Kwy::CampBuilder
