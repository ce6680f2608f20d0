#pragma once

#include "ui/widgets/SideDrawer.h"

namespace Kwy {

class BoostersController;

// The panel on which the player chooses the boosters of his next race, a drawer as that of the
// team.
class BoosterSelectionWidget : public SideDrawer {
public:
    static Ref<BoosterSelectionWidget> InScene(); // none where there is no such panel

    void Show(bool open) override;
    void OpenClicked() { Show(!IsOpened()); }
    void Build(); // shows what the player has by now

protected:
    void Wire(Wiring& w) override;

private:
    Template content;
    Ref<BoostersController> boostersController;
};

} // namespace Kwy
