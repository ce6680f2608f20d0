#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The two boosters for the next race: as a strip that opens their panel, and as the slots on the
// panel itself.
class BoosterSelectionWidgetButton : public Component {
public:
    const std::vector<Ref<Image>>& IconList() const { return iconList; }
    const std::vector<Ref<Object>>& Slots() const { return slots; } // where the icons are
    void Setup();

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnEnable() override;

private:
    void ButtonTapped();
    void SetupBooster(BoosterType type, std::size_t slot);

    std::vector<Ref<Image>> iconList;
    std::vector<Ref<Object>> slots, emptySigns;
};

} // namespace Kwy
