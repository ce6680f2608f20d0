#pragma once

#include "ui/widgets/SideDrawer.h"

namespace Kwy {

class BoostersController;

// The panel on which the player chooses the boosters for his next race: a drawer like that of the
// team.
class BoosterSelectionWidget : public SideDrawer {
public:
    static Ref<BoosterSelectionWidget> InScene(); // none in scenes without the panel

    void Show(bool open) override;
    void OpenClicked() { Show(!IsOpened()); }
    void Build(); // shows the current numbers of boosters

protected:
    void Wire(Wiring& w) override;

private:
    Template content;
    Ref<BoostersController> boostersController;
};

} // namespace Kwy
