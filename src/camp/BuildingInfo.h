#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy::CampBuilder {

class BuildingMaster;

// The panel above the building that was tapped, one for all buildings: its name, and the buttons
// that upgrade it or open its screen. Parts of the hub at this place hide meanwhile.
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
